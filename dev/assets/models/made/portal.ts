/** The old gate between lands: a sultan's doorway without a house. Half of its crown has fallen; its tiles still glow. */

import { crystal, inlaid, seljukStar } from "../../kit/joinery/metals";
import { board, plate, starOutline, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { stone } from "../../kit/joinery/stone";
import { glaze, rock, type Substance } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import { COBALT, TURQUOISE } from "../held/held";
import type { Model } from "../model";

const PALE = rock(-0.2, ramp("473d38 7d6d5c ad9b7e d4c29d efe0bd"));
const DARK = rock(-0.2, ramp("3a2a2c 6a4a42 96705c bf9a7c e0c4a0"));

/** What is walked through: 2.7 m wide, from 0.6 to 4.9 m high. */
const HALF = 1.36;
const [FOOT, SPRING, APEX] = [0.58, 3.25, 4.96];

/** A pointed arch is drawn with two circles whose middles lie on the far side. */
const SHIFT = ((APEX - SPRING) ** 2 - HALF ** 2) / (2 * HALF);
const REACH = HALF + SHIFT;

/** A point on the arch, `out` metres outside of it; `part` runs from the spring to the tip. */
function onArch(part: number, out: number, side: 1 | -1): readonly [number, number] {
  const angle = part * Math.acos(SHIFT / REACH);
  return [side * ((REACH + out) * Math.cos(angle) - SHIFT), SPRING + (REACH + out) * Math.sin(angle)];
}

/** The side of the gate that still stands whole. */
const WHOLE = 1;

/** One stone of the arch. */
function wedge(from: number, to: number, side: 1 | -1, substance: Substance): Solid {
  const corners = [onArch(from, 0, side), onArch(from, 0.48, side), onArch(to, 0.48, side), onArch(to, 0, side)];
  const middle = [0, 1].map((k) => corners.reduce((sum, corner) => sum + (corner[k] as number), 0) / 4) as [
    number,
    number,
  ];
  return place(
    plate(
      corners.map(([x, y]) => [x - middle[0], y - middle[1]] as const),
      0.84,
      0.02,
      substance,
    ),
    { at: [...middle, 0] },
  );
}

const tile = (x: number, y: number, z: number, radius: number, glow: number): Solid[] => [
  place(plate(starOutline(radius), 0.07, 0.02, glaze(COBALT)), { at: [x, y, z] }),
  place(plate(starOutline(radius * 0.6), 0.12, 0.03, crystal(TURQUOISE, glow)), { at: [x, y, z] }),
];

/** Eight-pointed stars in a row, cut into the stone and filled with glaze. */
const frieze: Substance = inlaid(
  PALE,
  (u, v) => Math.abs(seljukStar(0.13)(((u + 10) % 0.34) - 0.17, ((v + 0.1) % 0.34) - 0.17)) - 0.016,
  crystal(TURQUOISE, 0.25),
  0.012,
);

function gate(): Solid[] {
  const block = (x: number, y0: number, y1: number, width: number, depth: number, of: Substance): Solid =>
    board([x, y0, 0], [x, y1, 0], width, depth, of, { up: [0, 0, 1], bevel: 0.045 });
  const jambs = ([1, -1] as const).flatMap((side) => [
    ...[0, 1, 2, 3, 4].map((i) => {
      const height = (SPRING - FOOT) / 5;
      return block(
        side * (HALF + 0.24),
        FOOT + i * height,
        FOOT + (i + 1) * height - 0.012,
        0.48,
        0.86 - (i % 2) * 0.06,
        i % 2 ? DARK : PALE,
      );
    }),
    ...[0, 1, 2, 3, 4, 5].map((i) => wedge(i / 6, (i + 0.97) / 6, side, i % 2 ? PALE : DARK)),
    // courses between the arch and the tower, as far as they still stand
    ...[0, 1, 2, 3, 4].slice(0, side === WHOLE ? 5 : 3).map((i) => {
      const y = SPRING + 0.16 + i * 0.34;
      const x = Math.sqrt((REACH + 0.44) ** 2 - (y - 0.1 - SPRING) ** 2) - SHIFT;
      return board([side * (x - 0.08), y, 0], [side * 1.86, y, 0], 0.62, 0.325, i % 2 ? DARK : PALE, {
        up: [0, 1, 0],
        bevel: 0.03,
      });
    }),
    // the tower beside the door; one of them has lost its head
    ...[0, 1, 2].map((i) => {
      const [y0, y1] = [0.3 + i * 1.55, 0.3 + (i + 1) * 1.55 - 0.015];
      return board([side * 2.08, y0, 0], [side * 2.08, y1, 0], 0.52, 1.0, i === 1 ? PALE : frieze, {
        up: [0, 0, 1],
        bevel: 0.05,
      });
    }),
    sideColumn(side),
  ]);
  return [
    board([-2.75, 0.15, 0], [2.75, 0.15, 0], 2.3, 0.3, PALE, { up: [0, 1, 0], bevel: 0.05 }),
    board([-2.42, 0.44, 0], [2.42, 0.44, 0], 1.6, 0.3, DARK, { up: [0, 1, 0], bevel: 0.05 }),
    ...jambs,
    block(WHOLE * 2.08, 4.94, 5.62, 0.6, 1.08, PALE),
    block(WHOLE * 2.08, 5.6, 5.86, 0.74, 1.2, DARK),
    place(
      turned(
        [
          [0.3, 0],
          [0.32, 0.1],
          [0.2, 0.32],
          [0.05, 0.52],
          [0, 0.54],
        ],
        8,
        glaze(TURQUOISE),
      ),
      { at: [WHOLE * 2.08, 5.85, 0] },
    ),
    // the frame above the arch, from the whole side to where it broke off
    board([1.84, 5.3, 0], [-0.62, 5.34, 0], 0.8, 0.52, frieze, { up: [0, 1, 0], bevel: 0.05 }),
    board([1.9, 5.64, 0], [0.12, 5.66, 0], 0.96, 0.17, PALE, { up: [0, 1, 0], bevel: 0.04 }),
    place(stone({ size: [0.34, 0.3, 0.42], seed: 5, detail: 4, substance: PALE }), {
      at: [-WHOLE * 0.78, 5.02, 0],
      roll: 0.3,
    }),
    place(stone({ size: [0.3, 0.26, 0.46], seed: 9, detail: 4, substance: frieze }), { at: [-WHOLE * 2.08, 4.9, 0] }),
    place(stone({ size: [0.42, 0.32, 0.36], seed: 11, detail: 4, substance: PALE }), {
      at: [-WHOLE * 2.9, -0.05, 0.75],
      turn: 0.6,
    }),
    place(stone({ size: [0.26, 0.2, 0.24], seed: 14, detail: 3, substance: DARK }), { at: [-WHOLE * 3.3, -0.03, 0.1] }),
    ...[1, -1].flatMap((face) => [
      ...tile(0, 5.24, face * 0.43, 0.3, 0.9),
      ...[2.62, 3.4].flatMap((y, i) =>
        ([1, -1] as const).flatMap((side) => (i === 0 || side === 1 ? tile(side * 2.08, y, face * 0.5, 0.2, 0.7) : [])),
      ),
    ]),
  ];
}

/** Two glazes wound round each other, a white thread between them. */
const twisted: Substance = (spot, coat) => {
  const turn = spot.v * 1.7 + spot.u / 0.94;
  const part = (turn - Math.floor(turn)) * 2;
  const thread = Math.abs((part % 1) - 0.5) > 0.42;
  glaze(thread ? WHITE : part < 1 ? COBALT : TURQUOISE)(spot, coat);
};
const WHITE = ramp("7a8a88 b8c8bc eef4e2 ffffff");

const sideColumn = (side: 1 | -1): Solid =>
  place(
    turned(
      [
        [0.14, 0.58],
        [0.15, 0.66],
        [0.11, 0.74],
        [0.1, 0.8],
        [0.12, 1.85],
        [0.1, 2.95],
        [0.13, 3.05],
        [0.15, 3.24],
      ],
      8,
      twisted,
    ),
    { at: [side * 1.72, 0, 0.5] },
  );

export const PORTAL: Model = {
  path: "portal/old_portal",
  texels: 1024,
  build: () => ({ solids: gate().map((piece) => place(piece, { turn: Math.PI / 2 })) }),
};
