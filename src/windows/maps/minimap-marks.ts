/** What lies under the pointer on a map, and how the tooltip names it. */

import type { TravelMark } from "#control/travel/travel-goal";
import type { Point } from "#shared/protocol/words";

export type MarkKind = Exclude<TravelMark["kind"], "ground">;

const HIT_MARGIN = 5;

/** Parallel lists, kept from frame to frame; `count` of them are valid. */
export class MinimapMarks {
  count = 0;
  readonly px: number[] = [];
  readonly py: number[] = [];
  readonly r: number[] = [];
  readonly kind: MarkKind[] = [];
  readonly ref: string[] = [];
  readonly flag: boolean[] = [];
  readonly wx: number[] = [];
  readonly wz: number[] = [];

  clear(): void {
    this.count = 0;
  }

  /** Place and radius in pixels of the canvas, then the place in the world. */
  add(px: number, py: number, r: number, kind: MarkKind, ref: string, flag = false, wx = 0, wz = 0): void {
    const i = this.count++;
    this.px[i] = px;
    this.py[i] = py;
    this.r[i] = r;
    this.kind[i] = kind;
    this.ref[i] = ref;
    this.flag[i] = flag;
    this.wx[i] = wx;
    this.wz[i] = wz;
  }

  /** Fills `out` with the indexes of the marks there. */
  near(x: number, y: number, out: number[], margin = HIT_MARGIN): number[] {
    out.length = 0;
    for (let i = 0; i < this.count; i++) {
      if (Math.hypot(x - this.px[i]!, y - this.py[i]!) <= this.r[i]! + margin) out.push(i);
    }
    return out;
  }
}

/** `level` 0 and `extra` "" are left out of the label. */
export interface MarkEntry {
  kind: MarkKind;
  name: string;
  level: number;
  extra: string;
}

const MARK_GROUP_ORDER: readonly MarkKind[] = ["boss", "stone", "npc", "party", "guild", "player", "monster"];

/** Rows of the tooltip, at most 8. */
export function groupMarks(marks: readonly MarkEntry[], max = 8): { kind: MarkKind; text: string; count: number }[] {
  const rows = new Map<string, { kind: MarkKind; text: string; count: number }>();
  for (const mark of marks) {
    const text = markLabel(mark);
    const key = `${mark.kind} ${text}`;
    const row = rows.get(key);
    if (row) row.count++;
    else rows.set(key, { kind: mark.kind, text, count: 1 });
  }
  const sorted = [...rows.values()].sort((a, b) => MARK_GROUP_ORDER.indexOf(a.kind) - MARK_GROUP_ORDER.indexOf(b.kind));
  for (const row of sorted) if (row.count > 1) row.text += ` ×${row.count}`;
  if (sorted.length <= max) return sorted;
  const count = sorted.slice(max - 1).reduce((sum, row) => sum + row.count, 0);
  return [...sorted.slice(0, max - 1), { kind: "monster", text: `+${count} diğer`, count }];
}

function markLabel({ name, level, extra }: MarkEntry): string {
  return `${name}${level > 0 ? ` Sv.${level}` : ""}${extra ? ` · ${extra}` : ""}`;
}

/** What the maps draw while the character travels. */
export function travelRoute(position: Readonly<Point>, waypoints: readonly Readonly<Point>[]): Point[] {
  return waypoints.length === 0 ? [] : [position, ...waypoints].map(({ x, z }) => ({ x, z }));
}
