/** Trees with crowns, and bushes. Their outlines must differ at 60 m: a heap, a roof, a candle. */

import type { Part } from "../../kit/joinery/bake";
import { type Clump, emptyPart, growCrown } from "../../kit/joinery/crown";
import type { LeafLook } from "../../kit/joinery/leaf-sheet";
import { pole, rod } from "../../kit/joinery/pieces";
import type { Solid } from "../../kit/joinery/solid";
import { bark } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { add, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { CARDS_DRAWN_WITH } from "./leaf-cards";

const BARK = bark("2e1d18 553526 83583a b08556");
const OAK = ramp("24301c 3a4d20 5c7028 88922f b4ac44 d6c562");
const PLANE = ramp("22321f 38532a 57762f 7f9439 adb04e d0c670");
const POPLAR = ramp("263620 3f5827 688030 969f3b b4b04a cdc266");
/** `AUTUMN` and `GOLD` have no really dark colours: low quality would show them as plain red. */
const AUTUMN = ramp("7a4826 a25e2a c07230 d68a34 e6ae48 f3d57c");
const GOLD = ramp("69431f 8e5c22 b0782a c89030 d8a844 e2bf68");
const MYRTLE = ramp("1e2c20 314a26 55702c 8a983a bfb858 e2d688");
const SAGE = ramp("2a3124 3e482f 5a643c 787c48 938e5c a69e78");
const POMEGRANATE = ramp("5e1519 a42a22 e2603a f7a766");

const leaves = (size: number, seed: number, change: Partial<LeafLook> & Pick<LeafLook, "leaves">): LeafLook => ({
  size,
  count: 224,
  length: 0.135,
  width: 0.078,
  form: "round",
  drawnWith: CARDS_DRAWN_WITH,
  seed,
  ...change,
});

/** A trunk with spread roots that leans and turns a little on its way up, and limbs that end inside the clumps. */
function trunk(height: number, radius: number, lean: Vec3, clumps: readonly Clump[], sparse: boolean): Solid[] {
  const at = (part: number): Vec3 => [
    lean[0] * part ** 1.6 + Math.sin(part * 5) * radius * 0.35,
    height * part,
    lean[2] * part ** 1.6 + Math.cos(part * 4) * radius * 0.25,
  ];
  const levels = sparse ? [0, 0.12, 1] : [0, 0.05, 0.13, 0.4, 0.72, 1];
  const girth = (part: number): number => 0.62 + 0.85 * Math.exp(-part * 14) + 0.42 * (1 - part);
  // the lowest ring must lie level: the game sets a model's lowest point on the ground
  const foot: Vec3 = [at(levels[1] as number)[0], -0.05, at(levels[1] as number)[2]];
  const spine = levels.map((part) => ({ at: part === 0 ? foot : at(part), girth: girth(part) }));
  const stem = pole(spine, radius, sparse ? 5 : 8, BARK, null);
  if (sparse) return [stem];
  const limbs = clumps.map((clump, i) => {
    const start = at(0.62 + 0.3 * (i / clumps.length));
    const middle: Vec3 = add(
      add(start, [clump.at[0] - start[0], clump.at[1] - start[1], clump.at[2] - start[2]], 0.5),
      [0, -clump.radius * 0.25, 0],
    );
    return pole(
      [
        { at: start, girth: 1 },
        { at: middle, girth: 0.75 },
        { at: clump.at, girth: 0.35 },
      ],
      radius * 0.5,
      5,
      BARK,
      null,
    );
  });
  return [stem, ...limbs];
}

function crown(
  material: string,
  clumps: readonly Clump[],
  cards: number,
  cardSize: number,
  seed: number,
  sparse: boolean,
): Part {
  const part = emptyPart(material);
  growCrown(part, {
    clumps,
    cards: sparse ? cards * 0.3 : cards,
    cardSize: sparse ? cardSize * 1.55 : cardSize,
    ruffle: 0.42,
    core: sparse ? 5 : 8,
    seed,
  });
  return part;
}

interface LeafTree {
  trunk: { height: number; radius: number; lean: Vec3; limbs: boolean };
  clumps: readonly Clump[];
  cards: number;
  cardSize: number;
  leaf: Partial<LeafLook>;
  /** Summer, then autumn. */
  colours: readonly [Ramp, Ramp];
}

const TREES: Readonly<Record<"oak" | "wide" | "slim", LeafTree>> = {
  oak: {
    trunk: { height: 4.3, radius: 0.36, lean: [0.35, 0, 0.1], limbs: true },
    clumps: [
      { at: [0.3, 5.3, 0.1], radius: 1.75, squash: 0.82 },
      { at: [-1.7, 4.3, 0.5], radius: 1.35, squash: 0.8 },
      { at: [1.9, 4.1, -0.5], radius: 1.4, squash: 0.78 },
      { at: [0.4, 4.0, 1.7], radius: 1.25, squash: 0.8 },
      { at: [-0.4, 4.2, -1.6], radius: 1.3, squash: 0.8 },
      { at: [2.3, 3.1, 0.9], radius: 0.85, squash: 0.75 },
    ],
    cards: 230,
    cardSize: 1.3,
    leaf: { length: 0.12, width: 0.07, count: 280 },
    colours: [OAK, AUTUMN],
  },
  // the old plane tree of the village square: a roof that a whole market fits under
  wide: {
    trunk: { height: 3.6, radius: 0.42, lean: [-0.3, 0, 0.2], limbs: true },
    clumps: [
      { at: [-0.2, 5.1, 0.2], radius: 1.7, squash: 0.6 },
      { at: [-2.6, 4.5, 0.3], radius: 1.5, squash: 0.55 },
      { at: [2.3, 4.7, 0.6], radius: 1.55, squash: 0.55 },
      { at: [0.5, 4.4, 2.3], radius: 1.4, squash: 0.55 },
      { at: [0.2, 4.5, -2.3], radius: 1.45, squash: 0.55 },
      { at: [-3.4, 3.7, -0.7], radius: 0.8, squash: 0.6 },
    ],
    cards: 240,
    cardSize: 1.2,
    leaf: { length: 0.15, width: 0.11, count: 176 },
    colours: [PLANE, GOLD],
  },
  slim: {
    trunk: { height: 6.5, radius: 0.2, lean: [0.15, 0, 0], limbs: false },
    clumps: [
      { at: [0.05, 2.5, 0.05], radius: 0.72, squash: 1.5 },
      { at: [-0.12, 3.7, -0.05], radius: 1, squash: 1.5 },
      { at: [0.16, 4.9, 0.1], radius: 1.02, squash: 1.55 },
      { at: [-0.08, 6.2, 0], radius: 0.86, squash: 1.7 },
      { at: [0.06, 7.5, -0.04], radius: 0.6, squash: 2.1 },
    ],
    cards: 190,
    cardSize: 0.96,
    leaf: { length: 0.106, width: 0.075, count: 300 },
    colours: [POPLAR, GOLD],
  },
};

export const LEAF_TREES: readonly Model[] = Object.entries(TREES).flatMap(([name, tree], kind) =>
  tree.colours.map(
    (colours, season): Model => ({
      path: `polyhaven/tree_${name}${season ? "_autumn" : ""}`,
      texels: 256,
      material: `bark_${name}`,
      build: (sparse) => ({
        solids: trunk(
          tree.trunk.height,
          tree.trunk.radius,
          tree.trunk.lean,
          tree.trunk.limbs ? tree.clumps : [],
          sparse,
        ),
        leaves: {
          part: crown(`leafcards_${name}`, tree.clumps, tree.cards, tree.cardSize, 3 + kind, sparse),
          sheet: leaves(1024, 31 + kind * 10, {
            ...tree.leaf,
            leaves: colours,
          }),
        },
      }),
    }),
  ),
);

const bush =
  (
    clumps: readonly Clump[],
    material: string,
    seed: number,
    sheet: LeafLook,
    cards: number,
    cardSize: number,
  ): Model["build"] =>
  (sparse) => ({
    solids: sparse ? [] : clumps.map(({ at }) => rod([at[0] * 0.3, -0.05, at[2] * 0.3], at, 0.035, 4, BARK, null)),
    leaves: { part: crown(material, clumps, cards, cardSize, seed, sparse), sheet },
  });

export const BUSHES: readonly Model[] = [
  {
    path: "polyhaven/bush",
    texels: 64,
    material: "twigs",
    build: bush(
      [
        { at: [0, 0.62, 0], radius: 0.62, squash: 0.9 },
        { at: [0.6, 0.4, 0.15], radius: 0.45, squash: 0.85 },
        { at: [-0.5, 0.42, 0.25], radius: 0.46, squash: 0.85 },
        { at: [0, 0.38, -0.5], radius: 0.42 },
      ],
      "leafcards_bush",
      9,
      leaves(512, 61, {
        leaves: MYRTLE,
        length: 0.2,
        width: 0.115,
        count: 100,
        dots: { colours: POMEGRANATE, count: 5, size: 0.045 },
      }),
      70,
      0.55,
    ),
  },
  {
    path: "polyhaven/shrub_b",
    texels: 64,
    material: "twigs",
    build: bush(
      [
        { at: [0, 0.5, 0], radius: 0.5, squash: 1.05 },
        { at: [0.42, 0.36, -0.2], radius: 0.38, squash: 0.9 },
        { at: [-0.4, 0.3, -0.1], radius: 0.36, squash: 0.85 },
      ],
      "shrub_sage",
      10,
      leaves(512, 71, { leaves: SAGE, drawnWith: [1, 1, 1], length: 0.18, width: 0.07, count: 120 }),
      60,
      0.5,
    ),
  },
];
