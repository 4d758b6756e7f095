/** Staffs as tall as a man. The head says who carries it: horns for herdsmen, a tulip for scholars, horsetails for a pasha. */

import { blade, cuts, rim } from "../../kit/joinery/blade";
import { crystal, inlaid, type Metal, metal, seljukStar, wound } from "../../kit/joinery/metals";
import { plate, starOutline, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { stone } from "../../kit/joinery/stone";
import { bark, dyed, glaze, type Substance, walnut } from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { ball, COBALT, collar, held, MADDER, OCHRE, rope, TURQUOISE } from "./held";

const LONG = 1.65;
const FOOT = -0.45 * LONG;

/** From the ground to `top`, with a grip of wound cord at the fist. Crooked wood sways by `sway` metres. */
const shaft = (top: number, wood: Substance, fitting: Substance, cord: Ramp, sway = 0.006): Solid[] => [
  rope(`0 ${FOOT} 0 0.75, ${sway} -0.4 0 0.95, 0 0 0 1`, 0.0185, 7, wood),
  rope(`0 0 0 1, ${-sway} ${top * 0.55} 0 1.05, 0 ${top} 0 1.1`, 0.0185, 7, wood),
  rope("0 -0.09 0 1, 0 0.09 0 1", 0.0225, 8, wound(cord)),
  collar(0.1, 0.0265, 0.02, fitting),
  collar(-0.1, 0.0255, 0.02, fitting),
  collar(FOOT + 0.03, 0.02, 0.06, fitting),
];

const both = (make: (side: 1 | -1) => readonly Solid[]): Solid[] => [...make(-1), ...make(1)];

/** Bead against the evil eye: rings of white and blue round a dark middle, the same from both sides. */
const eyeBead = (at: Vec3, radius: number): Solid[] => {
  const disc = (reach: number, depth: number, substance: Substance): Solid =>
    place(ball([0, 0, 0], radius * reach, substance), { at, scale: [1, 1, depth] });
  return [
    disc(1, 0.42, crystal(COBALT, 0.3)),
    disc(0.66, 0.72, crystal(ramp("8d8a80 d9d5c4 ffffff"), 0.3)),
    disc(0.44, 1.16, crystal(TURQUOISE, 0.4)),
    disc(0.2, 2.7, glaze(ramp("0b0d20 1a2044 3c4a80"))),
  ];
};

const tassel = (at: Vec3, length: number, colours: Ramp): Solid[] => [
  ball([at[0], at[1] - 0.012, at[2]], 0.013, dyed(colours)),
  place(
    turned(
      [
        [0.011, -0.016],
        [0.019, -length * 0.5],
        [0.025, -length],
        [0, -length * 0.97],
      ],
      7,
      dyed(colours, 0.2),
    ),
    { at },
  ),
];

/** Horns of the lead ram, curled round a blue bead. */
const hornStaff = (): Solid[] => {
  const top = 0.36 * LONG;
  const horn = wound(ramp("4b3426 94764f cdb384 f0e2ba"), 0.022);
  return [
    ...shaft(top, walnut, metal("iron", 0.1), MADDER),
    ...both((side) => [
      rope(
        `0 ${top - 0.03} 0 1, ${side * 0.06} ${top + 0.06} 0 1.15, ${side * 0.145} ${top + 0.1} 0 1.1, ${side * 0.205} ${top + 0.045} 0 0.95, ${side * 0.185} ${top - 0.04} 0 0.75, ${side * 0.12} ${top - 0.04} 0 0.55, ${side * 0.11} ${top + 0.015} 0 0.25`,
        0.034,
        8,
        horn,
      ),
    ]),
    collar(top - 0.02, 0.036, 0.05, metal("iron", 0.1)),
    ...eyeBead([0, top + 0.16, 0], 0.075),
    rope(`0 ${top} 0 1, 0 ${top + 0.1} 0 1`, 0.014, 6, metal("iron", 0.1)),
    rim(
      Array.from({ length: 12 }, (_, i) => [
        Math.sin((i / 6) * Math.PI) * 0.08,
        top + 0.16 + Math.cos((i / 6) * Math.PI) * 0.08,
      ]),
      0.014,
      0.03,
      metal("iron", 0.12),
    ),
    ...both((side) => tassel([side * 0.15, top - 0.06, 0], 0.12, MADDER)),
  ];
};

interface Grove {
  wood: Substance;
  heart: Ramp;
  cord: Ramp;
  glow: number;
  /** What grows from the fingers of the root. */
  growth: (at: Vec3, turn: number) => Solid[];
}

/** A root that was dug out with what it had grown round. Spring, fire and winter are one tree. */
const groveStaff =
  ({ wood, heart, cord, glow, growth }: Grove) =>
  (): Solid[] => {
    const top = 0.33 * LONG;
    const fingers = [0.5, 1.85, 3.1, 4.5].map((turn, i) => {
      const [x, z] = [Math.sin(turn), Math.cos(turn)];
      const high = top + 0.25 + (i % 2) * 0.07;
      return {
        tip: [x * 0.045, high, z * 0.045] as Vec3,
        turn,
        solid: rope(
          `0 ${top - 0.06} 0 1.3, ${x * 0.085} ${top + 0.04} ${z * 0.085} 1.05, ${x * 0.115} ${top + 0.15} ${z * 0.115} 0.8, ${x * 0.045} ${high} ${z * 0.045} 0.2`,
          0.021,
          6,
          wood,
        ),
      };
    });
    return [
      ...shaft(top, wood, wood, cord, 0.014),
      ...fingers.map(({ solid }) => solid),
      place(
        stone({
          size: [0.068, 0.1, 0.068],
          seed: 12,
          sides: 12,
          detail: 4,
          crisp: 14,
          substance: crystal(heart, glow),
        }),
        {
          at: [0, top + 0.035, 0],
        },
      ),
      ...fingers.flatMap(({ tip, turn }) => growth(tip, turn)),
      rope(`0.01 ${top - 0.2} 0 1.2, 0.05 ${top - 0.13} 0.02 0.8, 0.085 ${top - 0.12} 0.03 0.2`, 0.016, 5, wood),
      collar(top - 0.07, 0.034, 0.045, wound(cord)),
    ];
  };

const leafAt =
  (colours: Ramp, size: number) =>
  (at: Vec3, turn: number): Solid[] =>
    [0.5, -0.9].map((aside, i) =>
      place(
        blade(cuts(`0 0 ${size * 0.08}, ${size * 0.35} 0 ${size * 0.3}, ${size * 0.7} 0 ${size * 0.2}, ${size} 0 0`), {
          thick: 0.006,
          flat: dyed(colours),
          edge: dyed(colours),
        }),
        { at: [at[0], at[1] - i * 0.05, at[2]], turn: turn + aside, pitch: 0.9 },
      ),
    );

const shardAt =
  (colours: Ramp, size: number, glow: number) =>
  (at: Vec3, turn: number): Solid[] => [
    place(
      blade(cuts(`${-size * 0.3} 0 ${size * 0.1}, 0 0 ${size * 0.17}, ${size} 0 0`), {
        thick: size * 0.12,
        flat: crystal(colours, glow),
        edge: crystal(colours, glow),
      }),
      { at, turn, pitch: 0.28 },
    ),
  ];

/** Petals of brass that open round a drop of night sky. */
const tulipStaff = (): Solid[] => {
  const top = 0.33 * LONG;
  const petal = (turn: number, out: number, high: number, kind: Metal): Solid =>
    place(
      blade(cuts(`0 0 0.026, ${high * 0.35} 0 0.062, ${high * 0.66} 0 0.048, ${high} 0 0`), {
        thick: 0.008,
        flat: metal(kind),
        edge: metal(kind, 0.2),
      }),
      { at: [Math.sin(turn) * 0.035, top + 0.035, Math.cos(turn) * 0.035], turn, pitch: out },
    );
  return [
    ...shaft(top, dyed(ramp("1c1c30 2e3558 4a5c8a 7f9bbd")), metal("brass"), OCHRE, 0.002),
    place(
      turned(
        [
          [0.024, -0.06],
          [0.03, -0.03],
          [0.022, -0.005],
          [0.058, 0.05],
          [0.05, 0.08],
        ],
        10,
        metal("brass"),
      ),
      { at: [0, top, 0] },
    ),
    ...[0, 1, 2].map((i) => petal((i / 3) * Math.PI * 2, 0.2, 0.31, "brass")),
    ...[0.5, 1.5, 2.5].map((i) => petal((i / 3) * Math.PI * 2, 0.5, 0.22, "copper")),
    place(ball([0, 0, 0], 0.056, crystal(COBALT, 0.6)), { at: [0, top + 0.14, 0], scale: [1, 1.3, 1] }),
    ...both((side) => [
      rope(
        `0 ${top - 0.1} 0 1, ${side * 0.07} ${top - 0.06} 0 0.9, ${side * 0.1} ${top + 0.01} 0 0.3`,
        0.011,
        6,
        metal("brass"),
      ),
    ]),
  ];
};

/** The new moon holds a star that hangs free. */
const moonStaff = (): Solid[] => {
  const top = 0.3 * LONG;
  const middle = top + 0.19;
  const moon = Array.from({ length: 15 }, (_, i) => {
    const angle = 0.42 + (i / 14) * (Math.PI * 2 - 0.84);
    const girth = 0.12 + Math.sin((i / 14) * Math.PI) ** 0.8;
    return `${Math.sin(angle) * 0.165} ${middle + Math.cos(angle) * 0.165} 0 ${girth}`;
  });
  return [
    ...shaft(top, dyed(ramp("22304a 3d5474 7390a8 b9cdd0")), metal("silver"), COBALT, 0.003),
    place(rope(moon.join(", "), 0.036, 8, metal("silver", 0.08)), { scale: [1, 1, 0.62] }),
    place(plate(starOutline(0.078, 0.7), 0.012, 0.02, crystal(ramp("4c6ea8 8fb6dc d2ecf6 ffffff"), 0.8)), {
      at: [0, middle + 0.03, 0],
    }),
    rope(`0 ${middle + 0.21} 0 0.4, 0 ${middle + 0.1} 0 0.4`, 0.008, 4, metal("silver")),
    ...both((side) => tassel([side * 0.12, middle - 0.13, 0], 0.13, COBALT)),
    collar(top + 0.005, 0.034, 0.05, metal("silver")),
  ];
};

/** Carried before a pasha: horsetails under a ball of gold, and a flame that never goes out. */
const horsetailStaff = (): Solid[] => {
  const top = 0.33 * LONG;
  const gold = metal("gold", 0.04);
  const tail = (turn: number, length: number, colours: Ramp): Solid => {
    const [x, z] = [Math.sin(turn), Math.cos(turn)];
    return rope(
      `${x * 0.03} ${top + 0.05} ${z * 0.03} 0.5, ${x * 0.1} ${top + 0.03} ${z * 0.1} 0.85, ${x * 0.12} ${top - 0.1} ${z * 0.12} 1.15, ${x * 0.095} ${top - length * 0.7} ${z * 0.095} 1.2, ${x * 0.105} ${top - length} ${z * 0.105} 0.15`,
      0.03,
      6,
      wound(colours, 0.2),
    );
  };
  const white = ramp("7d7a78 c4bda9 efe6cd ffffff");
  return [
    ...shaft(
      top,
      inlaid(dyed(MADDER), (x, y) => Math.abs(((x * 9 + y * 5) % 1) - 0.5) - 0.12, gold, 0),
      gold,
      COBALT,
      0,
    ),
    ...[0, 1, 2, 3, 4, 5].map((i) => tail((i / 6) * Math.PI * 2 + 0.3, i % 2 ? 0.33 : 0.27, i % 2 ? white : COBALT)),
    place(
      turned(
        [
          [0.03, 0],
          [0.075, 0.02],
          [0.05, 0.05],
          [0.03, 0.06],
        ],
        10,
        gold,
      ),
      { at: [0, top + 0.03, 0] },
    ),
    ball([0, top + 0.14, 0], 0.066, inlaid(gold, seljukStar(0.03, 0.2, 0.1), glaze(TURQUOISE))),
    ...both((side) => [
      rope(
        `0 ${top + 0.2} 0 1.1, ${side * 0.07} ${top + 0.225} 0 1.05, ${side * 0.115} ${top + 0.29} 0 0.8, ${side * 0.09} ${top + 0.37} 0 0.2`,
        0.02,
        7,
        gold,
      ),
    ]),
    place(
      blade(cuts("0 0 0.02, 0.07 0 0.042, 0.13 0 0.028, 0.21 0 0"), {
        thick: 0.026,
        flat: crystal(ramp("b0602a f2b04e ffe6a0 ffffff"), 0.9),
        edge: crystal(ramp("b0602a f2b04e ffe6a0 ffffff"), 0.9),
      }),
      { at: [0, top + 0.225, 0] },
    ),
  ];
};

const staff = (name: string, make: () => readonly Solid[]): Model => held(`mage-staffs/${name}`, LONG, 512, make);

export const STAFFS: readonly Model[] = [
  staff("aetherion", hornStaff),
  staff(
    "eldergrove_verdant",
    groveStaff({
      wood: bark("2e2418 54422a 856c42 b79c68"),
      heart: ramp("1c4a24 3f9440 9ad85a f2ffb0"),
      cord: ramp("1f3326 3c6142 6f9a5c b0cc88"),
      glow: 0.6,
      growth: leafAt(ramp("24401e 477a2c 86b23e d8dc74"), 0.13),
    }),
  ),
  staff(
    "eldergrove_ember",
    groveStaff({
      wood: bark("140f12 2c2022 4e3a36 7d6052"),
      heart: ramp("6a1206 cc4410 ffa030 fff0a0"),
      cord: MADDER,
      glow: 0.95,
      growth: shardAt(ramp("8a1c08 e2601a ffc050 fff4b0"), 0.085, 0.9),
    }),
  ),
  staff(
    "eldergrove_frost",
    groveStaff({
      wood: bark("4a505e 7a8490 aab4b6 dde2da"),
      heart: ramp("2a5e90 62a8d0 b4e4ee ffffff"),
      cord: COBALT,
      glow: 0.65,
      growth: shardAt(ramp("4a86b4 8cc6de d4f2f4 ffffff"), 0.15, 0.35),
    }),
  ),
  staff("astravor", tulipStaff),
  staff("astralyn", moonStaff),
  staff("astralscepter", horsetailStaff),
];
