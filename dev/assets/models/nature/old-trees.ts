/**
 * Trees that stand alone and are remembered: dead giants for the valley of graves, snow and fire, and two living ones for
 * the home land. Limbs snake and thin out in steps, as if drawn with a broad pen.
 */

import { mulberry32, type Rng } from "#shared/random/rng";
import { type Clump, emptyPart, growCrown } from "../../kit/joinery/crown";
import { crust } from "../../kit/joinery/crust";
import type { LeafLook } from "../../kit/joinery/leaf-sheet";
import { pole, type Spine } from "../../kit/joinery/pieces";
import { type Solid, unit } from "../../kit/joinery/solid";
import { bark, type Substance } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, sub, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { BASALT, DUST } from "./lands";
import { CARDS_DRAWN_WITH } from "./leaf-cards";
import { dusty, roots } from "./roots";

interface Limb {
  /** Where it leaves the trunk, as a share of the trunk's length. */
  from: number;
  turn: number;
  /** Metres, and how steeply it starts: 1 is straight up. */
  length: number;
  rise: number;
  /** How far the end hangs (below 0) or lifts. */
  end: number;
}

export interface OldTree {
  name: string;
  trunk: { height: number; radius: number; lean: Vec3; twist: number };
  limbs: readonly Limb[];
  /** Forks of each limb. */
  forks: number;
  seed: number;
}

const along = (line: readonly Spine[], share: number): Spine => {
  const place = Math.min(0.999, Math.max(0, share)) * (line.length - 1);
  const index = Math.floor(place);
  const [a, b] = [line[index] as Spine, line[index + 1] as Spine];
  const part = place - index;
  return {
    at: add(add([0, 0, 0], a.at, 1 - part), b.at, part),
    girth: a.girth * (1 - part) + b.girth * part,
  };
};

/** A line that starts one way, ends another and wanders in between. */
function wander(start: Vec3, way: Vec3, length: number, end: number, random: Rng, steps: number): Spine[] {
  const side = unit([-way[2] + 0.01, 0, way[0]]);
  const sway = between(random, 0.07, 0.15) * (random() < 0.5 ? -1 : 1) * length;
  return Array.from({ length: steps + 1 }, (_, i) => {
    const share = i / steps;
    const point = add(add(start, way, length * share), side, Math.sin(share * 5.2) * sway);
    return {
      at: add(point, [0, 1, 0], end * length * share * share),
      girth: 1 - 0.78 * share + (i % 2 === 1 ? 0.07 : 0),
    };
  });
}

export function oldTree({ trunk, limbs, forks, seed }: OldTree, wood: Substance, sparse: boolean): Solid[] {
  const random = mulberry32(seed);
  const { height, radius, lean, twist } = trunk;
  const levels = sparse ? [0, 0.1, 0.5, 1] : [0, 0.05, 0.14, 0.3, 0.5, 0.75, 1];
  const stem = levels.map((share, i): Spine => {
    // the lowest ring must lie level: the game sets a model's lowest point on the ground
    const bend = i === 0 ? (levels[1] as number) : share;
    return {
      at: [
        lean[0] * bend ** 1.5 + Math.sin(bend * 6) * radius * twist,
        height * share - (i === 0 ? 0.05 : 0),
        lean[2] * bend ** 1.5 + (Math.cos(bend * 5) - 1) * radius * twist,
      ],
      girth: 0.34 + 0.62 * (1 - share) + 0.6 * Math.exp(-share * 16),
    };
  });
  const solids: Solid[] = [pole(stem, radius, sparse ? 6 : 9, wood, null)];
  if (!sparse) solids.push(...roots(radius, wood, random));
  for (const limb of limbs) {
    const root = along(stem, limb.from);
    const flat = Math.sqrt(Math.max(0, 1 - limb.rise ** 2));
    const way: Vec3 = [Math.cos(limb.turn) * flat, limb.rise, Math.sin(limb.turn) * flat];
    const line = wander(root.at, way, limb.length, limb.end, random, sparse ? 2 : 5);
    const thick = radius * root.girth * 0.68;
    solids.push(pole(line, thick, sparse ? 4 : 6, wood, null));
    for (let k = 0; k < (sparse ? 1 : forks); k++) {
      const share = 0.38 + 0.5 * (k / forks);
      const fork = along(line, share);
      const turn = limb.turn + (k % 2 === 0 ? 1 : -1) * between(random, 0.5, 1.1);
      const steep = between(random, 0.25, 0.75);
      const own: Vec3 = [Math.cos(turn) * (1 - steep * 0.5), steep, Math.sin(turn) * (1 - steep * 0.5)];
      const length = limb.length * between(random, 0.3, 0.46);
      const twig = wander(fork.at, unit(own), length, limb.end * 0.6, random, sparse ? 1 : 3);
      solids.push(pole(twig, thick * fork.girth * 0.82, 4, wood, null));
    }
  }
  return solids;
}

