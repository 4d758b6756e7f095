/**
 * The great rocks of the open lands. Each is built on the circles that block the way there, so that what is seen is
 * what stops a traveller; between them only air, low pebbles, or stone above the head.
 */

import { envModelColliders } from "#shared/collision/model-shapes";
import { mulberry32 } from "#shared/random/rng";
import { type CrustLook, crust } from "../../kit/joinery/crust";
import { type Profile, pole, profile, rod } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { settled, stone } from "../../kit/joinery/stone";
import { bark, type Substance } from "../../kit/joinery/substances";
import { tower } from "../../kit/joinery/tower";
import { between } from "../../kit/random";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { CREAM, charred, desertBeds, FIELDSTONE, GRAVE, LICHEN, MADDER, OCHRE, SAND, snowy, WEATHERED } from "./lands";

/** Metres tall, and the circles on the ground as x, z, radius for each metre of height. */
export interface Site {
  height: number;
  feet: readonly (readonly [x: number, z: number, radius: number])[];
}

/** Takes the circles from the game's own colliders, so that a rock blocks the way exactly where it is seen. */
const site = (name: string, height: number): Site => ({
  height,
  feet: envModelColliders({ model: `env/${name}`, kind: "rock", height, x: 0, z: 0, yaw: 0 }).map(({ x, z, r }) => [
    -x / height,
    z / height,
    r / height,
  ]),
});

export const SITES = {
  arch: site("arch", 14),
  crag_a: site("crag_a", 16),
  crag_b: site("crag_b", 16),
  crag_c: site("crag_c", 14),
  spire_a: site("spire_a", 12),
  spire_b: site("spire_b", 9),
  pillar: site("pillar", 5),
  rock_tall: site("rock_tall", 4),
  layered_a: site("layered_a", 5),
  layered_b: site("layered_b", 7),
  layered_c: site("layered_c", 8),
  redrock_s: site("redrock_s", 2),
  redrock: site("redrock", 4),
  lichen: site("lichen", 3),
  carved_col: site("carved_col", 10),
  pillar_rock: site("pillar_rock", 8),
  helmet: site("helmet", 5),
};

const SPIRE = profile("1.08 0, 0.98 0.1, 0.8 0.35, 0.62 0.6, 0.5 0.8, 0.3 1");
const STUB = profile("1.1 0, 1 0.2, 0.92 0.6, 0.7 1");
/** Wind has eaten the foot; the table above hangs over. */
const TABLE = profile("1.02 0, 0.92 0.2, 0.9 0.42, 1.14 0.6, 1.24 0.82, 1.1 1");
/** A fairy chimney: a smooth cone of soft tuff under its hat. */
const CHIMNEY = profile("1.2 0, 1 0.12, 0.66 0.42, 0.36 0.78, 0.25 1");
/** Bent to a point, like the horn of a buried ox. */
const HORN = profile("1.14 0, 0.98 0.16, 0.74 0.42, 0.44 0.72, 0.06 1");
/** A boulder that balances on what is left of its column. */
const POISED = profile("1.15 0, 0.95 0.16, 0.86 0.42, 1.05 0.5, 2.1 0.6, 2.5 0.78, 1.9 0.93, 1.2 1");

interface Rise {
  /** Which circle, and the height as a share of the whole. */
  foot: number;
  height: number;
  outline?: Profile;
  beds?: number;
  corners?: number;
  ledge?: number;
  /** Slope of its top. */
  tilt?: number;
  /** Smaller towers at its side. */
  spurs?: number;
  /** Metres that the top leans. */
  lean?: readonly [number, number];
}

