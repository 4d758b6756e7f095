/** Trees without leaves: grey ones for winter and the dead valley, charred ones for the land of fire. */

import { mulberry32 } from "#shared/random/rng";
import { pole } from "../../kit/joinery/pieces";
import { type Solid, unit } from "../../kit/joinery/solid";
import { bark, type Substance } from "../../kit/joinery/substances";
import { between } from "../../kit/random";
import { add, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { ASH, DUST } from "./lands";
import { dusty, roots } from "./roots";

interface BareTree {
  seed: number;
  height: number;
  /** How far the limbs reach out, compared with up. */
  spread: number;
}

const TREES: Readonly<Record<"oak" | "wide" | "slim", BareTree>> = {
  oak: { seed: 33, height: 6.4, spread: 0.95 },
  wide: { seed: 25, height: 6, spread: 1.25 },
  slim: { seed: 21, height: 7, spread: 0.55 },
};

const BARKS = {
  grey: dusty(bark("5c5858 706b6a 827d7a 96918b"), DUST),
  charred: dusty(bark("1a1418 2e2528 4a3c3a 6d5a50"), ASH),
};

export const BARE_TREES: readonly Model[] = Object.entries(TREES).flatMap(([name, tree]) =>
  Object.entries(BARKS).map(
    ([look, wood]): Model => ({
      path: `polyhaven/deadtree_${name}_${look}`,
      texels: 512,
      material: `deadbark_${look}`,
      build: (sparse) => ({ solids: bareTree(tree, wood, sparse) }),
    }),
  ),
);

/** Winter and fire leave the bones of a tree: limbs that reach up, fork once and end in crooked twigs. */
function bareTree({ seed, height, spread }: BareTree, wood: Substance, sparse: boolean): Solid[] {
  const random = mulberry32(seed);
  const limb = (start: Vec3, way: Vec3, length: number, radius: number, sides: number, depth: number): Solid[] => {
    const bend: Vec3 = [(random() - 0.5) * length * 0.35, length * 0.12, (random() - 0.5) * length * 0.35];
    const middle = add(add(start, way, length * 0.5), bend);
    const end = add(add(start, way, length), [bend[0] * 0.4, length * 0.22, bend[2] * 0.4]);
    const own = pole(
      [
        { at: start, girth: 1 },
        { at: middle, girth: 0.7 },
        { at: end, girth: 0.12 },
      ],
      radius,
      sides,
      wood,
      null,
    );
    if (depth === 0) return [own];
    const forks = Array.from({ length: 3 }, (_, i) => {
      const turn = random() * Math.PI * 2;
      const next = unit([way[0] + Math.cos(turn) * 0.75, way[1] * 0.7 + 0.35, way[2] + Math.sin(turn) * 0.75]);
      return limb(
        i === 0 ? middle : add(middle, [end[0] - middle[0], end[1] - middle[1], end[2] - middle[2]], i * 0.33),
        next,
        length * between(random, 0.4, 0.6),
        radius * 0.45,
        3,
        depth - 1,
      );
    });
    return [own, ...forks.flat()];
  };
  const at = (part: number): Vec3 => [Math.sin(part * 4) * 0.16, height * part, Math.cos(part * 5) * 0.12 - 0.12];
  const stem = pole(
    [0, 0.06, 0.2, 0.45, 0.7, 1].map((part) => ({
      at: part === 0 ? [at(0.06)[0], -0.05, at(0.06)[2]] : at(part),
      girth: 0.08 + 0.85 * (1 - part) + 0.7 * Math.exp(-part * 15),
    })),
    height * 0.036,
    sparse ? 5 : 8,
    wood,
    null,
  );
  const limbs = Array.from({ length: sparse ? 5 : 8 }, (_, i) => {
    const part = 0.32 + 0.58 * (i / 7);
    const turn = i * 2.4 + random() * 0.6;
    const way = unit([Math.cos(turn) * spread, 0.75, Math.sin(turn) * spread]);
    return limb(
      at(part),
      way,
      height * between(random, 0.3, 0.4) * (1.25 - part),
      height * 0.014 * (1.35 - part),
      5,
      sparse ? 0 : 1,
    );
  });
  return [stem, ...(sparse ? [] : roots(height * 0.055, wood, random)), ...limbs.flat()];
}