/** Limbs all round, each `turn` further than the last. */
const round = (
  count: number,
  from: readonly [number, number],
  make: (share: number, index: number) => Omit<Limb, "from" | "turn">,
  start = 0,
): Limb[] =>
  Array.from({ length: count }, (_, i) => {
    const share = count === 1 ? 0 : i / (count - 1);
    return { from: from[0] + (from[1] - from[0]) * share, turn: start + i * 2.4, ...make(share, i) };
  });

const GIANTS: readonly (OldTree & { charred?: boolean })[] = [
  // the hanging tree: stout, hollow-shouldered, its arms raised
  {
    name: "dead_a",
    trunk: { height: 6.6, radius: 0.5, lean: [0.5, 0, -0.3], twist: 0.5 },
    limbs: round(7, [0.5, 1], (share) => ({ length: 4.9 - share * 1.6, rise: 0.5 + share * 0.35, end: 0.05 }), 0.4),
    forks: 3,
    seed: 11,
    charred: true,
  },
  // a broken mast that lightning has stripped to one side
  {
    name: "dead_b",
    trunk: { height: 8.4, radius: 0.48, lean: [-0.4, 0, 0.7], twist: 0.7 },
    limbs: round(5, [0.42, 0.98], (share) => ({ length: 2.9 - share * 1.3, rise: 0.62, end: -0.14 }), 1.2),
    forks: 2,
    seed: 12,
  },
  // a roof without leaves, as wide as a courtyard
  {
    name: "dead_c",
    trunk: { height: 4.4, radius: 0.52, lean: [0.6, 0, 0.2], twist: 0.6 },
    limbs: round(
      8,
      [0.6, 1],
      (share, i) => ({ length: 9.2 - share * 2.8 - (i % 2) * 1.5, rise: 0.42, end: -0.02 }),
      0.1,
    ),
    forks: 3,
    seed: 13,
    charred: true,
  },
  // arms that have grown tired and reach for the ground
  {
    name: "dead_d",
    trunk: { height: 4.6, radius: 0.5, lean: [-0.7, 0, 0.4], twist: 0.8 },
    limbs: round(7, [0.55, 1], (share, i) => ({ length: 10.4 - share * 3 - (i % 2) * 2, rise: 0.5, end: -0.3 }), 0.8),
    forks: 3,
    seed: 14,
  },
];

const WOODS = {
  "": { name: "deadbark_grey", wood: dusty(bark("57514d 6c655f 827a73 988f85"), DUST) },
  _charred: { name: "deadbark_charred", wood: crust({ beds: [BASALT], grain: 0.7, fire: 0.3 }) },
} as const;

const DEAD_GIANTS: readonly Model[] = GIANTS.flatMap((tree) =>
  (tree.charred ? (["", "_charred"] as const) : ([""] as const)).map(
    (look): Model => ({
      path: `envpack/env_${tree.name}${look}`,
      texels: 512,
      material: WOODS[look].name,
      build: (sparse) => ({ solids: oldTree(tree, WOODS[look].wood, sparse) }),
    }),
  ),
);

/** Limbs that end inside the clumps they carry. */
function bearing({ height, lean }: OldTree["trunk"], clumps: readonly Clump[]): Limb[] {
  return clumps.map(({ at }, i) => {
    const from = 0.55 + 0.42 * (i / clumps.length);
    const way = sub(at, [lean[0] * from ** 1.5, height * from, lean[2] * from ** 1.5]);
    const length = Math.hypot(...way);
    return { from, turn: Math.atan2(way[2], way[0]), length, rise: way[1] / length, end: 0 };
  });
}

