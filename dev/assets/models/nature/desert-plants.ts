/** Plants that store what little rain there is: thick below, armed above. */

import { mulberry32 } from "#shared/random/rng";
import { emptyPart } from "../../kit/joinery/crown";
import { growFronds } from "../../kit/joinery/fronds";
import { pole, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid, unit } from "../../kit/joinery/solid";
import { bark, cutWood, dyed, patches, type Substance } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { SAND } from "./lands";
import { CARDS_DRAWN_WITH } from "./leaf-cards";
import { dusty, roots } from "./roots";

const ALOE = ramp("1c3634 2f564c 4f7a62 7d9664 aaa672");
const GOLDEN_BARK = bark("6a5546 9c8468 bfa583 dcc8a4");
const BLEACHED = bark("54483f 85735f b09c7e d4c4a4");
/** Sand at the foot of the trees for low quality: in its warm light, the usual colour would look like gold. */
const GREY_SAND = ramp("75604f 99826d bba48e d2c0ad");

interface Quiver {
  name: string;
  seed: number;
  height: number;
  radius: number;
  /** How far each fork opens. */
  spread: number;
  forks: number;
  dead?: boolean;
}

const QUIVERS: readonly Quiver[] = [
  { name: "quiver_a", seed: 4, height: 2.2, radius: 0.33, spread: 0.7, forks: 3 },
  { name: "quiver_b", seed: 8, height: 1.6, radius: 0.3, spread: 0.95, forks: 2 },
  { name: "quiver_dead", seed: 6, height: 2, radius: 0.32, spread: 0.75, forks: 2, dead: true },
];

/** Every branch forks in two, and in two again; hunters made quivers of them. */
function quiverTree(
  { seed, height, radius, spread, forks, dead }: Quiver,
  wood: Substance,
  sparse: boolean,
): { solids: Solid[]; tips: Vec3[] } {
  const random = mulberry32(seed);
  const solids: Solid[] = [];
  const tips: Vec3[] = [];
  const branch = (start: Vec3, way: Vec3, length: number, girth: number, depth: number): void => {
    const end = add(add(start, way, length), [0, length * 0.12, 0]);
    const middle = add(add(start, way, length * 0.5), [way[0] * 0.08, -length * 0.05, way[2] * 0.08]);
    solids.push(
      pole(
        [
          { at: start, girth: 1 },
          { at: middle, girth: 0.86 },
          { at: end, girth: 0.78 },
        ],
        girth,
        sparse ? 4 : 6,
        wood,
        dead && depth === 0 ? cutWood : null,
      ),
    );
    if (depth === 0) {
      tips.push(end);
      return;
    }
    const turn = random() * Math.PI;
    for (const side of [-1, 1]) {
      const opened: Vec3 = [
        way[0] * 0.7 + Math.cos(turn) * side * spread,
        Math.max(0.5, way[1]),
        way[2] * 0.7 + Math.sin(turn) * side * spread,
      ];
      branch(end, unit(opened), length * between(random, 0.7, 0.86), girth * 0.72, depth - 1);
    }
  };
  solids.push(
    pole(
      [
        { at: [0, -0.05, 0], girth: 1.75 },
        { at: [0, height * 0.1, 0], girth: 1.3 },
        { at: [0.05, height * 0.55, 0.03], girth: 0.98 },
        { at: [0.12, height, 0.05], girth: 0.78 },
      ],
      radius,
      sparse ? 6 : 9,
      wood,
      null,
    ),
  );
  for (let i = 0; i < 3; i++) {
    const turn = i * 2.1 + seed;
    branch(
      [0.12, height * 0.97, 0.05],
      unit([Math.cos(turn) * spread, 0.8, Math.sin(turn) * spread]),
      height * between(random, 0.32, 0.42),
      radius * 0.6,
      forks - 1,
    );
  }
  if (!sparse) solids.push(...roots(radius * 1.55, wood, random));
  return { solids, tips };
}

const QUIVER_TREES: readonly Model[] = QUIVERS.map((tree) => ({
  path: `polyhaven/${tree.name}`,
  texels: 256,
  material: `bark_${tree.name}`,
  build: (sparse) => {
    const wood = dusty(tree.dead ? BLEACHED : GOLDEN_BARK, sparse ? GREY_SAND : SAND);
    const { solids, tips } = quiverTree(tree, wood, sparse);
    if (tree.dead) return { solids };
    const part = emptyPart("leafcards_quiver");
    tips.forEach((at, i) => {
      const tuft = { at, width: 0.8, bends: sparse ? 1 : 2, seed: i + tree.seed };
      growFronds(part, { ...tuft, count: sparse ? 4 : 6, length: 1.02, rise: 0.45, end: -0.35, light: 2 });
      growFronds(part, { ...tuft, count: sparse ? 3 : 4, length: 0.86, rise: 1.15, end: 0.7, light: 0.4, start: 0.5 });
    });
    return {
      solids,
      leaves: {
        part,
        sheet: {
          leaves: ALOE,
          size: 512,
          count: 6,
          length: 0.95,
          width: 0.17,
          form: "fan",
          drawnWith: CARDS_DRAWN_WITH,
          seed: 91,
        },
      },
    };
  },
}));

