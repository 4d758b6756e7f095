/** Where a click on the big map leads. */

import type { TravelMark } from "#control/travel/travel-goal";
import type { MinimapMarks } from "./minimap-marks";

/** Where marks overlap, a click means the first of these kinds. Players can't be chosen. */
const PRIORITY: readonly TravelMark["kind"][] = ["boss", "stone", "npc", "monster"];

/** Null where there is nothing but ground. */
export function pickMapMark(marks: MinimapMarks, x: number, y: number): TravelMark | null {
  let best = -1;
  let bestRank = Number.POSITIVE_INFINITY;
  let bestDistance = 0;
  for (const i of marks.near(x, y, [])) {
    const rank = PRIORITY.indexOf(marks.kind[i]!);
    const distance = Math.hypot(x - marks.px[i]!, y - marks.py[i]!);
    if (rank < 0 || rank > bestRank || (rank === bestRank && distance >= bestDistance)) continue;
    best = i;
    bestRank = rank;
    bestDistance = distance;
  }
  if (best < 0) return null;
  return { kind: marks.kind[best]!, ref: marks.ref[best]!, x: marks.wx[best]!, z: marks.wz[best]! };
}

export interface Tap {
  t: number;
  x: number;
  y: number;
}

const DOUBLE_TAP = { ms: 350, pixels: 40 };

export function isDoubleTap(last: Readonly<Tap> | null, { t, x, y }: Readonly<Tap>): boolean {
  if (!last || t < last.t || t - last.t > DOUBLE_TAP.ms) return false;
  return Math.hypot(x - last.x, y - last.y) <= DOUBLE_TAP.pixels;
}
