import "#ui/hud/foe-frames.css";
import "./player-frame.css";
import { appendEl } from "#platform/page/elements";
import { nameOfClass } from "#shared/character/classes";
import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import type { PlayerState } from "#shared/protocol/room-state";
import type { EntityId, Point } from "#shared/protocol/words";
import { ignoreClicksWhenMoved, onPress } from "#ui/frame/on-press";
import { redrawFor } from "#ui/frame/redraw";
import { Bar } from "#ui/hud/bar";
import { hudPart } from "#ui/hud/lanes";
import { applyPortrait, portraitBody } from "#ui/hud/portraits";
import { inTargetRange } from "#ui/hud/target-frame";
import { makeRankBadge, setRankBadge } from "#windows/inventory/rank-badge";
import type { PlayerAction, PlayerMenuItem } from "#windows/social/player-menu";
import { statusMarks } from "./status-marks";

export interface PlayerFrameOptions {
  titles: readonly TitleStyle[];
  buffName(id: string): string;
  players: ReadonlyMap<EntityId, { readonly state: PlayerState; readonly avatar: Readonly<Point> }>;
  pos(): Readonly<Point> | null;
  menu(name: string, id: EntityId): readonly PlayerMenuItem[];
  onAction(action: PlayerAction, id: EntityId, name: string): void;
}

/** Another player whom the own one has chosen, and what can be done with him. */
export class PlayerFrame {
  private readonly root: HTMLElement;
  private readonly portrait: HTMLElement;
  private readonly nameEl: HTMLElement;
  private readonly badge = makeRankBadge();
  private readonly levelEl: HTMLElement;
  private readonly bar: Bar;
  private readonly marks: HTMLElement;
  private readonly actions: HTMLElement;
  private readonly probe = { x: 0, z: 0, dead: false };

  private id: EntityId | null = null;
  private name = "";
  private menuKey = "";
  /** What is drawn. */
  private readonly drawn = { cls: "", level: -1, armorId: "", costumeId: "", buffs: "", stunned: false, status: "" };

  constructor(
    host: HTMLElement,
    private readonly options: PlayerFrameOptions,
  ) {
    this.root = hudPart("player-frame", host);
    this.root.hidden = true;
    const top = appendEl("div", "tf-top", this.root);
    this.portrait = appendEl("div", "pf-portrait", top);
    this.nameEl = appendEl("span", "tf-name", top);
    this.badge.classList.add("tf-rank");
    top.append(this.badge);
    this.levelEl = appendEl("span", "tf-level", top);
    this.bar = new Bar(this.root, "tf-hp");
    this.marks = appendEl("div", "pf-buffs", this.root);
    this.actions = appendEl("div", "pf-actions", this.root);
    this.root.addEventListener("contextmenu", (event) => event.preventDefault());
    this.root.addEventListener("click", () => this.root.classList.toggle("unfolded")); // fingers can't hover
  }

  get targetId(): EntityId | null {
    return this.id;
  }

  /** Selects nobody when the player is not in sight. */
  select(id: EntityId | null): void {
    const state = id === null ? undefined : this.options.players.get(id)?.state;
    if (!state) {
      this.id = null;
      this.root.hidden = true;
      return;
    }
    if (id !== this.id) this.root.classList.remove("unfolded");
    this.id = id;
    this.name = state.name;
    this.nameEl.textContent = state.name;
    this.refresh();
    this.root.hidden = false;
    this.actions.scrollLeft = 0; // on phones, the buttons scroll sideways
    this.update();
  }

  /** Friends, party or guild have changed. */
  refresh(): void {
    const { id, name } = this;
    if (id === null) return;
    const items = this.options.menu(name, id);
    const key = [id, ...items.map((item) => item.label)].join("|");
    if (key === this.menuKey) return;
    this.menuKey = key;
    redrawFor(this.actions, () => {
      ignoreClicksWhenMoved(this.actions, key, id);
      this.drawActions(items);
    });
  }

  private drawActions(items: readonly PlayerMenuItem[]): void {
    this.actions.replaceChildren();
    for (const item of items) {
      const button = appendEl("button", null, this.actions, item.label);
      button.dataset.act = item.id;
      onPress(button, () => {
        if (this.id !== null) this.options.onAction(item.id, this.id, this.name);
      });
    }
  }

  /** @frame */
  update(): void {
    if (this.id === null) return;
    const { players, pos, titles } = this.options;
    const player = players.get(this.id);
    if (player) {
      this.probe.x = player.avatar.x;
      this.probe.z = player.avatar.z;
    }
    if (!player || !inTargetRange(this.probe, pos())) {
      this.select(null);
      return;
    }
    const { state } = player;
    const { cls, level, armorId, costumeId, hp, maxHp } = state;
    const { drawn } = this;
    this.bar.set(hp, maxHp);
    if (drawn.cls !== cls || drawn.level !== level) {
      this.levelEl.textContent = `${nameOfClass(cls)} · Sv.${level}`;
      setRankBadge(this.badge, titles, level);
    }
    if (drawn.cls !== cls || drawn.armorId !== armorId || drawn.costumeId !== costumeId) {
      applyPortrait(this.portrait, cls, portraitBody(cls, armorId, costumeId));
    }
    drawn.cls = cls;
    drawn.level = level;
    drawn.armorId = armorId;
    drawn.costumeId = costumeId;
    this.drawMarks(state);
  }

  private drawMarks({ buffs = "", stunned, status }: PlayerState): void {
    const { drawn } = this;
    if (drawn.buffs === buffs && drawn.stunned === stunned && drawn.status === status) return;
    drawn.buffs = buffs;
    drawn.stunned = stunned;
    drawn.status = status;
    this.marks.replaceChildren();
    for (const { mark, title, debuff } of statusMarks(buffs, stunned, this.options.buffName, status)) {
      appendEl("span", debuff ? "pf-buff debuff" : "pf-buff", this.marks, mark).title = title;
    }
  }
}
