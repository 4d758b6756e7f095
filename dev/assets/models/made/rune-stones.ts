/**
 * Standing stones that fight back. Which power sleeps in one shows from afar by what grows out of it: a ring for wisdom,
 * flames of glass for fire, horns for strength, roots for nature. The letters are those of the oldest Turkish stones.
 */

import { mulberry32 } from "#shared/random/rng";
import { blade, cuts } from "../../kit/joinery/blade";
import { crystal, type Figure, metal } from "../../kit/joinery/metals";
import { plate, pole, starOutline } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { stone } from "../../kit/joinery/stone";
import { bark, dyed, patches, rock, type Substance } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { line } from "../held/held";
import type { Model } from "../model";

/** Strokes of a letter on a square from -1 to 1: "x y x y" each. */
const letter = (text: string): readonly (readonly number[])[] =>
  text.split(", ").map((stroke) => stroke.split(" ").map(Number));

/**
 * The first pair of a stroke is its start, the second its end, with y pointing up. A stroke must
 * have some length, because `written` divides by its squared length and a mere dot would give NaN.
 */
export const LETTERS = {
  tengri: letter("-0.5 -0.8 -0.5 0.8, -0.5 0.8 0.5 0.3, 0.5 -0.8 0.5 0.8, -0.5 -0.1 0.5 -0.5"),
  er: letter("0 -0.8 0 0.8, 0 0.8 -0.5 0.3, 0 0.8 0.5 0.3, -0.5 -0.8 0 -0.3, 0.5 -0.8 0 -0.3"),
  ok: letter("0 -0.8 0 0.8, 0 0.8 -0.5 0.25, 0 0.8 0.5 0.25"),
  yurt: letter("-0.55 -0.8 0 0.8, 0.55 -0.8 0 0.8, -0.3 -0.15 0.3 -0.15"),
  ay: letter("0.45 0.8 -0.45 0.4, -0.45 0.4 -0.45 -0.4, -0.45 -0.4 0.45 -0.8"),
  su: letter("-0.5 0.8 0.4 0.3, 0.4 0.3 -0.4 -0.2, -0.4 -0.2 0.5 -0.8"),
  it: letter("-0.5 0.8 -0.5 -0.1, -0.5 -0.1 0.5 -0.1, 0.5 0.8 0.5 -0.8"),
  kut: letter("0 0.85 0.6 0, 0.6 0 0 -0.85, 0 -0.85 -0.6 0, -0.6 0 0 0.85, 0 -0.3 0 0.3"),
  demir: letter("-0.55 0.8 0.55 -0.8, 0.55 0.8 -0.55 -0.8, -0.55 0 0.55 0"),
  ben: letter("-0.5 -0.8 -0.5 0.8, 0.5 -0.8 0.5 0.8, -0.5 0.8 0.5 -0.8"),
  dag: letter("-0.7 -0.7 -0.2 0.5, -0.2 0.5 0.1 -0.1, 0.1 -0.1 0.4 0.7, 0.4 0.7 0.75 -0.7"),
} as const;
/**
 * Taken from the keys, so a new entry in LETTERS can be used at once and a misspelt name in POWERS
 * fails the type check.
 */
export type Letter = keyof typeof LETTERS;

/** The letter, `size` high and wide, cut `wide` metres broad. */
export const written =
  (name: Letter, size: number, wide: number, x0 = 0, y0 = 0): Figure =>
  (px, py) => {
    // From metres to the letter's own square: with a size of 0.46, a point 0.23 to the right of x0
    // lands on x = 1.
    const [x, y] = [((px - x0) / size) * 2, ((py - y0) / size) * 2];
    // Larger than any distance that matters. Points farther off than this still come out far
    // outside the letter.
    let near = 9;
    for (const [ax = 0, ay = 0, bx = 0, by = 0] of LETTERS[name]) {
      const [dx, dy] = [bx - ax, by - ay];
      // How far along the stroke its nearest point lies, held between 0 and 1 so that the stroke
      // ends where it should and does not run on as an endless line. For the stroke from 0 -0.8 to
      // 0 0.8 and the point 0.3 1.2 this is 3.2 / 2.56 = 1.25, held to 1, and the distance is 0.5.
      const part = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy)));
      near = Math.min(near, Math.hypot(x - ax - dx * part, y - ay - dy * part));
    }
    // Back to metres, less half the breadth: negative inside the cut, 0 on its edge, positive
    // outside. With size 0.46 and breadth 0.062, a distance of 0.1 gives 0.023 - 0.031 = -0.008,
    // just inside.
    return (near * size) / 2 - wide / 2;
  };

