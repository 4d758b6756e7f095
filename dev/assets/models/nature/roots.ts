/** Where a tree meets the ground: roots run out over it, and dust has settled on them. */
import type { Rng } from "#shared/random/rng";
import { pole } from "../../kit/joinery/pieces";
import type { Solid } from "../../kit/joinery/solid";
import { settled } from "../../kit/joinery/stone";
import { lumps, type Substance } from "../../kit/joinery/substances";
import type { Ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, smoothstep, type Vec3 } from "../../kit/vector";

/** `radius` of the trunk, in metres. */
export function roots(radius: number, wood: Substance, random: Rng): Solid[] {
  const all = Array.from({ length: 5 }, (_, i) => {
    const turn = (i / 5) * Math.PI * 2 + random() * 0.7;
    const out: Vec3 = [Math.cos(turn), 0, Math.sin(turn)];
    const reach = radius * between(random, 2, 2.9);
    return pole(
      [
        { at: add([0, radius * 1.5, 0], out, radius * 0.35), girth: 1 },
        { at: add([0, radius * 0.42, 0], out, radius * 1.35), girth: 0.78 },
        { at: add([0, -0.06, 0], out, reach), girth: 0.18 },
      ],
      radius * 0.46,
      5,
      wood,
      null,
    );
  });
  return settled(all);
}

/**
 * Dust on the foot of a trunk, with a ragged edge. It is painted light, else the ground's shadow is a hard dark ring.
 */
export const dusty =
  (wood: Substance, dust: Ramp): Substance =>
  (spot, coat) => {
    wood(spot, coat);
    const { x, y, z, up } = spot;
    const near = smoothstep(0.45, 0, y);
    const ragged = lumps(x * 5, y * 2.5, z * 5, 41) * 0.12 + lumps(x * 14, y * 8, z * 14, 42) * 0.05;
    if (y + ragged < 0.14) {
      coat.ramp = dust;
      coat.light = 0.56 + ragged;
    }
    coat.light += near * (0.3 - 0.24 * Math.max(0, up));
  };
