/** Walls and blocks of the first towns. */

import { board } from "../../kit/joinery/pieces";
import type { Solid } from "../../kit/joinery/solid";
import { dyed, masonry, rock } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Model } from "../model";

const LIMESTONE = ramp("473d38 7d6d5c ad9b7e d4c29d efe0bd");
const pale = rock(-0.15, LIMESTONE);

/** Only measured, never seen: each is as wide and deep as the house that is built in its place, for a height of 1. */
const BOXES: Readonly<Record<string, readonly [width: number, depth: number]>> = {
  Hut: [1.82, 0.9],
  TownCenter: [1.22, 0.92],
  Barracks: [1.6, 1.56],
  Tower: [0.4, 0.4],
  WatchTower: [0.48, 0.48],
};

const wallModule = (): Solid[] => [
  board([0, 0, 0], [0, 2.4, 0], 4, 0.72, masonry(0.4, 0.7, LIMESTONE), { up: [0, 0, 1], bevel: 0.04 }),
  board([-2, 2.46, 0], [2, 2.46, 0], 0.9, 0.16, pale, { up: [0, 1, 0], bevel: 0.03 }),
  ...[-1.5, -0.5, 0.5, 1.5].map((x) =>
    board([x, 2.5, 0], [x, 3, 0], 0.56, 0.7, pale, { up: [0, 0, 1], bevel: 0.05, taper: 0.9 }),
  ),
];

const model = (name: string, texels: number, make: () => readonly Solid[]): Model => ({
  path: `highlands/${name}`,
  texels,
  single: true,
  build: () => ({ solids: make() }),
});

export const FIRST_TOWNS: readonly Model[] = [
  model("WallMid", 512, wallModule),
  ...Object.entries(BOXES).map(([name, [width, depth]]) =>
    model(name, 64, () => [
      board([0, 0, 0], [0, 1, 0], width, depth, dyed(LIMESTONE), { up: [0, 0, 1], bevel: 0.001 }),
    ]),
  ),
];