/** Thick leaves, pale along the rim, burnt red where they end. */
const fleshy =
  (colours: Ramp, tip: Ramp, length: number): Substance =>
  (spot, coat) => {
    const along = spot.v / length;
    coat.ramp = along > 0.8 + patches(spot.u * 20, spot.v * 9, spot.seed) * 0.06 ? tip : colours;
    coat.light = 0.2 + along * 0.55 + patches(spot.u * 12, spot.v * 4, spot.seed) * 0.08;
  };

function agave(at: Vec3, size: number, rings: number, seed: number, colours: Ramp, sparse: boolean): Solid[] {
  const random = mulberry32(seed);
  const tip = ramp("5a1a1c a63a2c e08650 fbd08c");
  return Array.from({ length: rings }, (_, ring) => {
    const count = Math.max(3, 9 - ring * 2);
    const steep = 0.32 + ring * 0.36;
    return Array.from({ length: count }, (_, k): Solid => {
      const length = size * between(random, 0.85, 1.1) * (1 - ring * 0.1);
      const [x, y] = [Math.cos(steep) * length, Math.sin(steep) * length];
      const leaf = pole(
        [
          { at: [0, 0, 0], girth: 0.75 },
          ...(sparse ? [] : [{ at: [x * 0.3, y * 0.2, 0] as Vec3, girth: 1.1 }]),
          { at: [x * 0.68, y * 0.6, 0], girth: 0.9 },
          { at: [x, y * 1.08, 0], girth: 0.04 },
        ],
        size * 0.14,
        3,
        fleshy(colours, tip, length * 1.04),
        null,
      );
      return place(leaf, { at: [at[0], at[1] + 0.03, at[2]], turn: ((k + ring * 0.5) / count) * Math.PI * 2 + seed });
    });
  }).flat();
}

const SUCCULENT: Model = {
  path: "polyhaven/succulent",
  texels: 256,
  material: "succulent",
  build: (sparse) => ({
    solids: [
      ...agave([0, 0, 0], 0.62, 3, 1, ALOE, sparse),
      ...agave([0.62, 0, 0.3], 0.34, 2, 2, ramp("2c3c46 55706c 93a682 d6d2a0"), sparse),
      ...agave([-0.42, 0, 0.52], 0.28, 2, 3, ALOE, sparse),
      pole(
        [
          { at: [0, 0.1, 0], girth: 1 },
          { at: [0.03, 0.6, 0.02], girth: 0.8 },
          { at: [0.1, 0.98, 0.03], girth: 0.6 },
        ],
        0.028,
        4,
        dyed(ramp("5c3a30 9c5f44 d19a68")),
        null,
      ),
      ...[0.72, 0.82, 0.92, 1.01].map((y, i) =>
        place(turned(profile("0.02 0, 0.075 0.035, 0.05 0.12, 0 0.14"), 5, dyed(ramp("7a1f1c c9452c f58d4a ffd890"))), {
          at: [0.06 + Math.cos(i * 2.4) * 0.045, y - 0.05, 0.02 + Math.sin(i * 2.4) * 0.045],
          roll: -Math.cos(i * 2.4) * 0.9,
          pitch: Math.sin(i * 2.4) * 0.9,
        }),
      ),
    ],
  }),
};

/** A broom of fine needles: green at the foot, rust at the tips. */
const ROOIBOS: Model = {
  path: "polyhaven/rooibos",
  texels: 64,
  material: "twigs",
  build: (sparse) => {
    const part = emptyPart("leafcards_rooibos");
    const whorl = { at: [0, 0.03, 0] as Vec3, width: 0.62, bends: sparse ? 1 : 3 };
    growFronds(part, { ...whorl, count: sparse ? 5 : 10, length: 0.86, rise: 0.8, end: 0.15, light: 2.2, seed: 3 });
    growFronds(part, {
      ...whorl,
      count: sparse ? 4 : 8,
      length: 1,
      rise: 1.2,
      end: 0.8,
      light: 1.1,
      seed: 4,
      start: 0.3,
    });
    growFronds(part, {
      ...whorl,
      count: sparse ? 2 : 4,
      length: 1,
      rise: 1.5,
      end: 1.3,
      light: 0.2,
      seed: 5,
      start: 0.8,
    });
    return {
      solids: [],
      leaves: {
        part,
        sheet: {
          leaves: ramp("2a3018 475020 6f6c24 9c7a22 c4902c e2b450"),
          size: 512,
          count: 20,
          length: 0.97,
          width: 0.045,
          form: "fan",
          drawnWith: CARDS_DRAWN_WITH,
          seed: 95,
        },
      },
    };
  },
};

export const DESERT_PLANTS: readonly Model[] = [...QUIVER_TREES, SUCCULENT, ROOIBOS];
