/** Firs: skirts of drooping branches round a spire. */

import { mulberry32 } from "#shared/random/rng";
import type { Part } from "../../kit/joinery/bake";
import { addCardStrip, emptyPart } from "../../kit/joinery/crown";
import { SHEET_ROWS, SHEET_SHAPES } from "../../kit/joinery/leaf-sheet";
import { pole } from "../../kit/joinery/pieces";
import { unit } from "../../kit/joinery/solid";
import { bark } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { CARDS_DRAWN_WITH } from "./leaf-cards";

/** Even the darkest colour is rather light: low quality shows dark colours far darker, almost black. */
const GREEN = ramp("3c5c40 466843 547444 6f8646 a5a658 d6c978");
const RUSTY = ramp("5c3420 7c4624 9c5e2c c08438 dcae54 f0d688");

interface Fir {
  seed: number;
  height: number;
  width: number;
  tiers: number;
}

const FIRS: Readonly<Record<"a" | "b" | "c", Fir>> = {
  a: { seed: 7, height: 8.6, width: 2.05, tiers: 9 },
  b: { seed: 8, height: 7.2, width: 2.3, tiers: 7 },
  c: { seed: 9, height: 9.4, width: 1.6, tiers: 10 },
};

const model = (name: string, fir: Fir, colours: Ramp): Model => ({
  path: `polyhaven/tree_fir_${name}`,
  texels: 128,
  material: "bark_fir",
  build: (sparse) => ({
    solids: [
      pole(
        [
          { at: [0, -0.1, 0], girth: 1.5 },
          { at: [0, 0.5, 0], girth: 1 },
          { at: [0, fir.height * 0.7, 0], girth: 0.4 },
        ],
        0.26,
        sparse ? 5 : 8,
        bark("2e1d18 553526 83583a b08556"),
        null,
      ),
    ],
    leaves: {
      part: branches(fir, sparse),
      sheet: {
        leaves: colours,
        size: 1024,
        count: 90,
        length: 0.34,
        width: 0.085,
        form: "frond",
        drawnWith: CARDS_DRAWN_WITH,
        seed: 51,
      },
    },
  }),
});

export const FIR_MODELS: readonly Model[] = [
  ...Object.entries(FIRS).map(([name, fir]) => model(name, fir, GREEN)),
  ...(["a", "b"] as const).map((name) => model(`${name}_autumn`, FIRS[name], RUSTY)),
];

/** Each skirt is wider and darker than the one above. */
function branches({ seed, height, width, tiers }: Fir, sparse: boolean): Part {
  const random = mulberry32(seed);
  const part = emptyPart("leafcards_fir");
  for (let tier = 0; tier < tiers; tier++) {
    const share = tier / (tiers - 1);
    const reach = width * (1 - share) ** 0.85 + 0.32;
    const top = height * (0.2 + 0.76 * share ** 0.9) + reach * 0.4;
    const count = Math.max(5, Math.round((sparse ? 5 : 10) * (1 - share * 0.45)));
    const drop = reach * between(random, 0.56, 0.72) + 0.12;
    skirt(part, top, reach * 0.74, drop * 0.9, share, sparse ? 5 : 8);
    for (let k = 0; k < count; k++) {
      const angle = ((k + random() * 0.5 + tier * 0.5) / count) * Math.PI * 2;
      const out: Vec3 = [Math.cos(angle), 0, Math.sin(angle)];
      const side: Vec3 = [-out[2], 0, out[0]];
      const length = reach * between(random, 0.88, 1.18);
      const half = (length * (sparse ? 1.1 : 0.78)) / 2;
      const level = (along: number, fall: number) => {
        const middle = add([0, top - fall * drop, 0], out, length * along);
        return {
          left: add(middle, side, half),
          right: add(middle, side, -half),
          normal: unit([out[0], along * 0.5 - 0.25, out[2]]),
        };
      };
      const levels = sparse
        ? [level(0.05, 0), level(1, 1)]
        : [level(0.05, 0), level(0.55, 0.42), level(1, 1.05 + random() * 0.15)];
      const row = Math.min(SHEET_ROWS - 1, Math.max(0, Math.round((1 - share) * 2.2 + (random() - 0.5) * 1.4)));
      addCardStrip(part, levels, Math.floor(random() * SHEET_SHAPES), row);
    }
  }
  const tip: Vec3 = [0, height + 0.25, 0];
  for (const turn of [0, Math.PI / 2]) {
    const side: Vec3 = [Math.cos(turn) * 0.24, 0, Math.sin(turn) * 0.24];
    const foot: Vec3 = [0, height * 0.88, 0];
    addCardStrip(
      part,
      [
        { left: add(foot, side), right: add(foot, side, -1), normal: [0, 1, 0] },
        { left: add(tip, side), right: add(tip, side, -1), normal: [0, 1, 0] },
      ],
      0,
      1,
    );
  }
  return part;
}

/** The dark cone under a skirt of branches, so that no sky shows through. */
function skirt(part: Part, top: number, reach: number, drop: number, share: number, sides: number): void {
  const first = part.positions.length / 3;
  const cell = 1 / SHEET_ROWS;
  for (const [ring, fall] of [
    [0.05, -0.25],
    [1, 1],
  ] as const) {
    for (let s = 0; s <= sides; s++) {
      const angle = (s / sides) * Math.PI * 2;
      part.positions.push(Math.cos(angle) * reach * ring, top - drop * fall, Math.sin(angle) * reach * ring);
      part.normals.push(...unit([Math.cos(angle), -0.1, Math.sin(angle)]));
      part.uvs.push((SHEET_SHAPES + 0.1 + 0.8 * (s / sides)) * cell, 0.42 - share * 0.2 + ring * 0.3);
    }
  }
  for (let s = 0; s < sides; s++) {
    const [a, b] = [first + s, first + s + sides + 1];
    part.indices.push(a, a + 1, b, a + 1, b + 1, b);
  }
}
