/** The fenced ground beside the stable master, on the side away from the town, with three horses. */

import type { Point, Rect } from "#shared/protocol/words";
import type { RoadSegment } from "#shared/terrain/town-roads";
import type { GuardPost } from "./map-layout";

export interface Paddock extends Rect {
  fences: RoadSegment[];
  horses: PaddockHorse[];
}

export interface PaddockHorse extends GuardPost {
  coat: 0 | 1 | 2;
  pose: "idle" | "graze";
}

export function layoutPaddock(stable: Point, townCentre: Point = { x: 0, z: 0 }): Paddock {
  const s = stable.x < townCentre.x ? -1 : 1;
  const inner = stable.x + 1.6 * s;
  const outer = stable.x + 7.1 * s;
  const x1 = Math.min(inner, outer);
  const x2 = Math.max(inner, outer);
  const z1 = stable.z - 3.4;
  const z2 = stable.z + 1.1;
  return {
    x1,
    z1,
    x2,
    z2,
    fences: [
      { ax: x1, az: z1, bx: x2, bz: z1 },
      { ax: x1, az: z2, bx: x2, bz: z2 },
      { ax: x1, az: z1, bx: x1, bz: z2 },
      { ax: x2, az: z1, bx: x2, bz: z2 },
    ],
    horses: [
      { x: inner + 2.6 * s, z: stable.z + 0.15, yaw: 1.75 * s, coat: 0, pose: "idle" },
      { x: inner + 3 * s, z: stable.z - 1.2, yaw: -1.45 * s, coat: 1, pose: "graze" },
      { x: inner + 2.7 * s, z: stable.z - 2.5, yaw: 1.6 * s, coat: 2, pose: "idle" },
    ],
  };
}
