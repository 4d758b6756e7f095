/** What stands about in a village. Everything leans, sags or has been mended once. */

import { mulberry32 } from "#shared/random/rng";
import { board, pole, profile, rod, sheet, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { stone } from "../../kit/joinery/stone";
import {
  coal,
  cutWood,
  dyed,
  ember,
  iron,
  kilimCloth,
  paleWood,
  planking,
  rock,
  rope,
  walnut,
} from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";

const LIMESTONE = ramp("473d38 7d6d5c ad9b7e d4c29d efe0bd");
const FRUIT = ramp("4a1018 8f1f22 cf4330 f39a5c ffe0a8");
const SACK = ramp("5a4630 8d7350 bda277 e0cba2");

/** Goes round a circle: `count` pieces, each turned to face outwards. */
const round = (count: number, radius: number, make: (index: number) => Solid, start = 0): Solid[] =>
  Array.from({ length: count }, (_, i) => {
    const turn = start + (i / count) * Math.PI * 2;
    return place(make(i), { at: [Math.sin(turn) * radius, 0, Math.cos(turn) * radius], turn });
  });

function well(): Solid[] {
  const random = mulberry32(5);
  const blocks = (y: number, count: number, radius: number, height: number, depth: number, start: number): Solid[] =>
    round(
      count,
      radius,
      () => {
        const half = (Math.PI * radius * 1.06) / count;
        return board(
          [-half, y + height / 2, 0],
          [half, y + height / 2, 0],
          depth * between(random, 0.92, 1.1),
          height,
          rock(0.1, LIMESTONE),
          { up: [0, 1, 0], bevel: 0.045 },
        );
      },
      start,
    );
  return [
    ...blocks(-0.04, 9, 0.74, 0.42, 0.3, 0),
    ...blocks(0.38, 9, 0.72, 0.36, 0.28, 0.35),
    ...blocks(0.74, 8, 0.76, 0.15, 0.42, 0.1),
    turned(profile("0.6 0.3, 0.02 0.3"), 10, dyed(ramp("0e2230 1b3f4c 3a7078"))),
    board([-0.86, 0, 0], [-0.8, 2.15, 0.02], 0.17, 0.17, walnut, { taper: 0.85 }),
    board([0.86, 0, 0], [0.82, 2.2, -0.02], 0.17, 0.17, walnut, { taper: 0.85 }),
    rod([-1.02, 1.62, 0], [1.12, 1.64, 0], 0.075, 7, paleWood, cutWood),
    rod([-0.22, 1.62, 0], [0.2, 1.62, 0], 0.12, 8, rope),
    rod([0.02, 1.6, 0.1], [0.04, 1.12, 0.1], 0.018, 4, rope, null),
    place(turned(profile("0.13 0, 0.17 0.26"), 8, planking(0.12)), { at: [0.04, 0.86, 0.1] }),
    ...[1, -1].map((side) =>
      board([0, 2.5, side * 0.02], [0, 2.02, side * 0.86], 2.3, 0.09, planking(0.26, paleWood), {
        up: [0, 1, side * 0.55],
      }),
    ),
    board([-1.25, 2.54, 0], [1.28, 2.5, 0], 0.15, 0.13, walnut, { sag: -0.04, ends: cutWood }),
  ];
}

/** An ox cart with wheels cut from whole boards, loaded with sacks and a kilim. */
function cart(): Solid[] {
  const wheel = (x: number, lean: number): Solid[] => [
    place(rod([0, -0.06, 0], [0, 0.06, 0], 0.59, 14, walnut, planking(0.34)), {
      at: [x, 0.6, -0.35],
      roll: Math.PI / 2 + lean,
    }),
    place(turned(profile("0.6 -0.05, 0.625 -0.04, 0.625 0.04, 0.6 0.05"), 14, iron), {
      at: [x, 0.6, -0.35],
      roll: Math.PI / 2 + lean,
    }),
    place(turned(profile("0.14 0, 0.16 0.1, 0.1 0.2, 0 0.21"), 8, paleWood), {
      at: [x, 0.6, -0.35],
      roll: (x < 0 ? 1 : -1) * (Math.PI / 2),
    }),
  ];
  const stakes = [-0.5, 0.5].flatMap((x) =>
    [-1.05, -0.35, 0.38].map(
      (z): Solid => board([x, 0.72, z], [x * 1.26, 1.3 + z * 0.06, z], 0.08, 0.07, walnut, { ends: cutWood }),
    ),
  );
  const sack = (at: Vec3, turn: number, size: number): Solid =>
    place(turned(profile("0.22 0, 0.3 0.1, 0.3 0.34, 0.2 0.52, 0.08 0.58, 0.12 0.68, 0 0.66"), 9, dyed(SACK, 0.06)), {
      at,
      turn,
      scale: size,
      roll: 0.1,
    });
  return [
    ...wheel(-0.72, 0.06),
    ...wheel(0.72, -0.04),
    rod([-0.85, 0.6, -0.35], [0.85, 0.6, -0.35], 0.06, 6, walnut),
    board([0, 0.76, -1.15], [0, 0.78, 0.62], 1.08, 0.09, planking(0.2, paleWood), { up: [0, 1, 0] }),
    ...[-1, 1].map((side) =>
      board([side * 0.46, 0.7, -1.2], [side * 0.06, 0.42, 2.1], 0.12, 0.13, walnut, { ends: cutWood }),
    ),
    board([-0.52, 0.5, 1.98], [0.52, 0.52, 1.98], 0.12, 0.11, paleWood, { sag: 0.07, ends: cutWood }),
    ...stakes,
    ...[-1, 1].map((side) =>
      board([side * 0.6, 1.2, -1.15], [side * 0.61, 1.26, 0.5], 0.05, 0.1, walnut, { ends: cutWood }),
    ),
    sack([-0.2, 0.8, -0.8], 0.3, 1),
    sack([0.26, 0.8, -0.68], 1.4, 0.92),
    sack([-0.06, 0.8, -0.16], 2.2, 0.85),
    sheet(
      5,
      4,
      0.9,
      1.1,
      (u, v) => [
        0.68 - Math.sin(v * 1.6) * 0.5,
        1.3 - Math.max(0, 0.45 - v) * 0.95 - Math.sin(v * 3.1) * 0.02,
        -0.12 + u * 0.62 + Math.sin(v * 5 + u * 6) * 0.02,
      ],
      kilimCloth(0.04),
    ),
  ];
}

export function crate(width: number, height: number, depth: number, open: boolean): Solid[] {
  const [w, d] = [width / 2, depth / 2];
  const beam = 0.09;
  const corners = [
    [-w, -d],
    [w, -d],
    [w, d],
    [-w, d],
  ] as const;
  const frame = corners.map(([x, z], i) =>
    board([x, 0, z], [x, height + 0.015 * (i % 2), z], beam, beam, walnut, { ends: cutWood }),
  );
  const rails = corners.flatMap(([x, z], i) => {
    const [nx, nz] = corners[(i + 1) % 4] as readonly [number, number];
    return [0.05, height - 0.07].map((y) =>
      board([x, y, z], [nx, y + 0.01, nz], beam * 0.8, beam, walnut, { ends: null }),
    );
  });
  const panels = [
    board(
      [0, 0.03, 0],
      [0, open ? height * 0.72 : height - 0.02, 0],
      width - 0.05,
      depth - 0.05,
      planking(0.145, paleWood),
      { up: [0, 0, 1], bevel: 0.004 },
    ),
    ...(open
      ? []
      : [-1, 0, 1].map((k) =>
          board(
            [-w * 0.96, height, (k * depth) / 3.1],
            [w * 0.96, height + 0.01, (k * depth) / 3.1 + 0.01 * k],
            depth / 3.3,
            0.035,
            paleWood,
          ),
        )),
  ];
  const brace = open
    ? []
    : [1, -1].map((side) =>
        board([-w + 0.06, 0.1, side * (d + 0.012)], [w - 0.06, height - 0.1, side * (d + 0.012)], 0.03, 0.085, walnut, {
          ends: null,
        }),
      );
  return [...frame, ...rails, ...panels, ...brace];
}

/** Heaped with pomegranates: one warm red dot that leads the eye to the market. */
function fruitCrate(): Solid[] {
  const random = mulberry32(8);
  const fruit = Array.from({ length: 11 }, (_, i): Solid => {
    const at: Vec3 = [
      ((i % 4) - 1.5) * 0.19 + (random() - 0.5) * 0.05,
      0.34 + (i > 7 ? 0.1 : 0) + random() * 0.03,
      (Math.floor(i / 4) - 1) * 0.17 + (random() - 0.5) * 0.05,
    ];
    return place(turned(profile("0.03 0, 0.095 0.045, 0.09 0.12, 0.025 0.165, 0.035 0.2"), 7, dyed(FRUIT)), {
      at,
      roll: (random() - 0.5) * 1.2,
      pitch: (random() - 0.5) * 1.2,
    });
  });
  return [...crate(0.86, 0.46, 0.62, true), ...fruit];
}

export function barrel(): Solid[] {
  const belly = (height: number): number => 0.3 + 0.09 * Math.sin((height / 0.95) * Math.PI);
  const hoop = (height: number): Solid =>
    turned(
      [
        [belly(height - 0.035) + 0.012, height - 0.035],
        [belly(height + 0.035) + 0.012, height + 0.035],
      ],
      12,
      iron,
      true,
    );
  return [
    turned(
      [0, 0.2, 0.475, 0.75, 0.95].map((height) => [belly(height), height] as const),
      12,
      planking(0.2),
    ),
    turned(profile("0.3 0.95, 0.265 0.955, 0.26 0.9, 0 0.9"), 12, cutWood, true),
    ...[0.12, 0.34, 0.62, 0.84].map(hoop),
  ];
}

export function firePit(): Solid[] {
  const random = mulberry32(3);
  const stones = round(
    9,
    0.68,
    (i) =>
      stone({
        size: [between(random, 0.2, 0.27), between(random, 0.16, 0.24), between(random, 0.15, 0.2)],
        seed: 20 + i,
        sides: 8,
        detail: 4,
        substance: rock(-0.2),
      }),
    0.2,
  );
  const logs = [0.3, 1.7, 2.9, 4.3, 5.4].map((turn, i) =>
    rod(
      [Math.cos(turn) * 0.42, 0.03, Math.sin(turn) * 0.42],
      [-Math.cos(turn) * 0.06, 0.4 + i * 0.012, -Math.sin(turn) * 0.06],
      0.062,
      6,
      ember,
      coal,
    ),
  );
  return [...stones, ...logs, turned(profile("0.62 0, 0.4 0.05, 0 0.09"), 10, ember)];
}

const log = (): Solid[] => [
  pole(
    [
      { at: [-0.98, 0.2, 0], girth: 1.1 },
      { at: [-0.1, 0.215, 0.03], girth: 0.97 },
      { at: [1, 0.19, -0.02], girth: 0.88 },
    ],
    0.19,
    9,
    rock(0.12, ramp("2e1d18 553526 83583a b08556")),
    cutWood,
  ),
  rod([0.2, 0.3, 0.05], [0.32, 0.5, 0.16], 0.06, 6, walnut, cutWood),
];

const model = (path: string, texels: number, make: () => readonly Solid[]): Model => ({
  path,
  texels,
  build: () => ({ solids: make() }),
});

export const VILLAGE_MODELS: readonly Model[] = [
  model("polyhaven/crate_a", 512, () => crate(0.86, 0.8, 0.82, false)),
  model("polyhaven/crate_b", 512, fruitCrate),
  model("polyhaven/barrel", 512, barrel),
  model("polyhaven/fire_pit", 512, firePit),
  model("polyhaven/log", 256, log),
  { ...model("ostravine-medieval-village/Well", 512, well), single: true },
  { ...model("ostravine-medieval-village/Cart", 512, cart), single: true },
];
