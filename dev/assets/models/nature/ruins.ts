/** Works of giants in the temple land: a column, a tomb cut from the living rock, the helmet of a fallen colossus. */

import { crust } from "../../kit/joinery/crust";
import { board, plate, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { settled } from "../../kit/joinery/stone";
import { dyed, glaze, type Substance } from "../../kit/joinery/substances";
import { tower } from "../../kit/joinery/tower";
import { type Ramp, ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { footOf } from "./landmarks";
import { COPPER, LICHEN, MARBLE, VERDIGRIS, WEATHERED } from "./lands";

/**
 * Builds three large ruins as lists of solids. Each builder asks footOf() where its ruin stands
 * and how wide it is, derives its widths from that radius, and keeps most heights as fixed metres.
 * star() and ring() supply the repeated ornament, and the substances here are shared between the
 * builders. model() wraps a builder, passes its solids through settled(), and RUINS lists the
 * results.
 */
const TURQUOISE = ramp("12404c 1f7480 3fa9a4 8fdcc6 e2f6dd");
const DARK = dyed(ramp("1a1420 2e2433 463848"));
const marble = crust({ beds: [MARBLE], grain: 1.2, cover: { colours: LICHEN, amount: 0.1 } });

/** Two squares, one turned against the other. */
const star = (radius: number, depth: number, colours: Ramp): Solid =>
  plate(
    Array.from({ length: 16 }, (_, i) => {
      // Starting from sine for x and cosine for y puts the first point straight up.
      const angle = (i / 16) * Math.PI * 2;
      // The inner points lie where the sides of the two squares cross: 0.707 / cos(22.5°) = 0.765
      // of the radius. Another factor would bend the sides.
      const reach = i % 2 === 0 ? radius : radius * 0.765;
      return [Math.sin(angle) * reach, Math.cos(angle) * reach] as const;
    }),
    depth,
    depth * 0.6,
    glaze(colours),
  );

/**
 * A count of 0 gives an empty list, which is how sparse builds drop their ornament.
 */
const ring = (count: number, make: (turn: number, index: number) => Solid): Solid[] =>
  Array.from({ length: count }, (_, i) => make((i / count) * Math.PI * 2, i));

/** Drums as thick as a house; earthquakes have turned them against each other, and the topmost has cracked away. */
function carvedColumn(sparse: boolean): Solid[] {
  const { at, radius } = footOf("carved_col");
  const r = radius * 0.8;
  const sides = sparse ? 8 : 14;
  // The foot height doubles as the angle, so drums at different heights are turned differently.
  // The rims lie 0.1 from either end, so a height must stay above 0.2; the thinnest here is 0.3. A
  // shift moves the drum along x and 0.6 as far back along z.
  const drum = (foot: number, height: number, girth: number, shift: number, roll = 0): Solid =>
    place(
      turned(
        profile(
          `${r * girth * 0.94} 0, ${r * girth} 0.1, ${r * girth * 0.97} ${height - 0.1}, ${r * girth * 0.9} ${height}, 0 ${height + 0.02}`,
        ),
        sides,
        marble,
      ),
      { at: [at[0] + shift, foot, at[2] - shift * 0.6], turn: foot, roll },
    );
  // The board's axis runs upward, so up is given along z, at right angles to it.
  const slab = (y: number, height: number, width: number, turn: number): Solid =>
    place(board([0, y, 0], [0, y + height, 0], width, width, marble, { bevel: 0.12, up: [0, 0, 1] }), {
      at: [at[0], 0, at[2]],
      turn,
    });
  // The offsets 0.06 and -0.04 follow the shift of the drum that carries the stars, which spans
  // 4.95 to 6.2. Move that drum and these must move too.
  const carved = ring(sparse ? 0 : 8, (turn) =>
    place(star(0.52, 0.12, TURQUOISE), {
      at: [at[0] + 0.06 + Math.sin(turn) * r * 0.9, 5.55, at[2] - 0.04 + Math.cos(turn) * r * 0.9],
      turn,
    }),
  );
  // The flutes run from 1.75 to 4.5, within the long drum that spans 1.55 to 4.65.
  const flutes = ring(sparse ? 0 : 10, (turn) =>
    place(board([0, 1.75, 0], [0, 4.5, 0], 0.34, 0.2, marble, { bevel: 0.08, taper: 0.92, up: [0, 0, 1] }), {
      at: [at[0] + Math.sin(turn) * r * 0.92, 0, at[2] + Math.cos(turn) * r * 0.92],
      turn,
    }),
  );
  // Each piece starts where the one below ends, or slightly inside it: 0.7 + 0.45 = 1.15, 1.55 +
  // 3.1 = 4.65, while 6.2 + 0.3 = 6.5 overlaps the next foot at 6.48. Changing one height means
  // moving everything above it.
  return [
    slab(0, 0.7, radius * 1.72, 0.1),
    slab(0.7, 0.45, radius * 1.5, 0.1),
    drum(1.15, 0.42, 1.12, 0),
    drum(1.55, 3.1, 0.98, 0.03),
    drum(4.65, 0.3, 1.08, 0.05),
    drum(4.95, 1.25, 0.93, 0.06),
    drum(6.2, 0.3, 1.08, 0.05),
    drum(6.48, 2.1, 0.92, 0.2, 0.03),
    tower({
      at: [at[0] + 0.12, 8.5, at[2] - 0.1],
      radius: r * 0.92,
      height: 1.5,
      outline: profile("1 0, 0.95 0.4, 0.5 0.7, 0.2 1"),
      beds: 2,
      corners: 7,
      // Leans the broken top further the higher it goes, up to 0.9 along x and 0.5 back along z.
      bow: (share) => [share * 0.9, -share * 0.5],
      seed: 8,
      substance: marble,
      sparse,
    }),
    ...flutes,
    ...carved,
  ];
}

/** A house for the dead, cut into a pillar of rock as high as the masons dared to hang. */
function rockTomb(sparse: boolean): Solid[] {
  const { at, radius } = footOf("pillar_rock");
  const rock: Substance = crust({
    beds: [WEATHERED, MARBLE, WEATHERED],
    grain: 1.6,
    cover: { colours: LICHEN, amount: 0.2 },
  });
  // How far the front lies from the pillar's middle. The facade is drawn around x 0 and z 0 and
  // carried there at the end.
  const front = radius * 0.94;
  const piece = (from: Vec3, to: Vec3, width: number, depth: number, what: Substance, bevel = 0.06): Solid =>
    board(from, to, width, depth, what, { bevel, up: [0, 0, 1] });
  // Depth along z decides what shows: the wall lies at -0.1, the dark doorway at 0.12, the columns
  // at 0.3 and the star at 0.6. The heights are already measured from the ground, since the final
  // placing adds none.
  const facade: Solid[] = [
    piece([0, 2.1, -0.1], [0, 5, -0.1], 2.7, 0.5, marble),
    piece([0, 2.35, 0.12], [0, 4.1, 0.12], 1.05, 0.12, DARK, 0.02),
    ...[-1, 1].flatMap((side) => [
      piece([side * 1.02, 2.3, 0.3], [side * 1, 4.45, 0.3], 0.36, 0.36, marble, 0.1),
      piece([side * 1.02, 4.4, 0.3], [side * 1.02, 4.62, 0.3], 0.52, 0.46, marble),
    ]),
    piece([0, 2, 0.2], [0, 2.34, 0.2], 2.9, 0.9, marble),
    piece([0, 4.6, 0.2], [0, 4.9, 0.2], 2.9, 0.8, marble),
    place(
      plate(
        [
          [-1.55, -0.3],
          [1.55, -0.3],
          [0, 0.75],
        ],
        0.66,
        0.02,
        marble,
      ),
      { at: [0, 5.2, 0.2] },
    ),
    place(star(0.27, 0.1, TURQUOISE), { at: [0, 5.2, 0.6] }),
  ];
  return [
    tower({
      at: [at[0], 0, at[2]],
      radius: radius * 0.92,
      height: 8,
      outline: profile("1.06 0, 0.98 0.25, 0.9 0.6, 0.8 0.85, 0.5 1"),
      beds: sparse ? 3 : 6,
      corners: 8,
      ledge: 0.06,
      // Leans the pillar back from its facade, and sideways slowly at first: at half height -0.125
      // and -0.2, at the top -0.5 and -0.4.
      bow: (share) => [-share * share * 0.5, -share * 0.4],
      seed: 12,
      substance: rock,
      sparse,
    }),
    ...facade.map((solid) => place(solid, { at: [at[0], 0, at[2] + front - 0.35], pitch: -0.03 })),
  ];
}

/** Copper gone green, sunk to the cheeks. Whoever wore it lies deeper. */
function helmet(sparse: boolean): Solid[] {
  const { at, radius } = footOf("helmet");
  // Scales widths but not heights, so a larger foot makes the helmet broader, not taller.
  const r = radius * 0.92;
  const sides = sparse ? 10 : 18;
  const patina = crust({ beds: [COPPER], grain: 0.8, cover: { colours: VERDIGRIS, amount: 0.42 } });
  const bright = dyed(ramp("5a2d18 a8672c e0a848 fbe2a0"));
  const dome = turned(
    profile(
      `${r * 0.98} 1.5, ${r} 2.1, ${r * 0.9} 2.9, ${r * 0.66} 3.55, ${r * 0.36} 4.05, ${r * 0.16} 4.4, ${r * 0.13} 4.75, 0 5.25`,
    ),
    sides,
    patina,
  );
  // Nine ribs stand 40 degrees apart; the extra 0.35 radians is half a step and sets them midway
  // between the stars. Their ends follow the dome, which is 0.36 r wide at 4.05.
  const ribs = ring(sparse ? 0 : 9, (turn) =>
    place(
      board([0, 2, r * 1.01], [0, 4.05, r * 0.34], 0.17, 0.14, patina, { sag: 0.24, up: [0, 0.5, 1], bevel: 0.05 }),
      { turn: turn + 0.35 },
    ),
  );
  // Covers the joint between the neck, which ends at 1.45, and the dome, which begins at 1.5.
  const band = turned(profile(`${r * 1.02} 1.35, ${r * 1.08} 1.42, ${r * 1.08} 1.92, ${r * 1.02} 2`), sides, bright);
  const stars = ring(sparse ? 0 : 9, (turn) =>
    place(star(0.24, 0.07, TURQUOISE), { at: [Math.sin(turn) * r * 1.07, 1.67, Math.cos(turn) * r * 1.07], turn }),
  );
  const neck = turned(profile(`${r * 1.12} -0.1, ${r * 1.04} 0.7, ${r} 1.45`), sides, patina);
  const face = [
    board([0, 0.05, r * 0.86], [0, 1.35, r * 0.86], r * 1.15, 0.62, DARK, { up: [0, 0, 1], bevel: 0.1 }),
    board([0, 0.35, r * 1.16], [0, 1.75, r * 1.14], 0.3, 0.2, bright, { up: [0, 0, 1], taper: 0.8, bevel: 0.07 }),
    ...[-1, 1].map((side) =>
      board([side * r * 0.62, -0.05, r * 0.9], [side * r * 0.72, 1.4, r * 0.84], r * 0.5, 0.26, patina, {
        up: [side * 0.7, 0, 1],
        bevel: 0.09,
      }),
    ),
  ];
  // Everything is tilted as one after assembly, so the parts keep their fit. Tilting them earlier
  // would mean working out each position again.
  return [neck, dome, band, ...ribs, ...stars, ...face].map((solid) =>
    place(solid, { at: [at[0], -0.1, at[2] - 0.1], roll: 0.09, pitch: -0.1 }),
  );
}

/**
 * The name is also written in the builder's footOf() call, and the two are kept alike by hand.
 */
const model = (name: string, build: (sparse: boolean) => Solid[]): Model => ({
  path: `envpack/env_${name}`,
  texels: 1024,
  material: "ruin",
  build: (sparse) => ({ solids: settled(build(sparse)) }),
});

export const RUINS: readonly Model[] = [
  model("carved_col", carvedColumn),
  model("pillar_rock", rockTomb),
  model("helmet", helmet),
];
