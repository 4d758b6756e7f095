/** Leaves that start from one place and arch over: ferns, agaves, the tufts of desert trees. */
import { mulberry32 } from "#shared/random/rng";
import { between } from "../random";
import { add, type Vec3 } from "../vector";
import type { Part } from "./bake";
import { addCardStrip, type CardLevel } from "./crown";
import { SHEET_ROWS, SHEET_SHAPES } from "./leaf-sheet";
import { unit } from "./solid";

export interface FrondOptions {
  at: Vec3;
  count: number;
  length: number;
  width: number;
  /** How steeply a leaf leaves its root and how steeply it ends, in radians above the ground. */
  rise: number;
  end: number;
  /** Row of the leaf sheet about which the leaves vary: 0 is the lightest. */
  light: number;
  /** Straight pieces that make up a bent leaf. */
  bends: number;
  seed: number;
  start?: number;
}

export function growFronds(part: Part, options: FrondOptions): void {
  const { at, count, bends, light } = options;
  const random = mulberry32(options.seed);
  for (let k = 0; k < count; k++) {
    const turn = (options.start ?? 0) + ((k + between(random, -0.2, 0.2)) / count) * Math.PI * 2;
    const out: Vec3 = [Math.cos(turn), 0, Math.sin(turn)];
    const side: Vec3 = [-out[2], 0, out[0]];
    const length = options.length * between(random, 0.82, 1.15);
    const [rise, end] = [options.rise + between(random, -0.15, 0.15), options.end + between(random, -0.2, 0.2)];
    let middle = at;
    const levels: CardLevel[] = [];
    for (let i = 0; i <= bends; i++) {
      const slope = rise + (end - rise) * (i / bends);
      const half = (options.width / 2) * (length / options.length);
      levels.push({
        left: add(middle, side, half),
        right: add(middle, side, -half),
        normal: unit([out[0] * (0.55 - Math.sin(slope) * 0.4), 0.7, out[2] * (0.55 - Math.sin(slope) * 0.4)]),
      });
      const step = length / bends;
      middle = add(add(middle, out, Math.cos(slope) * step), [0, 1, 0], Math.sin(slope) * step);
      middle = [middle[0], Math.max(0.02, middle[1]), middle[2]];
    }
    const row = Math.min(SHEET_ROWS - 1, Math.max(0, Math.round(light + (random() - 0.5) * 1.6)));
    addCardStrip(part, levels, Math.floor(random() * SHEET_SHAPES), row);
  }
}
