/**
 * What all things held in a hand have in common. They are built in metres around the fist, with y towards the tip, and
 * then scaled so that the tip lies at 1: the client has its own table of how large each of them is.
 */

import { blade, type Cut, cuts } from "../../kit/joinery/blade";
import { type Metal, metal } from "../../kit/joinery/metals";
import { pole, type Spine, turned } from "../../kit/joinery/pieces";
import { isPlain, place, type Solid } from "../../kit/joinery/solid";
import type { Substance } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";

export const MADDER = ramp("3f0f16 7a1f24 b33a34 dd7a58 f6c49a");
export const COBALT = ramp("10163c 1e3676 3567ac 7db2d2 dcefe6");
export const TURQUOISE = ramp("0c3440 15666e 2fa39e 86dcc4 ecfbdf");
export const HIDE = ramp("24161a 4a2c22 7d5135 b3804f e2b983");
export const OCHRE = ramp("4d2c12 8d5c22 c8923b ecc870 fff0bf");

export const held = (path: string, reach: number, texels: number, make: () => readonly Solid[]): Model => ({
  path,
  texels,
  single: !/^(vip-knives|mage-staffs)/.test(path),
  build: () => ({ solids: make().map((solid) => place(solid, { scale: 1 / reach })) }),
});

/** A pole through points written as "x y z girth, ...". */
export const line = (text: string): readonly Spine[] =>
  text.split(", ").map((step) => {
    const [x = 0, y = 0, z = 0, girth = 1] = step.split(" ").map(Number);
    return { at: [x, y, z], girth };
  });

export const rope = (text: string, radius: number, sides: number, substance: Substance): Solid =>
  pole(line(text), radius, sides, substance);

export const ball = (at: Vec3, radius: number, substance: Substance, scale: number | Vec3 = 1): Solid =>
  place(
    turned(
      [-90, -45, 0, 45, 90].map((angle) => {
        const a = (angle * Math.PI) / 180;
        return [Math.max(0, Math.cos(a)) * radius, Math.sin(a) * radius] as const;
      }),
      8,
      substance,
    ),
    { at, scale },
  );

/** A small round thing among many. */
export const berry = (at: Vec3, radius: number, substance: Substance): Solid =>
  place(
    turned(
      [
        [0, -radius],
        [radius * 0.88, -radius * 0.5],
        [radius * 0.88, radius * 0.5],
        [0, radius],
      ],
      6,
      substance,
    ),
    { at },
  );

export const collar = (y: number, radius: number, height: number, substance: Substance, x = 0): Solid =>
  place(
    turned(
      [
        [radius * 0.85, -height / 2],
        [radius, -height * 0.25],
        [radius, height * 0.25],
        [radius * 0.85, height / 2],
      ],
      8,
      substance,
    ),
    { at: [x, y, 0] },
  );

/** Rounds a line of cuts: a blade is bent in the fire, not folded. */
function bent(line: readonly Cut[]): readonly Cut[] {
  const at = (i: number): Cut => line[Math.min(line.length - 1, Math.max(0, i))] as Cut;
  return line.flatMap((cut, i) => {
    if (i === line.length - 1 || isPlain()) return [cut];
    const halfway = (key: keyof Cut): number =>
      (9 * (cut[key] + at(i + 1)[key]) - at(i - 1)[key] - at(i + 2)[key]) / 16;
    const { edge, back } = { edge: halfway("edge"), back: halfway("back") };
    return [cut, { y: (cut.y + at(i + 1).y) / 2, x: halfway("x"), edge: Math.max(0, edge), back: Math.max(0, back) }];
  });
}

/** Blades are broader than any smith would dare: they must be read from across a square. */
const BROAD = 1.2;

/** A steel blade: dark in the middle, ground bright along the edge. `flat` replaces the middle, for inlays. */
export const steel = (
  text: string,
  thick: number,
  { kind = "steel", single = false, flat }: { kind?: Metal; single?: boolean; flat?: Substance } = {},
): Solid =>
  blade(
    bent(cuts(text)).map((cut) => ({ ...cut, edge: cut.edge * BROAD, back: cut.back * BROAD })),
    {
      thick,
      flat: flat ?? metal(kind, -0.1),
      edge: metal(kind, 0.2),
      ...(single ? { back: metal(kind, 0.04) } : {}),
    },
  );