interface LivingTree {
  tree: Omit<OldTree, "limbs" | "forks">;
  clumps: readonly Clump[];
  cards: number;
  cardSize: number;
  leaf: Partial<LeafLook> & Pick<LeafLook, "leaves">;
}

const BARK = bark("2e1d18 553526 83583a b08556");
const JUDAS: Ramp = ramp("563046 86485e b26c7a d2929a e8b8b0 f6d9c8");
const WALNUT_LEAF: Ramp = ramp("23301f 3d5428 64762d 949b3a bfb650 e0d076");
const HULLS: Ramp = ramp("5a1a1c a0301f e0643a f9b872");

const LIVING: readonly LivingTree[] = [
  // an old pomegranate: crooked, full, hung with fruit
  {
    tree: {
      name: "leafy_a",
      trunk: { height: 3.9, radius: 0.42, lean: [0.5, 0, 0.3], twist: 0.7 },
      seed: 21,
    },
    clumps: [
      { at: [0.3, 6.7, 0.2], radius: 1.55, squash: 0.95 },
      { at: [-0.9, 5.4, -1.6], radius: 1.35, squash: 0.85 },
      { at: [0.7, 5.1, 1.9], radius: 1.45, squash: 0.85 },
      { at: [1.3, 5.3, -0.8], radius: 1.2, squash: 0.85 },
      { at: [-1.2, 4.7, 0.9], radius: 1.15, squash: 0.8 },
      { at: [0.2, 3.9, 2.8], radius: 0.7, squash: 0.8 },
    ],
    cards: 230,
    cardSize: 1.1,
    leaf: {
      leaves: WALNUT_LEAF,
      length: 0.14,
      width: 0.07,
      count: 190,
      dots: { colours: HULLS, count: 3, size: 0.062 },
    },
  },
  // a Judas tree in flower: the one rose-red cloud between the hills
  {
    tree: {
      name: "leafy_b",
      trunk: { height: 4.6, radius: 0.4, lean: [-0.7, 0, 0.2], twist: 0.9 },
      seed: 22,
    },
    clumps: [
      { at: [-0.6, 7.9, 0.1], radius: 1.7, squash: 0.8 },
      { at: [-2.8, 6.7, 0.5], radius: 1.5, squash: 0.72 },
      { at: [1.9, 6.9, 0.9], radius: 1.6, squash: 0.72 },
      { at: [-0.2, 6.4, 2.5], radius: 1.45, squash: 0.7 },
      { at: [0.3, 6.5, -2.5], radius: 1.5, squash: 0.7 },
      { at: [3.3, 5.7, -0.6], radius: 0.95, squash: 0.7 },
      { at: [-2.6, 5.5, -1.9], radius: 0.9, squash: 0.7 },
    ],
    cards: 260,
    cardSize: 1.1,
    leaf: { leaves: JUDAS, length: 0.16, width: 0.13, count: 95 },
  },
];

const LIVING_TREES: readonly Model[] = LIVING.map(({ tree, clumps, cards, cardSize, leaf }) => ({
  path: `envpack/env_${tree.name}`,
  texels: 256,
  material: "bark_old",
  build: (sparse) => {
    const part = emptyPart(`leafcards_${tree.name}`);
    growCrown(part, {
      clumps,
      cards: sparse ? cards * 0.3 : cards,
      cardSize: sparse ? cardSize * 1.55 : cardSize,
      ruffle: 0.42,
      core: sparse ? 5 : 8,
      seed: tree.seed,
    });
    return {
      solids: oldTree({ ...tree, limbs: sparse ? [] : bearing(tree.trunk, clumps), forks: 0 }, BARK, sparse),
      leaves: {
        part,
        sheet: {
          size: 1024,
          count: 56,
          length: 0.27,
          width: 0.155,
          form: "round",
          drawnWith: CARDS_DRAWN_WITH,
          seed: tree.seed,
          ...leaf,
        },
      },
    };
  },
}));

export const OLD_TREES: readonly Model[] = [...DEAD_GIANTS, ...LIVING_TREES];