/** Stone with burning letters on its front. Their light spills on the rim of the cut, not on the rest of the stone. */
const carvedWith =
  (ground: Substance, figure: Figure, light: Ramp, front: number): Substance =>
  (spot, coat) => {
    // Must run first: the rim below adds to the light that the ground has set, and the cut
    // overwrites its ramp and light.
    ground(spot, coat);
    if (spot.z < front) return;
    // The noise moves the edge a little to and fro, so the cut looks hewn and not ruled.
    const outside = figure(spot.x, spot.y) + patches(spot.x * 19, spot.y * 19, 5) * 0.006;
    if (outside > 0.07) return;
    if (outside > 0) {
      // Two bands in one sum. Right at the edge it comes to 0.16 - 0.4 = -0.24, a dark line; from
      // 0.016 outward the dark part is gone and a shine of nearly 0.16 fades to nothing at 0.07.
      coat.light += smoothstep(0.07, 0.012, outside) * 0.16 - smoothstep(0.016, 0, outside) * 0.4;
      return;
    }
    coat.ramp = light;
    // `outside` is 0 or less here, so the light rises towards the middle of the stroke: from 0.45
    // at the edge to about 0.88 at -0.031.
    coat.light = 0.45 - outside * 14;
    coat.glow = 1;
  };

interface Power {
  rock: Substance;
  light: Ramp;
  /**
   * From top to bottom as they stand on the stone.
   */
  letters: readonly Letter[];
  /** What grows from a stone of this height and half width. */
  growth: (height: number, half: number, random: () => number) => Solid[];
}

/**
 * The blade begins a fifth of its length behind `at`, which sinks its root into the stone. It is
 * widest at a quarter of its length and ends in a point.
 */
const shard = (at: Vec3, turn: number, pitch: number, length: number, substance: Substance): Solid =>
  place(
    blade(cuts(`${-length * 0.2} 0 ${length * 0.12}, ${length * 0.25} 0 ${length * 0.17}, ${length} 0 0`), {
      thick: length * 0.13,
      flat: substance,
      edge: substance,
    }),
    { at, turn, pitch },
  );

const EMBER = ramp("7a1406 d44a10 ffa834 fff2b0");
const POWER = ramp("3a0a34 8a1a50 e0485a ffc0a0");

const POWERS: Readonly<Record<"wisdom" | "fire" | "power" | "nature", Power>> = {
  wisdom: {
    rock: rock(-0.35, ramp("2c3044 4c5670 7f8da0 b3bfc4 e2e8e0")),
    light: ramp("0c4a6a 1c94b0 6ee4e0 f0fff0"),
    letters: ["tengri", "ay", "kut", "ben"],
    // Both stars share one middle. The crystal is smaller but thicker, 0.24 against 0.13, so it
    // stands out of the silver in front and behind.
    growth: (height) => [
      place(plate(starOutline(0.62), 0.13, 0.05, metal("silver")), { at: [0, height * 0.98, -0.12], pitch: -0.08 }),
      place(plate(starOutline(0.4), 0.24, 0.06, crystal(ramp("0c4a6a 1c94b0 6ee4e0 f0fff0"), 0.7)), {
        at: [0, height * 0.98, -0.12],
        pitch: -0.08,
      }),
    ],
  },
  fire: {
    rock: rock(-0.6, ramp("1c1418 382a2a 5e4840 8c7058 c0a078")),
    light: EMBER,
    letters: ["er", "dag", "su", "demir"],
    growth: (height, half, random) =>
      Array.from({ length: 7 }, (_, i) => {
        // Steps of 2.4 radians, close to the golden angle, keep the shards from lining up. The
        // first four grow near the top, the last three lean outward around the foot.
        const turn = i * 2.4;
        const low = i > 3;
        return shard(
          [
            Math.sin(turn) * half * (low ? 0.8 : 0.3),
            low ? 0.15 : height * 0.88,
            Math.cos(turn) * half * (low ? 0.8 : 0.3),
          ],
          turn,
          low ? 0.7 : 0.32,
          between(random, 0.5, 0.85),
          crystal(EMBER, 0.8),
        );
      }),
  },
  power: {
    rock: rock(-0.4, ramp("2a2028 50404a 80686a b49a8c e0cbb0")),
    light: POWER,
    letters: ["demir", "it", "er", "ok"],
    // The horns leave the stone inside its edge, swing wide and turn back in at the tip. For a
    // half width of 0.6, x runs 0.33, 0.81, 1.05, 0.9.
    growth: (height, half) =>
      [1, -1].map((side) =>
        pole(
          line(
            `${side * half * 0.55} ${height * 0.78} 0 1.1, ${side * half * 1.35} ${height * 0.86} 0.05 1, ${side * half * 1.75} ${height * 1.02} 0.1 0.7, ${side * half * 1.5} ${height * 1.2} 0.14 0.12`,
          ),
          0.17,
          7,
          dyed(ramp("3a2a24 7a5c44 bc9a6c ecd8a8"), 0),
          null,
        ),
      ),
  },
  nature: {
    rock: rock(0.42, ramp("2e3230 525a4c 848870 b4b494 dedcba")),
    light: ramp("1c5a1c 4cae34 b4ee5c fbffd0"),
    letters: ["yurt", "ok", "su", "tengri"],
    growth: (height, half, random) =>
      Array.from({ length: 5 }, (_, i) => {
        // The five roots stand between 0.9 and 5.5 radians, where 0 faces the front. The widest
        // gap therefore lies in front and leaves room for the letters.
        const turn = 0.9 + i * 1.15;
        const [x, z] = [Math.sin(turn) * half * 1.32, Math.cos(turn) * half * 0.95];
        const rise = height * between(random, 0.55, 1);
        return pole(
          line(
            `${x * 2} 0.02 ${z * 2} 1.1, ${x * 1.35} 0.16 ${z * 1.35} 1.1, ${x * 1.12} ${rise * 0.4} ${z * 1.12} 0.85, ${x * 0.7 + z * 0.5} ${rise * 0.8} ${z * 0.85} 0.6, ${x * 0.3} ${rise * 1.06} ${z * 0.3} 0.2`,
          ),
          0.1,
          6,
          bark("2e2418 54422a 856c42 b79c68"),
          null,
        );
      }),
  },
};