/** A tower on its circle, with a smaller one at its side: equals side by side look like teeth. */
function risen(site: Site, rises: readonly Rise[], substance: Substance, seed: number, sparse: boolean): Solid[] {
  return rises.flatMap(
    (
      { foot, height, outline = SPIRE, beds = 6, corners = 6, ledge = 0.1, tilt = 0.4, spurs = 1, lean = [0, 0] },
      i,
    ) => {
      const [x, z, r] = site.feet[foot] as Site["feet"][number];
      const [radius, tall] = [r * site.height, height * site.height];
      const turn = seed + i * 2.4;
      // the great one and two that lean on it: a single tower looks turned on a lathe
      const parts = [
        { out: 0.12, girth: 0.86, share: 1, beds },
        { out: -0.5, girth: 0.52, share: 0.58, beds: Math.ceil(beds / 2) },
        ...(spurs > 1 ? [{ out: 0.62, girth: 0.42, share: 0.36, beds: 2 }] : []),
      ].slice(0, spurs + 1);
      return parts.map((part, k) =>
        tower({
          at: [
            x * site.height + Math.cos(turn + k * 0.5) * radius * part.out,
            0,
            z * site.height + Math.sin(turn + k * 0.5) * radius * part.out,
          ],
          radius: radius * part.girth,
          height: tall * part.share,
          outline: k === 0 ? outline : STUB,
          beds: sparse ? Math.ceil(part.beds / 2) : part.beds,
          corners: k === 0 ? corners : 5,
          ledge,
          tilt: k === 0 ? tilt : 0.9,
          bow: (share) => [lean[0] * part.share * share ** 1.7, lean[1] * part.share * share ** 1.7],
          seed: seed + i * 7 + k * 31,
          substance,
          sparse,
        }),
      );
    },
  );
}

const CRAGS: Readonly<Record<"crag_a" | "crag_b" | "crag_c", readonly Rise[]>> = {
  crag_a: [
    { foot: 0, height: 1, beds: 7, lean: [1.6, -0.8] },
    { foot: 3, height: 0.72, lean: [-1.8, -1] },
    { foot: 2, height: 0.55, lean: [-0.8, 0.8] },
    { foot: 1, height: 0.4, outline: STUB, beds: 4 },
  ],
  crag_b: [
    { foot: 2, height: 1, beds: 7, lean: [-2, -1.2] },
    { foot: 3, height: 0.66, lean: [-1, 1.4] },
    { foot: 0, height: 0.78, lean: [1.2, 0.6] },
    { foot: 1, height: 0.36, outline: STUB, beds: 4 },
  ],
  crag_c: [
    { foot: 3, height: 1, beds: 7, lean: [1.6, -1.4] },
    { foot: 1, height: 0.6, lean: [0.8, 0.4] },
    { foot: 0, height: 0.74, lean: [-1, -0.6] },
    { foot: 2, height: 0.32, outline: STUB, beds: 4 },
  ],
};

type Build = (substance: Substance, sparse: boolean, look: CrustLook) => Solid[];

const crag =
  (name: keyof typeof CRAGS): Build =>
  (substance, sparse) =>
    risen(SITES[name], CRAGS[name], substance, 40 + name.charCodeAt(5) * 3, sparse);

/** Metres of a circle: where its middle stands, and how far it reaches. */
export function footOf(name: keyof typeof SITES, index = 0): { at: Vec3; radius: number } {
  const site: Site = SITES[name];
  const [x, z, r] = site.feet[index] as Site["feet"][number];
  return { at: [x * site.height, 0, z * site.height], radius: r * site.height };
}

/** Two masses that lean together over a low wall: a window in the land, not a gate. */
const arch: Build = (substance, sparse) => [
  ...risen(
    SITES.arch,
    [
      { foot: 2, height: 0.78, outline: STUB, beds: 5, spurs: 2, lean: [2.2, 0] },
      { foot: 0, height: 0.7, outline: STUB, beds: 5, lean: [-1.6, 0.8] },
      { foot: 1, height: 0.26, outline: STUB, beds: 2, spurs: 2 },
    ],
    substance,
    71,
    sparse,
  ),
  place(
    tower({
      radius: 2.7,
      height: 15.5,
      outline: profile("0.9 0, 1.05 0.15, 0.72 0.5, 0.78 0.75, 1.05 0.9, 0.8 1"),
      beds: sparse ? 3 : 6,
      ledge: 0.08,
      bow: (share) => [Math.sin(share * Math.PI) * 2.1, Math.sin(share * 5) * 0.4],
      seed: 5,
      substance,
      sparse,
    }),
    { at: [9.6, 9.4, -1.2], roll: Math.PI / 2, turn: 0.12 },
  ),
];

