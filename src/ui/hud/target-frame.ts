/** The monster that the player has chosen: its life, what it is doing, what it may drop. */

import { CastBar, type CastBarState } from "#control/combat/cast-bar";
import { isFinger } from "#control/input/finger";
import { appendEl } from "#platform/page/elements";
import { RARE_TIER_LABELS, rarityColor } from "#shared/items/item-colors";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MonsterState } from "#shared/protocol/room-state";
import type { EntityId, Point } from "#shared/protocol/words";
import { monsterTitle } from "#shared/social/nameplates";
import { type LootRow, lootListRows } from "#ui/items/loot-rows";
import { Bar } from "./bar";
import { hudPart } from "./lanes";
import "./foe-frames.css";

/** Metres at which a target is lost. */
const RANGE = 60;

export interface TargetFrameOptions {
  map: MapInfo;
  monsters: ReadonlyMap<EntityId, { readonly state: MonsterState; readonly avatar: Readonly<Point> }>;
  pos(): Point | null;
  cast(id: EntityId): Readonly<CastBarState> | null;
}

export class TargetFrame {
  private readonly el: HTMLElement;
  private readonly name: HTMLElement;
  private readonly level: HTMLElement;
  private readonly bang: HTMLElement;
  private readonly bar: Bar;
  private readonly castBar: CastBar;
  private readonly drops: HTMLElement;
  private readonly dropList: HTMLElement;

  private id: EntityId | null = null;
  /** What the frame shows. */
  private type = "";
  private elite = false;
  private enraged = false;
  private readonly probe = { x: 0, z: 0, dead: false };

  constructor(
    host: HTMLElement,
    private readonly options: TargetFrameOptions,
  ) {
    this.el = hudPart("target-frame", host);
    this.el.hidden = true;
    const top = appendEl("div", "tf-top", this.el);
    this.name = appendEl("span", "tf-name", top);
    this.level = appendEl("span", "tf-level", top);
    this.bang = appendEl("span", "tf-bang", top, "!");
    this.bar = new Bar(this.el, "tf-hp");
    this.castBar = new CastBar(this.el);
    this.drops = appendEl("div", "tf-drops", this.el);
    this.drops.hidden = true;
    appendEl("div", "tf-drops-title", this.drops, "Düşebilecek eşyalar");
    this.dropList = appendEl("div", "tf-drops-list", this.drops);
    this.bang.onmouseenter = () => {
      this.drops.hidden = false;
    };
    this.bang.onmouseleave = () => {
      this.drops.hidden = true;
    };
    // After a tap on the world, the browser doesn't tell that the pointer has left.
    const onPress = (event: PointerEvent) => {
      if (isFinger(event)) this.drops.hidden = event.target !== this.bang || !this.drops.hidden;
    };
    addEventListener("pointerdown", onPress, true);
  }

  /** Cleared by the frame itself when the monster dies, goes or is too far away. */
  get targetId(): EntityId | null {
    return this.id;
  }

  select(id: EntityId | null): void {
    const entry = id === null ? undefined : this.options.monsters.get(id);
    if (!entry || entry.state.dead) {
      this.id = null;
      this.el.hidden = true;
      this.drops.hidden = true;
      return;
    }
    this.id = id;
    this.update();
  }

  /** @frame */
  update(): void {
    if (this.id === null) return;
    const { monsters, pos, cast } = this.options;
    const entry = monsters.get(this.id);
    if (!entry) {
      this.select(null);
      return;
    }
    const { state, avatar } = entry;
    this.probe.x = avatar.x;
    this.probe.z = avatar.z;
    this.probe.dead = state.dead;
    if (!inTargetRange(this.probe, pos())) {
      this.select(null);
      return;
    }
    if (state.type !== this.type || state.elite !== this.elite) this.describe(state.type, state.elite);
    this.bar.set(state.hp, state.maxHp);
    this.castBar.set(cast(this.id));
    if (state.enraged !== this.enraged) {
      this.enraged = state.enraged;
      this.el.classList.toggle("enraged", state.enraged);
    }
    if (this.el.hidden) this.el.hidden = false;
  }

  private describe(type: string, elite: boolean): void {
    const { map } = this.options;
    this.type = type;
    this.elite = elite;
    const monster = ownEntry(map.monsters, type);
    this.name.textContent = monsterTitle(monster?.name ?? type, elite);
    this.name.classList.toggle("elite", elite);
    this.level.textContent = monster ? `Sv.${monster.level}` : "";
    this.el.dataset.kind = monster?.kind ?? "";
    const drops = possibleDrops(map, type, elite);
    this.bang.hidden = drops.length === 0;
    this.dropList.replaceChildren(...drops.map(dropRow));
  }
}

/** Alive and close enough; an unknown own position counts as close. */
export function inTargetRange(
  target: Readonly<Point & { dead: boolean }> | null,
  pos: Readonly<Point> | null,
): boolean {
  if (!target || target.dead) return false;
  return !pos || Math.hypot(target.x - pos.x, target.z - pos.z) < RANGE;
}

function possibleDrops(map: MapInfo, type: string, elite: boolean): LootRow[] {
  const monster = ownEntry(map.monsters, type);
  if (!monster) return [];
  const { boss = [], elite: fromElites = [] } = map.rareDrops ?? {};
  const extra = monster.kind === "boss" ? boss : elite && monster.kind === "normal" ? fromElites : [];
  return lootListRows(map.items, monster.drops ?? [], monster.dropRarity ?? {}, extra);
}

function dropRow(row: LootRow): HTMLElement {
  const tier = row.rareTier ? ` (${RARE_TIER_LABELS[row.rareTier]})` : "";
  const el = appendEl("div", `tf-drop ${row.rarityHint}`, null, row.name + tier);
  el.classList.toggle("rare-tier", tier !== "");
  el.style.color = rarityColor(row.rarity, false, row.special, row.rareTier);
  return el;
}
