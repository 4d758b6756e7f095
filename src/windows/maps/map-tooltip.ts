/** Says what lies under the mouse on the big map. */
import { appendEl } from "#platform/page/elements";
import { percentOf } from "#shared/character/hp-numbers";
import { levelTitle } from "#shared/social/level-titles";
import { FAR_FLAGS, type MapContent } from "./map-symbols";
import { BIG_SIDE } from "./map-view";
import { groupMarks, type MarkEntry, type MinimapMarks } from "./minimap-marks";
import { type ListedBoss, worldBossStatus } from "./world-boss-list";

/** Beyond these shares of the map's width and height, the tooltip opens to the other side. */
const FLIP = { x: 0.62, y: 0.72 };
const OFFSET = { after: 14, before: 10 };

export class MapTooltip {
  private readonly el: HTMLElement;
  /** Its lines; "" while hidden. */
  shown = "";
  private readonly hits: number[] = [];

  constructor(
    host: HTMLElement,
    private readonly content: MapContent,
    private readonly marks: MinimapMarks,
    private readonly bosses: () => readonly ListedBoss[],
  ) {
    this.el = appendEl("div", "bigmap-tip", host);
    this.el.hidden = true;
  }

  /** Null when the mouse is elsewhere; `scale`: page pixels a canvas pixel. */
  show(mouse: Readonly<{ x: number; y: number }> | null, scale: number): void {
    const hits = mouse ? this.marks.near(mouse.x, mouse.y, this.hits) : [];
    const rows = groupMarks(hits.map((index) => this.hitOf(index)).filter((entry) => entry !== null));
    const text = rows.map((row) => row.text).join("\n");
    if (text !== this.shown) {
      this.shown = text;
      this.el.replaceChildren();
      for (const row of rows) appendEl("div", `tip-${row.kind}`, this.el, row.text);
    }
    if (this.el.hidden !== (text === "")) this.el.hidden = text === "";
    if (!mouse || text === "") return;
    const { style } = this.el;
    const left = mouse.x > FLIP.x * BIG_SIDE;
    const up = mouse.y > FLIP.y * BIG_SIDE;
    style.left = left ? "" : `${mouse.x * scale + OFFSET.after}px`;
    style.right = left ? `${(BIG_SIDE - mouse.x) * scale + OFFSET.before}px` : "";
    style.top = up ? "" : `${mouse.y * scale + OFFSET.after}px`;
    style.bottom = up ? `${(BIG_SIDE - mouse.y) * scale + OFFSET.before}px` : "";
  }

  private hitOf(index: number): MarkEntry | null {
    const { kind, ref, flag } = this.marks;
    const markKind = kind[index]!;
    const id = ref[index]!;
    if (markKind === "npc") return { kind: markKind, name: id, level: 0, extra: "" };
    if (markKind === "player" || markKind === "guild" || markKind === "party") {
      return flag[index] ? this.farPlayer(markKind, id) : this.nearPlayer(markKind, id);
    }
    if (markKind === "boss" && id === "") return this.awaitedBoss(index);

    const state = this.content.monsters.get(id)?.state;
    const def = state && this.content.map.monsters[state.type];
    if (!state || !def) return null;
    const name = flag[index] ? `Güçlü ${def.name}` : def.name;
    if (markKind !== "boss") return { kind: markKind, name, level: def.level, extra: "" };
    const hpPct = percentOf(state.hp, state.maxHp);
    const row = this.bosses().find(({ entityId, alive }) => alive && entityId === id);
    const extra = row ? worldBossStatus(row, Date.now(), hpPct) : `Can %${Math.round(hpPct)}`;
    return { kind: markKind, name, level: def.level, extra };
  }

  private awaitedBoss(index: number): MarkEntry | null {
    const { wx, wz } = this.marks;
    const row = this.bosses().find(({ alive, x, z }) => !alive && x === wx[index] && z === wz[index]);
    if (!row) return null;
    const extra = `${worldBossStatus(row, Date.now())} sonra doğacak`;
    return { kind: "boss", name: row.name, level: row.level, extra };
  }

  private farPlayer(kind: "player" | "guild" | "party", id: string): MarkEntry | null {
    const player = this.content.far().find(([sessionId]) => sessionId === id);
    if (!player) return null;
    const [, name, , , level, flags] = player;
    const bond = kind === "guild" ? "Lonca" : bondText(kind);
    return { kind, name, level, extra: this.about(level, bond, (flags & FAR_FLAGS.dead) !== 0) };
  }

  private nearPlayer(kind: "player" | "guild" | "party", id: string): MarkEntry | null {
    const state = this.content.players.get(id)?.state;
    return state
      ? { kind, name: state.name, level: state.level, extra: this.about(state.level, bondText(kind), state.dead) }
      : null;
  }

  private about(level: number, bond: string, dead: boolean): string {
    const title = levelTitle(this.content.map.titles ?? [], level)?.title;
    return [title, bond, dead ? "Ölü" : ""].filter(Boolean).join(" · ");
  }
}

function bondText(kind: "player" | "guild" | "party"): string {
  return kind === "party" ? "Grup" : "";
}