/** Fairy chimneys: cones of soft tuff, each under the pointed hat of harder stone that has kept the rain off. */
const chimneys: Build = (substance, sparse, { cover }) => {
  const { at, radius } = footOf("spire_a");
  // snow and sand lie longer on the rough hat than on the smooth cone
  const hat = crust({ beds: [WEATHERED], grain: 1.2, cover: cover && { ...cover, amount: cover.amount + 0.2 } });
  return [
    { x: 0.1, z: -0.3, girth: 0.68, height: 12, seed: 3 },
    { x: -0.42, z: 0.3, girth: 0.54, height: 9.2, seed: 9 },
    { x: 0.5, z: 0.36, girth: 0.46, height: 6.4, seed: 14 },
  ].flatMap(({ x, z, girth, height, seed }): Solid[] => {
    const own = radius * girth;
    const foot: Vec3 = [at[0] + radius * x, 0, at[2] + radius * z];
    const bend = (share: number): readonly [number, number] => [x * share * share * 1.4, z * share * share * 0.8];
    const [bx, bz] = bend(1);
    return [
      tower({
        at: foot,
        radius: own,
        height: height * 0.84,
        outline: CHIMNEY,
        beds: sparse ? 2 : 3,
        corners: 8,
        ledge: 0,
        bow: bend,
        seed,
        substance,
        sparse,
      }),
      tower({
        at: [foot[0] + bx, height * 0.78, foot[2] + bz],
        radius: own * 0.78,
        height: height * 0.22,
        outline: profile("0.5 0, 1 0.14, 0.78 0.4, 0.34 0.8, 0.08 1"),
        beds: sparse ? 2 : 3,
        corners: 6,
        ledge: 0.07,
        bow: (share) => [-x * share * 0.7, 0],
        seed: seed + 1,
        substance: hat,
        sparse,
      }),
    ];
  });
};

/** Stones that lie about a rock's foot, low enough to step over. */
function pebbles(
  count: number,
  reach: number,
  size: number,
  substance: Substance,
  seed: number,
  sparse: boolean,
): Solid[] {
  const random = mulberry32(seed);
  return Array.from({ length: sparse ? Math.ceil(count / 2) : count }, (_, i) => {
    const turn = i * 2.4 + random();
    const out = reach * Math.sqrt((i + 0.6) / count);
    const own = size * (0.5 + 1.1 * random() ** 2.2);
    return place(
      stone({ size: [own, own * 0.42, own * between(random, 0.6, 1)], seed: seed + i, sides: 8, detail: 3, substance }),
      { at: [Math.cos(turn) * out, -own * 0.12, Math.sin(turn) * out], turn: random() * 6 },
    );
  });
}

const single =
  (name: keyof typeof SITES, rise: Omit<Rise, "foot" | "height">, seed: number, litter = 0): Build =>
  (substance, sparse) => [
    ...risen(SITES[name], [{ foot: 0, height: 1, ...rise }], substance, seed, sparse),
    ...pebbles(litter, SITES[name].height * 0.42, 0.3, substance, seed, sparse),
  ];

/** Tables of stone in a row; the middle one is the tallest. */
const tables =
  (name: "layered_a" | "layered_b" | "layered_c", heights: readonly number[], seed: number): Build =>
  (substance, sparse) =>
    risen(
      SITES[name],
      heights.map((height, foot) => ({
        foot,
        height,
        outline: TABLE,
        beds: 7,
        corners: 7,
        ledge: 0.09,
        tilt: 0.08,
        spurs: 0,
      })),
      substance,
      seed,
      sparse,
    );

const fieldStone: Build = (substance, sparse) => {
  const { at, radius } = footOf("lichen");
  const detail = sparse ? 4 : 7;
  return [
    // sunk to its widest girth: a boulder on its tip looks as if it would fall
    place(stone({ size: [radius * 1.04, 1.95, radius * 0.96], seed: 8, sides: 11, detail, substance }), {
      at: [at[0], -0.75, at[2]],
      roll: -0.1,
    }),
    place(stone({ size: [0.5, 0.27, 0.4], seed: 42, detail: 4, substance }), { at: [0.78, -0.05, -0.35], turn: 0.6 }),
    place(stone({ size: [0.62, 0.22, 0.46], seed: 43, detail: 4, substance }), { at: [0.3, -0.05, 0.75], turn: 2 }),
    place(stone({ size: [0.28, 0.2, 0.3], seed: 44, detail: 3, substance }), { at: [-0.95, -0.04, 0.6] }),
  ];
};

/** What is left of a hillside. A traveller walks over it, so only a dry sapling is higher than his knee. */
const rubble: Build = (substance, sparse) => [
  ...pebbles(26, 6.2, 0.78, substance, 17, sparse),
  pole(
    [
      { at: [0.4, -0.05, 0.3], girth: 1 },
      { at: [0.5, 0.6, 0.28], girth: 0.7 },
      { at: [0.42, 1.2, 0.36], girth: 0.2 },
    ],
    0.035,
    4,
    bark("4a3a3a 77655c a8957f d0c0a0"),
    null,
  ),
  rod([0.49, 0.55, 0.28], [0.78, 0.95, 0.2], 0.014, 3, bark("4a3a3a 77655c a8957f d0c0a0"), null),
];

