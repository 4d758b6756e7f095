/**
 * Swords and daggers after those of horsemen, janissaries and corsairs. From afar only the outline and one accent tell
 * them apart, so each has a blade of its own; copper, brass and gold come in that order with the level.
 */

import { blade, cuts, rim } from "../../kit/joinery/blade";
import { bone, crystal, inlaid, metal, seljukStar, tulip, wound } from "../../kit/joinery/metals";
import { turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { glaze, walnut } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { ball, COBALT, collar, HIDE, held, MADDER, rope, steel, TURQUOISE } from "./held";

/** Pale, since the game dyes it: violet and turquoise for the highest levels, red, gold and ice for rare ones. */
const CLEAR = ramp("3f6a86 76b0c2 b2e0e2 e4f8f0 ffffff");
/**
 * Already violet, where CLEAR is kept pale for dyeing; it colours the edges and the pommel stone
 * of the shadow knife.
 */
const SMOKE = ramp("1a1430 3a2a5e 6d55a0 a994d2 e9dcf6");

/**
 * A ball squashed to 0.7 of its depth. `at` is its centre, so it has to lie close to the surface
 * beneath: on the pala a stone of 0.019 at z 0.026 reaches out to 0.039, while the gold ball under
 * it ends at 0.038 * 0.75 = 0.0285.
 */
const gem = (at: Vec3, radius: number, colours = TURQUOISE): Solid =>
  ball(at, radius, crystal(colours, 0.35), [1, 1, 0.7]);

/**
 * Calls the builder with -1, then with 1, and joins the two lists. The mirroring is left to the
 * builder: it has to multiply x and any sideways roll by `side`, or both calls put their pieces in
 * the same spot.
 */
const both = (make: (side: 1 | -1) => readonly Solid[]): Solid[] => [...make(-1), ...make(1)];

/**
 * Sine goes to x and cosine to y, so the walk starts at the top of the circle and turns towards
 * positive x: of 24 corners, corner 6 lies straight to the right. The last corner stops one step
 * short of the first, so no point occurs twice.
 */
const ring = (radius: number, x: number, y: number, corners = 14): [number, number][] =>
  Array.from({ length: corners }, (_, i) => {
    const angle = (i / corners) * Math.PI * 2;
    return [x + Math.sin(angle) * radius, y + Math.cos(angle) * radius];
  });

/** Bent towards its edge, without a guard; two ears of bone keep it in the fist. */
const yatagan = (): Solid[] => [
  steel(
    "0.075 0 0.025 0.018, 0.25 0.022 0.028 0.02, 0.5 0.016 0.035 0.022, 0.72 -0.022 0.044 0.022, 0.88 -0.06 0.036 0.016, 0.98 -0.1 0",
    0.011,
    { single: true },
  ),
  collar(0.078, 0.029, 0.034, metal("copper", 0.06)),
  rope("0 0.07 0 1, 0.004 0 0 0.9, 0 -0.075 0 1.05", 0.019, 8, bone),
  ...both((side) => [
    place(
      turned(
        [
          [0.006, 0],
          [0.024, 0.012],
          [0.026, 0.035],
          [0.004, 0.062],
        ],
        8,
        bone,
      ),
      {
        at: [side * 0.006, -0.07, 0],
        roll: Math.PI + side * 0.75,
        scale: [1, 1, 0.6],
      },
    ),
  ]),
  ball([0, -0.078, 0], 0.017, metal("copper")),
];

/** For two hands: long and straight, its guard reaching up like horns. */
const twoHander = (): Solid[] => [
  steel("0.1 0 0.04, 0.65 0 0.035, 1.02 0 0.034, 1.16 0 0", 0.013, {
    flat: inlaid(metal("steel", -0.1), (x) => Math.abs(x) - 0.0055, metal("copper", 0.1)),
  }),
  steel("0.09 0 0.022, 0.14 0 0.062, 0.21 0 0.03", 0.018),
  ...both((side) => [
    rope(`0 0.085 0 1.1, ${side * 0.075} 0.098 0 0.95, ${side * 0.15} 0.15 0 0.8`, 0.0165, 7, metal("copper")),
    ball([side * 0.155, 0.156, 0], 0.024, metal("copper", 0.08)),
  ]),
  ball([0, 0.088, 0], 0.032, metal("copper", 0.05), [1, 0.9, 0.8]),
  rope("0 0.08 0 0.95, 0 0 0 1.05, 0 -0.11 0 1, 0 -0.18 0 0.8", 0.0185, 8, wound(MADDER, 0.016)),
  collar(-0.05, 0.022, 0.014, metal("copper")),
  ball([0, -0.205, 0], 0.037, metal("copper"), [1, 0.9, 0.75]),
  gem([0, -0.205, 0.022], 0.015, COBALT),
];

/** The corsairs' blade: broad, bent, with a bow of brass before the knuckles. */
const cutlass = (): Solid[] => [
  steel(
    "0.07 0 0.034 0.026, 0.35 0.01 0.04 0.028, 0.65 0.05 0.05 0.032, 0.88 0.105 0.048 0.028, 1.02 0.155 0.026 0.014, 1.09 0.195 0",
    0.012,
    { single: true },
  ),
  place(
    turned(
      [
        [0.066, 0],
        [0.06, 0.018],
        [0.036, 0.034],
        [0.018, 0.036],
      ],
      10,
      metal("brass"),
    ),
    {
      at: [-0.008, 0.05, 0],
      scale: [1.1, 1, 0.8],
    },
  ),
  place(
    turned(
      [
        [0.018, 0.03],
        [0.05, 0.014],
        [0.066, 0],
      ],
      10,
      metal("brass", -0.25),
    ),
    {
      at: [-0.008, 0.05, 0],
      scale: [1.1, 1, 0.8],
    },
  ),
  rope("-0.06 0.056 0 0.8, -0.082 0 0 1.2, -0.066 -0.07 0 1, -0.01 -0.102 0 0.8", 0.011, 7, metal("brass", 0.05)),
  rope("0 0.06 0 1, 0.005 0 0 1.05, 0 -0.08 0 1", 0.0185, 8, wound(HIDE)),
  ball([0, -0.1, 0], 0.026, metal("brass")),
  rope("0.045 0.062 0 1, 0.08 0.07 0 0.9, 0.1 0.1 0 0.5", 0.012, 6, metal("brass", 0.05)),
];

/** A bey's broad sword: it widens before the tip, and tulips of gold run up the steel. */
const pala = (): Solid[] => {
  const gold = metal("gold");
  // Four flowers on the middle line, 0.14 apart, made once here and reused for whatever point the
  // inlay asks about. A shape is below zero inside its outline, as `Math.abs(x) - 0.0055` is on
  // the two-hander, so the smallest of the four values joins them into one figure.
  const flowers = [0.2, 0.34, 0.48, 0.62].map((y) => tulip(0.062, 0, y));
  return [
    steel(
      "0.085 0 0.04 0.03, 0.4 0.012 0.045 0.032, 0.74 0.055 0.054 0.036, 0.79 0.066 0.055 0.066, 0.95 0.115 0.055 0.05, 1.08 0.17 0.03 0.018, 1.14 0.2 0",
      0.0145,
      {
        single: true,
        flat: inlaid(metal("steel", -0.1), (x, y) => Math.min(...flowers.map((figure) => figure(x, y))), gold, 0.002),
      },
    ),
    ...both((side) => [
      rope(
        `0 0.08 0 1.1, ${side * 0.07} 0.074 0 1, ${side * 0.115} 0.096 0 0.9, ${side * 0.118} 0.138 0 0.6, ${side * 0.09} 0.148 0 0.3`,
        0.018,
        7,
        gold,
      ),
    ]),
    ball([0, 0.086, 0], 0.038, gold, [1, 1, 0.75]),
    gem([0, 0.086, 0.026], 0.019),
    gem([0, 0.086, -0.026], 0.019),
    rope("0 0.07 0 0.95, 0.004 0 0 1.05, -0.004 -0.08 0 1", 0.019, 8, wound(COBALT)),
    rope("0.002 -0.075 0 0.9, 0 -0.115 0 1.15, -0.03 -0.135 0 1, -0.056 -0.124 0 0.4", 0.024, 8, gold),
    gem([-0.004, -0.112, 0.022], 0.012, MADDER),
  ];
};

/**
 * Builds a crystal blade upwards from its own foot; `at` places the foot, and a roll of Math.PI
 * makes it hang down as a pommel. A cut holds height, sideways shift and width, and the last width
 * of 0 closes the point. For length 0.25 and width 0.034 the cuts lie at 0, 0.075, 0.18 and 0.25,
 * fullest at 0.075, and the blade is 0.0187 thick. The edge gets 1.3 times the glow of the flat,
 * 0.65 by default.
 */
const shard = (at: Vec3, roll: number, length: number, width: number, glow = 0.5): Solid =>
  place(
    blade(cuts(`0 0 ${width * 0.55}, ${length * 0.3} 0 ${width}, ${length * 0.72} 0 ${width * 0.72}, ${length} 0 0`), {
      thick: width * 0.55,
      flat: crystal(CLEAR, glow),
      edge: crystal(CLEAR, glow * 1.3),
    }),
    { at, roll },
  );

/** Grown, not forged: one great shard with its children, held by claws of gold. */
const crystalSword = (): Solid[] => [
  blade(cuts("0.1 0 0.05, 0.2 0 0.09, 0.5 0 0.072, 0.86 0 0.082, 1.02 0 0.066, 1.27 0 0"), {
    thick: 0.026,
    flat: crystal(CLEAR, 0.4),
    edge: crystal(CLEAR, 0.6),
  }),
  ...both((side) => [
    shard([side * 0.03, 0.11, 0.004], side * -0.72, 0.25, 0.034),
    shard([side * 0.035, 0.095, -0.004], side * -1.25, 0.17, 0.028),
    rope(
      `0 0.07 0 1, ${side * 0.06} 0.09 0 1, ${side * 0.075} 0.17 0 0.75, ${side * 0.05} 0.235 0 0.25`,
      0.018,
      7,
      metal("gold"),
    ),
  ]),
  ball([0, 0.09, 0], 0.042, metal("gold"), [1, 1, 0.8]),
  gem([0, 0.09, 0.03], 0.02, CLEAR),
  gem([0, 0.09, -0.03], 0.02, CLEAR),
  rope("0 0.06 0 0.95, 0 -0.03 0 1.05, 0 -0.14 0 0.9", 0.0195, 8, wound(COBALT)),
  collar(-0.145, 0.028, 0.02, metal("gold")),
  shard([0, -0.14, 0], Math.PI, 0.09, 0.026),
];

/** Grip and pommel of the daggers; the fist is 9 cm wide whatever the blade. */
const handle = (grip: Parameters<typeof rope>[3], fitting: Parameters<typeof rope>[3]): Solid[] => [
  rope("0 0.055 0 0.92, 0 0 0 1.08, 0 -0.055 0 0.95", 0.0165, 8, grip),
  collar(0.056, 0.024, 0.016, fitting),
];

/**
 * The middle stays at 0.062 and `rise` shifts the two ends. At 0 the bar is nearly straight; the
 * shadow knife's 0.022 lifts the ends to 0.082, towards the blade, and the thief's -0.018 drops
 * them to 0.042, beside the fist.
 */
const crossGuard = (half: number, rise: number, fitting: Parameters<typeof rope>[3]): Solid =>
  rope(`${-half} ${0.06 + rise} 0 0.8, 0 0.062 0 1.1, ${half} ${0.06 + rise} 0 0.8`, 0.012, 7, fitting);

const shepherdsKnife = (): Solid[] => [
  steel("0.062 0 0.026, 0.28 0 0.028, 0.4 0 0.022, 0.5 0 0", 0.0095, { kind: "iron" }),
  ...handle(walnut, metal("iron", 0.1)),
  crossGuard(0.05, 0, metal("iron", 0.1)),
  ball([0, -0.07, 0], 0.022, metal("iron", 0.1)),
];

/**
 * The third number of the cuts makes the leaf: 0.016 at the hilt, 0.044 at height 0.25, then 0 at
 * the tip. The top of the ring pommel lies at -0.082 + 0.026 = -0.056, right where the grip ends
 * at -0.055, so its radius and centre have to change together.
 */
const leafDagger = (): Solid[] => [
  steel("0.06 0 0.016, 0.13 0 0.026, 0.25 0 0.044, 0.36 0 0.036, 0.54 0 0", 0.012, {
    flat: inlaid(metal("steel", -0.06), (x) => Math.abs(x) - 0.004, metal("brass")),
  }),
  ...handle(wound(MADDER), metal("brass")),
  rim(ring(0.026, 0, -0.082), 0.014, 0.014, metal("brass")),
];

/** Worn in the belt by men of the south: a hook that is drawn upwards. */
const hookedDagger = (): Solid[] => [
  steel("0.06 0 0.032, 0.17 -0.002 0.034, 0.29 -0.03 0.031, 0.39 -0.085 0.024, 0.45 -0.14 0.014, 0.49 -0.19 0", 0.012, {
    flat: inlaid(metal("steel", -0.08), (x) => Math.abs(x) - 0.0045, metal("copper")),
  }),
  ...handle(bone, metal("brass")),
  place(
    turned(
      [
        [0.02, 0],
        [0.042, 0.012],
        [0.044, 0.024],
        [0.022, 0.03],
      ],
      8,
      metal("brass"),
    ),
    {
      at: [0, 0.045, 0],
      scale: [1.1, 1, 0.62],
    },
  ),
  place(
    turned(
      [
        [0.02, 0.03],
        [0.036, 0.012],
        [0.046, 0],
        [0, -0.006],
      ].reverse() as [number, number][],
      8,
      bone,
    ),
    {
      at: [0, -0.085, 0],
      scale: [1.1, 1, 0.62],
    },
  ),
];

/**
 * The wave is in the second number of the cuts, which changes side about every 0.065 of height and
 * shrinks through 0.011 and -0.006 to 0, so the point ends on the axis of the grip.
 */
const snakeDagger = (): Solid[] => [
  steel(
    "0.06 0 0.027, 0.12 0.014 0.027, 0.185 -0.014 0.026, 0.25 0.014 0.025, 0.315 -0.013 0.023, 0.38 0.011 0.02, 0.44 -0.006 0.015, 0.53 0 0",
    0.0105,
    { kind: "silver" },
  ),
  ...handle(wound(TURQUOISE), metal("silver")),
  ...both((side) => [
    rope(
      `0 0.062 0 1, ${side * 0.04} 0.055 0 1, ${side * 0.062} 0.078 0 0.8, ${side * 0.045} 0.095 0 0.45`,
      0.012,
      7,
      metal("silver"),
    ),
  ]),
  gem([0, -0.072, 0], 0.022, COBALT),
];

/**
 * The short flared steel is 0.015 thick against 0.0135, so its faces stand clear of the long
 * blade's instead of coinciding with them. The copper loop sits on one side, hence no `both`: its
 * top at 0.024 + 0.022 = 0.046 meets the lowered end of the guard at 0.042.
 */
const thiefsDagger = (): Solid[] => [
  steel("0.06 0 0.024, 0.2 0 0.018, 0.58 0 0", 0.0135),
  steel("0.06 0 0.02, 0.1 0 0.045, 0.15 0 0.02", 0.015),
  ...handle(wound(HIDE, 0.01), metal("copper")),
  crossGuard(0.058, -0.018, metal("copper")),
  rim(ring(0.022, 0.05, 0.024, 10), 0.011, 0.011, metal("copper", 0.05)),
  place(
    turned(
      [
        [0.016, 0],
        [0.027, 0.016],
        [0, 0.04],
      ],
      7,
      metal("copper"),
    ),
    { at: [0, -0.052, 0], roll: Math.PI },
  ),
];

/** The sultan's gift: a hilt of gold round three green stones. */
const jeweledDagger = (): Solid[] => [
  steel("0.062 0 0.03, 0.22 0.006 0.031, 0.36 0.03 0.026, 0.47 0.068 0.016, 0.54 0.105 0", 0.012, {
    flat: inlaid(metal("silver", -0.06), (x, y) => Math.abs(x - Math.sin(y * 60) * 0.006) - 0.0035, metal("gold")),
  }),
  rope("0 0.06 0 0.95, 0 0 0 1.15, 0 -0.06 0 1", 0.0185, 8, metal("gold")),
  ...[0.034, -0.001, -0.037].flatMap((y) => [gem([0, y, 0.0165], 0.0145), gem([0, y, -0.0165], 0.0145)]),
  ...both((side) => [
    rope(`0 0.064 0 1.1, ${side * 0.05} 0.06 0 1, ${side * 0.078} 0.084 0 0.6`, 0.0145, 7, metal("gold")),
    gem([side * 0.08, 0.086, 0], 0.012, MADDER),
  ]),
  place(
    turned(
      [
        [0.02, 0],
        [0.034, 0.012],
        [0.026, 0.034],
        [0, 0.042],
      ],
      8,
      metal("gold"),
    ),
    { at: [0, -0.058, 0], roll: Math.PI },
  ),
];

/** Two teeth of one jaw. */
const fangs = (): Solid[] => {
  const smoke = crystal(ramp("4a3b6e 7d6aa6 b6a5d6 e6dcf4 ffffff"), 0.35);
  const tooth = (text: string): Solid =>
    blade(cuts(text), { thick: 0.014, flat: metal("silver", -0.12), edge: smoke, back: metal("silver", 0.05) });
  // The second tooth is shorter, 0.34 against 0.56. Its half turn about the upright axis flips the
  // bend, so the two points curve towards each other, and the shift of 0.05 in x keeps the teeth
  // apart at the hilt.
  return [
    tooth("0.06 -0.006 0.028 0.02, 0.2 -0.02 0.03 0.018, 0.36 -0.014 0.026 0.014, 0.48 0.02 0.016 0.008, 0.56 0.06 0"),
    place(tooth("0.06 -0.006 0.02 0.014, 0.16 -0.022 0.02 0.012, 0.25 -0.02 0.015 0.008, 0.34 0.012 0"), {
      at: [0.05, -0.002, 0],
      turn: Math.PI,
      roll: -0.12,
    }),
    ...handle(wound(ramp("17131f 33293f 5c4b66 8f7a94")), metal("silver")),
    ...both((side) => [
      rope(`0 0.06 0 1.1, ${side * 0.05} 0.05 0 1, ${side * 0.075} 0.015 0 0.3`, 0.014, 7, metal("silver")),
    ]),
    place(
      turned(
        [
          [0.016, 0],
          [0.026, 0.012],
          [0, 0.05],
        ],
        6,
        metal("silver"),
      ),
      { at: [0, -0.052, 0], roll: Math.PI },
    ),
  ];
};

/**
 * The veins repeat every 1/9 of height. Within a period `(y * 9) % 1` climbs from 0 to 1 and
 * carries the line from the middle out to 0.02, mirrored by the inner Math.abs: at y 0.15 the
 * remainder is 0.35, so the lines lie 0.007 left and right. Height has to stay positive, since %
 * keeps a minus sign; the blade begins at 0.07.
 */
const elvenLeaf = (): Solid[] => {
  const leaf = metal(ramp("2f4a3c 5f8a6c a2c69a dcecc4 ffffe8"));
  return [
    steel("0.07 0 0.012, 0.14 0 0.034, 0.21 0 0.04, 0.235 0 0.03, 0.32 0 0.036, 0.42 0 0.025, 0.56 0 0", 0.0115, {
      kind: "silver",
      flat: inlaid(
        metal("silver", -0.06),
        (x, y) => Math.abs(Math.abs(x) - ((y * 9) % 1) * 0.02) - 0.0016,
        leaf,
        0.001,
      ),
    }),
    ...handle(wound(ramp("1f3326 3c6142 6f9a5c b0cc88")), leaf),
    ...both((side) => [
      place(steel("0 0 0.006, 0.03 0 0.016, 0.075 0 0", 0.007, { kind: "silver", flat: leaf }), {
        at: [side * 0.012, 0.06, 0],
        roll: side * -1.15,
      }),
    ]),
    rope("0 -0.05 0 1, 0.012 -0.08 0 0.9, -0.004 -0.1 0 0.7, -0.02 -0.088 0 0.4", 0.013, 6, leaf),
  ];
};

/**
 * The main shard starts at 0.05, just inside the grip's end at 0.055, and its length of 0.52
 * brings the tip to 0.57, the size entered in DAGGERS. The pommel shard reaches down from -0.05 to
 * -0.11.
 */
const crystalDagger = (): Solid[] => [
  shard([0, 0.05, 0], 0, 0.52, 0.048, 0.45),
  ...both((side) => [
    shard([side * 0.016, 0.062, 0], side * -0.85, 0.11, 0.018),
    rope(`0 0.055 0 1, ${side * 0.042} 0.066 0 1, ${side * 0.05} 0.13 0 0.35`, 0.0125, 6, metal("gold")),
  ]),
  ...handle(wound(COBALT), metal("gold")),
  shard([0, -0.05, 0], Math.PI, 0.06, 0.018),
];

/** The new moon as a weapon, its star on the steel. */
const crescentKnife = (): Solid[] => [
  steel(
    "0.055 0.062 0.004, 0.075 0.02 0.03, 0.13 -0.03 0.045, 0.22 -0.062 0.055, 0.31 -0.06 0.05, 0.4 -0.025 0.036, 0.46 0.025 0.02, 0.5 0.085 0",
    0.012,
    { kind: "silver", flat: inlaid(metal("silver", -0.05), seljukStar(0.015, 0, 0.22), glaze(COBALT), 0.002) },
  ),
  ...handle(wound(COBALT), metal("silver")),
  crossGuard(0.05, 0, metal("silver")),
  ball([0, -0.07, 0], 0.021, metal("silver")),
];

/**
 * Disc, brass ring and stem all depend on the centre at 0.235. The lowest spike ends at 0.235 -
 * 0.172 = 0.063, just over the collar, and the brass ring's bottom at 0.235 - 0.112 = 0.123, where
 * the stem stops at 0.125.
 */
const ringKnife = (): Solid[] => {
  const outer = Array.from({ length: 24 }, (_, i): [number, number] => {
    const angle = (i / 24) * Math.PI * 2;
    // Corners 0, 6, 12 and 18 reach out to 0.172 and give four spikes: up, right, down and left.
    // The count of 24 has to remain a multiple of 6, or the spikes are no longer evenly spaced.
    const reach = i % 6 === 0 ? 0.172 : 0.138;
    return [Math.sin(angle) * reach, 0.235 + Math.cos(angle) * reach];
  });
  return [
    rim(outer, 0.05, 0.014, metal("steel", 0.1)),
    rim(ring(0.112, 0, 0.235, 24), 0.018, 0.022, metal("brass")),
    rope("0 0.05 0 1, 0 0.125 0 0.8", 0.018, 7, metal("brass")),
    ...handle(wound(MADDER), metal("brass")),
    ball([0, -0.07, 0], 0.021, metal("brass")),
  ];
};

/** A knife of shadow: wavy tongues of smoke in place of a blade. */
const shadowKnife = (): Solid[] => {
  const tongue = (text: string): Solid =>
    blade(cuts(text), { thick: 0.011, flat: metal("blued", -0.16), edge: crystal(SMOKE, 0.8) });
  // The small tongues are placed by hand, not with `both`, since they differ in root, length and
  // wave. Their cuts begin at 0 because place moves them to their roots, while the long one starts
  // at 0.06 by itself.
  return [
    tongue("0.06 0 0.026, 0.15 0.012 0.034, 0.24 -0.012 0.026, 0.34 0.014 0.022, 0.44 -0.004 0.014, 0.56 0.022 0"),
    place(tongue("0 0 0.01, 0.05 0.006 0.015, 0.11 -0.01 0.01, 0.17 0.012 0"), { at: [0.022, 0.12, 0], roll: -0.5 }),
    place(tongue("0 0 0.01, 0.05 -0.006 0.014, 0.1 0.008 0.009, 0.15 -0.01 0"), { at: [-0.022, 0.19, 0], roll: 0.5 }),
    ...handle(wound(ramp("15121e 2c2638 50465e 80738a")), metal("blued")),
    crossGuard(0.048, 0.022, metal("blued")),
    gem([0, -0.07, 0], 0.019, SMOKE),
  ];
};

/**
 * The second argument repeats the height of the tip, the first number of the last cut: 0.98 for
 * the yatagan, 1.27 for the crystal sword. Whoever lengthens a blade has to change both.
 */
export const SWORDS: readonly Model[] = [
  held("trevo-fantasy-weapons/falchion", 0.98, 512, yatagan),
  held("trevo-fantasy-weapons/highland_claymore", 1.16, 512, twoHander),
  held("belmund-fantasy-weapons/pirate_cutlass", 1.09, 512, cutlass),
  held("lp-weapon-pack/sword_1", 1.14, 512, pala),
  held("trevo-fantasy-weapons/crystal_greatsword", 1.27, 512, crystalSword),
];

/**
 * Sizes follow the same rule as in SWORDS, but two need a sum: the crystal dagger is 0.05 + 0.52 =
 * 0.57, and the ring knife 0.235 + 0.172 plus half the rim's 0.05, so 0.432.
 */
export const DAGGERS: readonly Model[] = [
  held("vip-knives/knife_3", 0.5, 256, shepherdsKnife),
  held("vip-knives/knife_8", 0.54, 256, leafDagger),
  held("vip-knives/knife_6", 0.49, 256, hookedDagger),
  held("vip-knives/knife_10", 0.53, 256, snakeDagger),
  held("trevo-fantasy-weapons/rogues_dagger", 0.58, 256, thiefsDagger),
  held("trevo-fantasy-weapons/jeweled_dagger", 0.54, 256, jeweledDagger),
  held("belmund-fantasy-weapons/shadowfang_dagger", 0.56, 256, fangs),
  held("trevo-fantasy-weapons/elven_leaf_blade", 0.56, 256, elvenLeaf),
  held("vip-knives/knife_9", 0.57, 256, crystalDagger),
  held("vip-knives/knife_4", 0.5, 256, crescentKnife),
  held("vip-knives/knife_7", 0.432, 256, ringKnife),
  held("vip-knives/knife_5", 0.56, 256, shadowKnife),
];