/** Slab, needle, and a stone with its fallen brother. */
const SHAPES = [
  { size: [0.78, 1.5, 0.5], seed: 31, half: 0.6 },
  { size: [0.58, 1.62, 0.52], seed: 44, half: 0.48 },
  { size: [0.72, 1.4, 0.56], seed: 52, half: 0.58 },
] as const;

/**
 * Builds one stone at one level of detail. `variant` counts from 1 to 3; another number finds no
 * shape and fails when it is unpacked.
 */
function runeStone({ rock: ground, light, letters, growth }: Power, variant: number, detail: number): Solid[] {
  const { size, seed, half } = SHAPES[variant - 1] as (typeof SHAPES)[number];
  // Seeded anew in each call, so all levels of detail of a stone draw the same lengths and
  // heights, and its growth does not jump when the level changes.
  const random = mulberry32(seed);
  const height = size[1] * 1.72;
  // For the first shape the height is 2.58, so the letters sit at about 1.86, 1.38, 0.9 and 0.42.
  // The step of 0.48 is a little more than their size of 0.46, which keeps them apart. They sway
  // left and right by turns, more with each variant.
  const rows = letters.map((name, i) =>
    written(name, 0.46, 0.062, (i % 2 ? 0.03 : -0.02) * variant, height * 0.72 - i * 0.48),
  );
  // The smallest distance wins, which joins the letters into one figure.
  const figure: Figure = (x, y) => Math.min(...rows.map((row) => row(x, y)));
  const main = stone({
    size,
    seed,
    sides: 8,
    crisp: 16,
    detail,
    substance: carvedWith(ground, figure, light, size[2] * 0.3),
  });
  // Three stones at the foot, but a single one at the coarsest level. Their detail never falls
  // below 3.
  const foot = [1.9, 3.4, 5.2].slice(0, detail > 4 ? 3 : 1).map((turn, i) =>
    place(
      stone({
        size: [0.34 - i * 0.05, 0.26, 0.28],
        seed: seed + i,
        detail: Math.max(3, detail - 5),
        substance: ground,
      }),
      {
        at: [Math.sin(turn) * size[0] * 1.05, -0.05, Math.cos(turn) * size[2] * 1.2],
        turn,
      },
    ),
  );
  // Wears the bare ground, without letters.
  const brother =
    variant === 3
      ? [
          place(
            stone({ size: [0.36, 0.8, 0.32], seed: 77, detail: Math.max(3, detail - 2), crisp: 16, substance: ground }),
            {
              at: [0.86, 0.02, 0.1],
              roll: -0.42,
            },
          ),
        ]
      : [];
  // a little in the ground: its lower edge is ragged
  return [
    place(main, { at: [0, -0.2, 0], roll: variant === 2 ? 0.05 : -0.03 }),
    ...foot,
    ...brother,
    ...growth(height - 0.2, half, random),
  ];
}

export const RUNE_STONES: readonly Model[] = (["wisdom", "fire", "power", "nature"] as const).flatMap((power) =>
  [1, 2, 3].map(
    (variant): Model => ({
      path: `vip-runestones/${power}_${variant}`,
      texels: 0,
      // `sparse` lowers the detail of the finest level from 9 to 6; the other two stay as they
      // are.
      build: (sparse) => ({
        solids: [],
        apart: [
          { material: "a_lod0", texels: 512, solids: runeStone(POWERS[power], variant, sparse ? 6 : 9) },
          { material: "b_lod1", texels: 256, solids: runeStone(POWERS[power], variant, 5) },
          { material: "c_lod2", texels: 128, solids: runeStone(POWERS[power], variant, 3) },
        ],
      }),
    }),
  ),
);