interface Landmark {
  name: keyof typeof SITES | "rubble";
  texels: number;
  look: CrustLook;
  /** The same rock under snow or after fire. */
  changed?: { name: "snow" | "charred"; look: CrustLook };
  build: Build;
}

const mossy = (grain: number): CrustLook => ({
  beds: [FIELDSTONE],
  grain,
  broken: 0.25,
  cover: { colours: LICHEN, amount: 0.46 },
});
const red = (grain: number): CrustLook => ({
  beds: [MADDER, OCHRE, MADDER, MADDER, MADDER],
  grain,
  cover: { colours: SAND, amount: 0 },
});
const weathered = (grain: number): CrustLook => ({ beds: [WEATHERED, GRAVE, WEATHERED], grain, broken: 0.8 });
const snow = (grain: number) => ({ name: "snow", look: snowy(grain) }) as const;
const burnt = (grain: number) => ({ name: "charred", look: charred(grain) }) as const;

const LANDMARKS: readonly Landmark[] = [
  { name: "arch", texels: 1024, look: desertBeds(1.9), build: arch },
  { name: "crag_a", texels: 1024, look: desertBeds(1.9), changed: snow(2.4), build: crag("crag_a") },
  { name: "crag_b", texels: 1024, look: desertBeds(1.9), changed: burnt(2.4), build: crag("crag_b") },
  { name: "crag_c", texels: 1024, look: weathered(2.2), build: crag("crag_c") },
  {
    name: "spire_a",
    texels: 512,
    look: { beds: [CREAM], grain: 2.4, broken: 0.2 },
    changed: snow(2),
    build: chimneys,
  },
  {
    name: "spire_b",
    texels: 512,
    look: { beds: [CREAM, OCHRE], grain: 1.8, broken: 0.7 },
    changed: burnt(1.8),
    build: single("spire_b", { outline: HORN, beds: 7, corners: 5, ledge: 0.13, spurs: 2, lean: [1.5, -0.5] }, 36),
  },
  {
    name: "pillar",
    texels: 512,
    look: weathered(1.1),
    build: single("pillar", { outline: TABLE, beds: 5, ledge: 0.12, tilt: 0.1 }, 21, 5),
  },
  {
    name: "rock_tall",
    texels: 512,
    look: weathered(1.3),
    build: single("rock_tall", { outline: STUB, beds: 3, corners: 5, tilt: 1.1, lean: [0.6, -0.3], spurs: 2 }, 24, 4),
  },
  {
    name: "layered_a",
    texels: 512,
    look: desertBeds(0.7),
    changed: snow(1),
    build: tables("layered_a", [1, 0.74], 26),
  },
  { name: "layered_b", texels: 512, look: weathered(0.9), build: tables("layered_b", [0.72, 1, 0.58], 27) },
  { name: "layered_c", texels: 512, look: weathered(1), build: tables("layered_c", [0.6, 1, 0.8], 28) },
  {
    name: "redrock",
    texels: 512,
    look: red(0.9),
    changed: burnt(0.9),
    build: single("redrock", { outline: POISED, beds: 7, ledge: 0.06, tilt: 0.1, lean: [-0.9, 0], spurs: 0 }, 31, 9),
  },
  {
    name: "redrock_s",
    texels: 256,
    look: red(0.6),
    build: single("redrock_s", { outline: STUB, beds: 3, spurs: 2 }, 32, 3),
  },
  { name: "lichen", texels: 512, look: mossy(0.9), changed: snow(0.9), build: fieldStone },
  { name: "rubble", texels: 512, look: weathered(0.7), build: rubble },
];

export const LANDMARK_MODELS: readonly Model[] = LANDMARKS.flatMap(({ name, texels, look, changed, build }) =>
  [{ name: "", look }, ...(changed ? [{ ...changed, name: `_${changed.name}` }] : [])].map(
    (variant): Model => ({
      path: `envpack/env_${name}${variant.name}`,
      texels,
      material: "rock",
      build: (sparse) => ({ solids: settled(build(crust(variant.look), sparse, variant.look)) }),
    }),
  ),
);
