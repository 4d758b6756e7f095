/** Mountains for the horizon of most lands. The game also stands some of them among the trees, a tenth as large. */

import { crust } from "../../kit/joinery/crust";
import { massif, type Summit } from "../../kit/joinery/massif";
import { rock, type Substance } from "../../kit/joinery/substances";
import type { Model } from "../model";
import { FIELDSTONE, GRAVE, LICHEN } from "./lands";
import { BOULDER } from "./rocks";

/** One clear peak, a shoulder and a wide foot. */
interface Mountain {
  name: string;
  substance: Substance;
  texels: 512 | 1024;
  /** Metres, the peak first. */
  summits: readonly Summit[];
  seed: number;
}

const MOUNTAINS: readonly Mountain[] = [
  {
    name: "cliff_a",
    substance: crust({ beds: [FIELDSTONE, GRAVE, FIELDSTONE], grain: 2.2, cover: { colours: LICHEN, amount: 0.16 } }),
    texels: 1024,
    summits: [
      { at: [0.5, 0], reach: 8.5, height: 10 },
      { at: [-5, 1], reach: 7, height: 6.4 },
      { at: [6.5, 1.2], reach: 5.5, height: 3.8 },
    ],
    seed: 3,
  },
  {
    name: "cliff_b",
    substance: crust({ beds: [GRAVE, FIELDSTONE, GRAVE], grain: 2, cover: { colours: LICHEN, amount: 0.12 } }),
    texels: 1024,
    summits: [
      { at: [-2.5, 0], reach: 8, height: 10 },
      { at: [3.4, -0.6], reach: 7.4, height: 7.6 },
      { at: [8.5, 1], reach: 5, height: 3.4 },
    ],
    seed: 9,
  },
  {
    name: "rock_tall",
    substance: rock(0.15, BOULDER),
    texels: 512,
    summits: [
      { at: [0, 0], reach: 1.3, height: 1.7 },
      { at: [0.75, 0.2], reach: 0.9, height: 0.8 },
      { at: [-0.6, 0.4], reach: 0.7, height: 0.5 },
    ],
    seed: 5,
  },
  {
    name: "mossrock_2",
    substance: rock(0.5, BOULDER),
    texels: 512,
    summits: [
      { at: [0.2, 0], reach: 1.15, height: 1.2 },
      { at: [-0.65, 0.1], reach: 0.95, height: 0.82 },
      { at: [0.95, 0.3], reach: 0.65, height: 0.4 },
    ],
    seed: 12,
  },
];

export const MOUNTAIN_MODELS: readonly Model[] = MOUNTAINS.map(({ name, substance, texels, summits, seed }) => ({
  path: `polyhaven/${name}`,
  texels,
  material: "rock",
  build: (sparse) => ({
    solids: [massif({ summits, detail: sparse ? 14 : 30, seed, substance })],
  }),
}));
