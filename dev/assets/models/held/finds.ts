/** What monsters drop: rings, books and rune tablets. Small on the ground, so each is one bold shape and one colour. */

import { blade, cuts, rim } from "../../kit/joinery/blade";
import {
  bone,
  crescent,
  crystal,
  type Figure,
  inlaid,
  type Metal,
  metal,
  seljukStar,
  tulip,
} from "../../kit/joinery/metals";
import { board, plate, starOutline, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { dyed, patches, rock, type Substance } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { smoothstep } from "../../kit/vector";
import { type Letter, written } from "../made/rune-stones";
import type { Model } from "../model";
import { ball, COBALT, HIDE, MADDER, OCHRE, rope, TURQUOISE } from "./held";

const find = (path: string, texels: number, make: () => readonly Solid[]): Model => ({
  path,
  texels,
  single: true,
  build: () => ({ solids: make() }),
});

/* ---- rings: the hole's axis is x, the stone looks up, one unit across ---- */

const VIOLET = ramp("220c48 5a2a94 a878d8 ecd8ff");
const ICE = ramp("2a5e90 62a8d0 b4e4ee ffffff");

interface RingLook {
  band: Substance;
  /** Half the width of the band at the stone and opposite to it. */
  wide: readonly [number, number];
  head: () => Solid[];
}

/** A hoop round x whose width grows towards the stone. */
const hoop = ({ band, wide }: RingLook): Solid => {
  const outline = Array.from({ length: 20 }, (_, i) => {
    const turn = (i / 20) * Math.PI * 2;
    return [Math.sin(turn) * 0.36, Math.cos(turn) * 0.36] as const;
  });
  const plain = place(rim(outline, 0.15, 1, band), { turn: Math.PI / 2 });
  return plain.map((piece) => ({
    ...piece,
    positions: piece.positions.map((value, i) => {
      if (i % 3 !== 0) return value;
      const rise = ((piece.positions[i + 1] as number) / 0.36 + 1) / 2;
      return value * 3 * (wide[1] + (wide[0] - wide[1]) * rise ** 2);
    }),
  }));
};

const claws = (count: number, reach: number, high: number, substance: Substance): Solid[] =>
  Array.from({ length: count }, (_, i) => {
    const turn = ((i + 0.5) / count) * Math.PI * 2;
    const [x, z] = [Math.sin(turn), Math.cos(turn)];
    return rope(
      `${x * reach * 0.5} 0.38 ${z * reach * 0.5} 1, ${x * reach * 1.1} 0.47 ${z * reach * 1.1} 1, ${x * reach * 0.8} ${high} ${z * reach * 0.8} 0.4`,
      0.034,
      5,
      substance,
    );
  });

const cutStone = (reach: number, high: number, colours: Ramp, glow = 0.45): Solid =>
  place(
    turned(
      [
        [reach * 0.55, -0.04],
        [reach, high * 0.4],
        [reach * 0.68, high],
        [0, high * 1.02],
      ],
      6,
      crystal(colours, glow),
      true,
    ),
    { at: [0, 0.43, 0] },
  );

const RINGS: Readonly<Record<string, RingLook>> = {
  // copper wire, twice round
  "09": {
    band: metal("copper"),
    wide: [0.06, 0.06],
    head: () => [rope("-0.07 0.42 -0.12 0.8, 0 0.45 0 1.2, 0.07 0.42 0.12 0.8", 0.045, 6, metal("copper", 0.08))],
  },
  // a seal of iron
  "06": {
    band: metal("iron", 0.12),
    wide: [0.12, 0.07],
    head: () => [
      place(
        turned(
          [
            [0.19, 0],
            [0.2, 0.05],
            [0.17, 0.08],
            [0, 0.08],
          ],
          8,
          inlaid(metal("silver"), crescent(0.1), dyed(HIDE)),
          true,
        ),
        { at: [0, 0.4, 0] },
      ),
    ],
  },
  "02": {
    band: metal("copper", 0.05),
    wide: [0.1, 0.05],
    head: () => [cutStone(0.16, 0.16, MADDER), ...claws(4, 0.15, 0.55, metal("copper", 0.1))],
  },
  "03": {
    band: bone,
    wide: [0.14, 0.09],
    head: () => [-0.12, 0, 0.12].map((z) => ball([0, 0.45 - Math.abs(z) * 0.4, z], 0.062, dyed(OCHRE))),
  },
  // a snake that bites its tail
  "10": {
    band: metal(ramp("17301f 2f6a40 6cae5c d4ea9c")),
    wide: [0.085, 0.06],
    head: () => [
      ball([0, 0.45, 0.06], 0.11, metal(ramp("17301f 2f6a40 6cae5c d4ea9c"), 0.1), [0.85, 0.6, 1.3]),
      ...[1, -1].map((side) => ball([side * 0.06, 0.5, 0.1], 0.03, crystal(OCHRE, 0.8))),
      rope("0 0.42 -0.08 1, 0 0.5 -0.16 0.7, 0 0.47 -0.24 0.2", 0.05, 5, metal(ramp("17301f 2f6a40 6cae5c d4ea9c"))),
    ],
  },
  "04": {
    band: metal("silver"),
    wide: [0.09, 0.05],
    head: () => [
      ...[0, -0.5, 0.5].map((pitch, i) =>
        place(
          blade(cuts("0 0 0.05, 0.12 0 0.08, 0.34 0 0"), {
            thick: 0.06,
            flat: crystal(ICE, 0.4),
            edge: crystal(ICE, 0.4),
          }),
          {
            at: [0, 0.38, pitch * 0.16],
            pitch,
            scale: i ? 0.72 : 1,
          },
        ),
      ),
    ],
  },
  "07": {
    band: metal("gold"),
    wide: [0.13, 0.06],
    head: () => [
      cutStone(0.2, 0.22, ramp("4a0410 a01020 ee4038 ffd0b0"), 0.6),
      ...claws(6, 0.2, 0.6, metal("gold", 0.06)),
    ],
  },
  "08": {
    band: metal("silver"),
    wide: [0.1, 0.05],
    head: () => [
      place(
        rim(
          Array.from({ length: 14 }, (_, i) => [
            Math.sin((i / 7) * Math.PI) * 0.17,
            Math.cos((i / 7) * Math.PI) * 0.17,
          ]),
          0.06,
          0.06,
          metal("silver", 0.08),
        ),
        { at: [0, 0.6, 0] },
      ),
      ball([0, 0.6, 0], 0.1, crystal(ramp("5a6aa0 a8bcdc e8f4fa ffffff"), 0.6)),
    ],
  },
  "05": {
    band: metal("blued", 0.05),
    wide: [0.12, 0.06],
    head: () => [
      place(plate(starOutline(0.23, 0.72), 0.07, 0.07, crystal(VIOLET, 0.6)), { at: [0, 0.44, 0], pitch: Math.PI / 2 }),
      ...claws(4, 0.17, 0.52, metal("silver")),
    ],
  },
  // the crown of rings
  "01": {
    band: inlaid(metal("gold"), (_u, v) => Math.abs(((v * 6) % 1) - 0.5) - 0.2, crystal(TURQUOISE, 0.2), 0.04),
    wide: [0.15, 0.07],
    head: () => [
      cutStone(0.17, 0.24, TURQUOISE, 0.8),
      ...Array.from({ length: 6 }, (_, i) => {
        const turn = (i / 6) * Math.PI * 2;
        return place(
          blade(cuts("0 0 0.04, 0.12 0 0.06, 0.25 0 0"), {
            thick: 0.025,
            flat: metal("gold"),
            edge: metal("gold", 0.15),
          }),
          {
            at: [Math.sin(turn) * 0.15, 0.4, Math.cos(turn) * 0.15],
            turn,
            pitch: 0.45,
          },
        );
      }),
    ],
  },
};

/* ---- books: upright, the cover faces +z ---- */

interface BookLook {
  hide: Ramp;
  fitting: Metal;
  mark: Figure;
  inlay: Substance;
  thick: number;
  extra?: () => Solid[];
}

const pages: Substance = (spot, coat) => {
  coat.ramp = PAPER;
  coat.light = 0.6 + Math.sin(spot.u * 380) * 0.09 + patches(spot.u * 30, spot.v * 4, 2) * 0.12;
};
const PAPER = ramp("7c5c38 c09c68 ecd8a8 fff6d8");

function book({ hide, fitting, mark, inlay, thick, extra }: BookLook): Solid[] {
  const [wide, tall] = [0.34, 0.46];
  const frame: Figure = (x, y) => Math.abs(Math.max(Math.abs(x) - 0.125, Math.abs(y) - 0.185)) - 0.004;
  const cover = inlaid(inlaid(dyed(hide), frame, metal(fitting), 0.003), mark, inlay, 0.004);
  const panel = (z: number, substance: Substance): Solid =>
    place(
      plate(
        [
          [-wide / 2, -tall / 2],
          [wide / 2, -tall / 2],
          [wide / 2, tall / 2],
          [-wide / 2, tall / 2],
        ],
        0.022,
        0.0,
        substance,
      ),
      {
        at: [0, tall / 2, z],
      },
    );
  return [
    panel(thick / 2, cover),
    panel(-thick / 2, dyed(hide)),
    board([0.008, 0.012, 0], [0.008, tall - 0.012, 0], wide - 0.03, thick - 0.008, pages, {
      up: [0, 0, 1],
      bevel: 0.003,
    }),
    rope(`${-wide / 2 + 0.004} 0.002 0 1, ${-wide / 2 + 0.004} ${tall - 0.002} 0 1`, thick * 0.62, 8, dyed(hide)),
    ...[0.08, 0.23, 0.38].map((y) =>
      rope(
        `${-wide / 2 + 0.004} ${y - 0.014} 0 1, ${-wide / 2 + 0.004} ${y + 0.014} 0 1`,
        thick * 0.7,
        8,
        metal(fitting),
      ),
    ),
    ...[
      [1, 1],
      [1, -1],
    ].map(([x = 1, y = 1]) =>
      place(
        plate(
          [
            [0.012, 0.012],
            [-0.06, 0.012],
            [0.012, -0.06],
          ].map(([a = 0, b = 0]) => [a * x, b * y] as const),
          0.03,
          0.006,
          metal(fitting),
        ),
        {
          at: [(x * wide) / 2 - x * 0.008, tall / 2 + (y * tall) / 2 - y * 0.008, thick / 2],
        },
      ),
    ),
    board(
      [wide / 2 + 0.008, tall * 0.5, -thick / 2],
      [wide / 2 + 0.008, tall * 0.5, thick / 2 + 0.012],
      0.02,
      0.06,
      metal(fitting),
      { up: [0, 1, 0] },
    ),
    ...(extra?.() ?? []),
  ];
}

const sword: Figure = (x, y) =>
  Math.min(
    Math.max(Math.abs(x) - 0.014 * Math.min(1, (0.15 - y) * 12), -0.04 - y),
    Math.max(Math.abs(x) - 0.05, Math.abs(y + 0.045) - 0.009),
    Math.max(Math.abs(x) - 0.01, Math.abs(y + 0.08) - 0.035),
    Math.hypot(x, y + 0.125) - 0.015,
  );
const eye: Figure = (x, y) =>
  Math.min(Math.abs(Math.hypot(x, Math.abs(y) + 0.05) - 0.1) - 0.007, Math.hypot(x, y) - 0.026);

const BOOKS: Readonly<Record<string, BookLook>> = {
  "03": { hide: MADDER, fitting: "brass", mark: sword, inlay: metal("steel", 0.15), thick: 0.1 },
  "02": {
    hide: ramp("10201e 1f3d38 3a6a5c 78a48c"),
    fitting: "iron",
    mark: crescent(0.08),
    inlay: metal("silver", 0.1),
    thick: 0.085,
  },
  "05": { hide: COBALT, fitting: "gold", mark: seljukStar(0.085), inlay: crystal(TURQUOISE, 0.35), thick: 0.11 },
  "01": {
    hide: OCHRE,
    fitting: "copper",
    mark: tulip(0.17, 0, -0.075),
    inlay: dyed(MADDER),
    thick: 0.05,
    extra: () => [rope("0.05 0.02 0.035 1, 0.06 -0.0 0.05 1, 0.05 0.001 0.09 0.7", 0.014, 5, dyed(MADDER))],
  },
  "04": {
    hide: ramp("0f0c16 251f30 453a52 7a6a80"),
    fitting: "silver",
    mark: eye,
    inlay: crystal(ramp("4a0a2a b01a3a ff6a50 ffe0b0"), 0.9),
    thick: 0.13,
    extra: () =>
      [0.14, 0.33].map((y) =>
        rope(
          `-0.17 ${y} 0.085 1, 0 ${y + 0.004} 0.092 1, 0.17 ${y} 0.085 1, 0.19 ${y} 0 1, 0.17 ${y} -0.085 1`,
          0.0125,
          5,
          metal("iron", 0.1),
        ),
      ),
  },
};

/* ---- rune tablets: upright, the letter faces +z; the game sets how strongly it burns ---- */

type Outline = readonly (readonly [number, number])[];
const corners = (count: number, radius: number, turn = 0, tall = 1): Outline =>
  Array.from({ length: count }, (_, i) => {
    const angle = ((i + turn) / count) * Math.PI * 2;
    return [Math.sin(angle) * radius, Math.cos(angle) * radius * tall] as const;
  });

interface Tablet {
  outline: Outline;
  rune: Letter;
  light: Ramp;
  stone?: Substance;
}

const slate = rock(-0.5, ramp("2a2630 4a4650 787278 aaa49a d8d0ba"));

const TABLETS: Readonly<Record<string, Tablet>> = {
  // attack: a blade's tip
  "07": {
    outline: [
      [0, 0.17],
      [0.11, 0.03],
      [0.09, -0.14],
      [-0.09, -0.14],
      [-0.11, 0.03],
    ],
    rune: "er",
    light: ramp("7a1408 d43a18 ff9048 fff0c0"),
  },
  // the lucky hit
  "04": { outline: starOutline(0.16, 0.72), rune: "kut", light: ramp("8a5208 dca020 ffe070 fffce0") },
  // what goes through armour: an arrow head
  "06": {
    outline: [
      [0, 0.18],
      [0.12, -0.02],
      [0.05, -0.04],
      [0.06, -0.15],
      [-0.06, -0.15],
      [-0.05, -0.04],
      [-0.12, -0.02],
    ],
    rune: "ok",
    light: ramp("3a1470 8040c8 cc98ff f8ecff"),
  },
  // against beasts: a paw with claws
  "03": {
    outline: [
      [-0.13, 0.1],
      [-0.08, 0.17],
      [-0.04, 0.11],
      [0, 0.18],
      [0.04, 0.11],
      [0.08, 0.17],
      [0.13, 0.1],
      [0.1, -0.12],
      [0, -0.16],
      [-0.1, -0.12],
    ],
    rune: "it",
    light: ramp("5a2a08 b86418 f4b050 fff0c8"),
  },
  // defence: a shield
  "01": {
    outline: [
      [-0.12, 0.15],
      [0, 0.165],
      [0.12, 0.15],
      [0.115, -0.03],
      [0.065, -0.125],
      [0, -0.165],
      [-0.065, -0.125],
      [-0.115, -0.03],
    ],
    rune: "yurt",
    light: ramp("10386a 2a78c0 80c8f4 f0faff"),
  },
  // life: a drop
  "02": {
    outline: [
      [0, 0.18],
      [0.07, 0.06],
      [0.115, -0.04],
      [0.09, -0.12],
      [0, -0.155],
      [-0.09, -0.12],
      [-0.115, -0.04],
      [-0.07, 0.06],
    ],
    rune: "su",
    light: ramp("6a0820 c82040 ff7a78 ffe8dc"),
  },
  "09_grey": { outline: corners(4, 0.17, 0.5), rune: "demir", light: ramp("4a5058 8c98a0 d0dcdc ffffff") },
  "09_gold": {
    outline: corners(8, 0.165, 0.5),
    rune: "kut",
    light: ramp("b06a10 f0b838 fff0a0 ffffff"),
    stone: metal("gold", -0.05),
  },
  "05": { outline: corners(12, 0.15), rune: "ay", light: ramp("0c4a50 1ca098 78ecd0 f0fff4") },
  "08": { outline: corners(6, 0.16), rune: "ben", light: ramp("5a3a10 a87c30 e8cc80 fffae0") },
  "10": {
    outline: [
      [0, 0.18],
      [0.1, 0.08],
      [0.12, -0.04],
      [0.05, -0.14],
      [0, -0.17],
      [-0.05, -0.14],
      [-0.12, -0.04],
      [-0.1, 0.08],
    ],
    rune: "dag",
    light: ramp("1c5a18 4cae30 b4ee5c fbffd0"),
  },
};

function tablet({ outline, rune, light, stone = slate }: Tablet): Solid[] {
  const figure = written(rune, 0.17, 0.024);
  const face: Substance = (spot, coat) => {
    const outside = figure(spot.x, spot.y) + patches(spot.x * 60, spot.y * 60, 3) * 0.0015;
    if (outside > 0 || spot.z < 0) {
      stone(spot, coat);
      if (spot.z > 0) coat.light += smoothstep(0.022, 0.005, outside) * 0.14 - smoothstep(0.005, 0, outside) * 0.4;
      return;
    }
    coat.ramp = light;
    coat.light = 0.5 - outside * 36;
    coat.glow = 1;
  };
  return [
    plate(outline, 0.045, 0.006, face),
    plate(
      outline.map(([x, y]) => [x * 0.93, y * 0.93] as const),
      0.066,
      0.004,
      face,
    ),
  ];
}

/* ---- flasks: the bigger the belly, the more it heals; wax and cord hold the cork ---- */

export const FINDS: readonly Model[] = [
  ...Object.entries(RINGS).map(([name, look]) =>
    find(`rings/ring_${name}`, 256, () => [
      hoop(look),
      ...look.head().map((piece) => place(piece, { scale: 1.3, at: [0, -0.1, 0] })),
    ]),
  ),
  ...Object.entries(BOOKS).map(([name, look]) => find(`fantasy-items/book_${name}`, 256, () => book(look))),
  ...Object.entries(TABLETS).map(([name, look]) => find(`fantasy-items/rune_${name}`, 256, () => tablet(look))),
];
