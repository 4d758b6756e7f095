/** Candles and what carries them. Flames are a material of their own: the game lights it, and sets fire on each tip. */

import { rim } from "../../kit/joinery/blade";
import { inlaid, metal, seljukStar } from "../../kit/joinery/metals";
import { rod, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { dyed, glaze, type Substance, walnut } from "../../kit/joinery/substances";
import { ramp } from "../../kit/paint/palette";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { COBALT, collar, rope, TURQUOISE } from "../held/held";
import type { Model } from "../model";

const WAX = ramp("7a4a2a c08a50 e8c890 f8e8c0 fffbe8");
const FIRE = ramp("c84a10 f0902c ffd070 fffbe0");

const flameLight: Substance = (spot, coat) => {
  coat.ramp = FIRE;
  coat.light = 0.22 + spot.v * 11;
  coat.glow = 1;
};

/** Melted wax lets light through: it glows below a flame that burns at the height `top`. */
const waxBelow =
  (top: number): Substance =>
  (spot, coat) => {
    // `dyed` has to run first, because the next line adds to the light it leaves in the coat.
    dyed(WAX)(spot, coat);
    coat.light += 0.12;
    // The edges of `smoothstep` are given high to low: the glow is 0.55 at `top`, about 0.275 at
    // 0.055 below it, and nothing from 0.11 down.
    coat.glow = 0.55 * smoothstep(0.11, 0, top - spot.y);
    coat.roughness = 0.5;
  };
/**
 * Plain wax for drips and pools: a `top` of 9 lies far above the models here, so `top - spot.y`
 * stays beyond 0.11 and the glow comes out as zero.
 */
const wax = waxBelow(9);

/** How far the flame reaches above the wax. */
const FLAME = 0.054;

interface Candle {
  /** The tip of the flame. */
  tip: Vec3;
  radius: number;
  /**
   * Height at which the wax begins, not its length. It must lie below the tip by more than
   * `FLAME`, or no wax is left between.
   */
  foot: number;
}

/**
 * `random` comes from the place of the candle, so drips differ between neighbours yet are the same
 * on each build.
 */
function candle({ tip: [x, y, z], radius, foot }: Candle, random = x * 37 + z * 11): Solid[] {
  const top = y - FLAME;
  const lit = waxBelow(top);
  const drop = (turn: number, length: number): Solid =>
    rope(
      `${x + Math.sin(turn) * radius * 0.9} ${top - 0.004} ${z + Math.cos(turn) * radius * 0.9} 1, ${x + Math.sin(turn) * radius} ${top - length} ${z + Math.cos(turn) * radius} 1.25`,
      radius * 0.24,
      4,
      wax,
    );
  // Profile heights are true heights in the model, and `place` shifts the wax sideways only. They
  // must rise up to the rim: on the chandelier, with foot 0.63 and top 0.7, they run 0.63, 0.651,
  // 0.688, 0.7, then dip to 0.69 for the hollow.
  return [
    place(
      turned(
        [
          [radius * 1.1, foot],
          [radius, foot + (top - foot) * 0.3],
          [radius * 0.96, top - radius * 0.3],
          [radius * 0.82, top],
          [0, top - radius * 0.25],
        ],
        8,
        lit,
      ),
      { at: [x, 0, z] },
    ),
    drop(random * 5, (top - foot) * 0.35),
    drop(random * 5 + 2.2, (top - foot) * 0.55),
  ];
}

/**
 * The flame starts 0.004 below the rim of the wax and is `FLAME + 0.004` tall, which brings its
 * point to exactly `tip`. Change one 0.004 without the other and the two part.
 */
const flame = ({ tip: [x, y, z] }: Candle): Solid =>
  place(
    turned(
      [
        [0.002, 0],
        [0.0125, 0.014],
        [0.0105, 0.027],
        [0, FLAME + 0.004],
      ],
      6,
      flameLight,
    ),
    { at: [x, y - FLAME - 0.004, z] },
  );

const burning = (path: string, texels: number, candles: readonly Candle[], make: () => readonly Solid[]): Model => ({
  path,
  texels,
  // Wax joins the solids from `make`, while flames go into `apart` under a material of their own.
  // The arrow around `candle` matters: handed straight to `flatMap`, it would take the index as
  // `random`.
  build: () => ({
    solids: [...make(), ...candles.flatMap((each) => candle(each))],
    apart: [{ material: "flame", texels: 32, solids: candles.map(flame) }],
  }),
});

/** A pool of old wax that reaches exactly as far as the game measures the group. */
const pool = (width: number, depth: number): Solid =>
  place(
    turned(
      [
        [0.5, 0],
        [0.49, 0.008],
        [0.42, 0.016],
        [0, 0.02],
      ],
      12,
      wax,
    ),
    { scale: [width, 1, depth] },
  );

/**
 * The height in the extents is skipped, since the tallest tip makes it: 0.55 in group a. A foot of
 * 0.012 lies below the pool's middle, which is 0.02 high, so a candle there sinks into the old
 * wax.
 */
const group = (name: string, [width, , depth]: Vec3, tips: readonly (readonly [Vec3, number])[]): Model =>
  burning(
    `fantasy-props/candle_group_${name}`,
    256,
    tips.map(([tip, radius]) => ({ tip, radius, foot: 0.012 })),
    () => [pool(width, depth)],
  );

/**
 * Flame tips as x, y, z. `chandelier` sets its dishes and chains by x and z, and `CANDLES` puts
 * the candles there, so moving an arm moves them all.
 */
const ARMS = [
  [-0.849, 0.754, -1.159],
  [-1.367, 0.754, 0.449],
  [0.847, 0.754, 1.171],
  [1.368, 0.754, -0.4345],
] as const;

/** A cart wheel that came to honour: four candles, chains, and the glass lamps of a mosque between them. */
function chandelier(): Solid[] {
  const iron = metal("iron", 0.04);
  const brass = metal("brass");
  // Iron bands on the wood: the value drops below zero within 0.05 of the middle of a 0.74 stretch
  // of `v`. At `v` = 0.37 it is -0.05, at `v` = 0 it is 0.32.
  const ironbound = inlaid(walnut, (_u, v) => Math.abs(((v / 0.74) % 1) - 0.5) * 0.74 - 0.05, iron, 0.01);
  // The ring is drawn upright, then pitched a quarter turn to lie flat. The 1.049 makes it an
  // oval: a radius of 1.412 reaches about 1.48 along z.
  const wheel = (radius: number, width: number, depth: number, y: number, substance: Substance): Solid =>
    place(
      rim(
        Array.from({ length: 16 }, (_, i) => [
          Math.sin((i / 8) * Math.PI) * radius,
          Math.cos((i / 8) * Math.PI) * radius * 1.049,
        ]),
        width,
        depth,
        substance,
      ),
      { pitch: Math.PI / 2, at: [0, y, 0] },
    );
  // The turns in use are 0.55, 1.85, 3.7 and 5.0, so `turn > 2` makes the first two lamps cobalt
  // and the last two turquoise.
  const lamp = (turn: number): Solid[] => {
    const [x, z] = [Math.sin(turn) * 1.02, Math.cos(turn) * 1.02];
    return [
      rod([x, 0.3, z], [x, 0.5, z], 0.012, 4, brass, null),
      place(
        turned(
          [
            [0.03, 0.04],
            [0.04, 0.06],
            [0.115, 0.14],
            [0.12, 0.19],
            [0.06, 0.25],
            [0.11, 0.34],
          ],
          7,
          glaze(turn > 2 ? TURQUOISE : COBALT),
        ),
        { at: [x, 0, z] },
      ),
    ];
  };
  // Three beams run right across the wheel, 1.05 radians or about a sixth of a turn apart, and so
  // look like six spokes. The chains end close to the axis at 2.35, inside the brass cap that
  // begins at 2.3.
  return [
    wheel(1.412, 0.156, 0.11, 0.53, ironbound),
    ...[0.2, 1.25, 2.3].map((turn) =>
      rod(
        [Math.sin(turn) * 1.38, 0.53, Math.cos(turn) * 1.42],
        [-Math.sin(turn) * 1.38, 0.53, -Math.cos(turn) * 1.42],
        0.05,
        6,
        walnut,
        null,
      ),
    ),
    place(
      turned(
        [
          [0, 0],
          [0.07, 0.05],
          [0.13, 0.18],
          [0.1, 0.31],
          [0.05, 0.36],
          [0.17, 0.42],
          [0.19, 0.53],
          [0.15, 0.64],
          [0.05, 0.7],
        ],
        10,
        inlaid(brass, seljukStar(0.05, 0.4, 0.16), glaze(TURQUOISE)),
      ),
      {},
    ),
    ...ARMS.flatMap(([x, , z]) => [
      place(
        turned(
          [
            [0.035, 0.57],
            [0.05, 0.6],
            [0.088, 0.625],
            [0.09, 0.645],
            [0, 0.63],
          ],
          8,
          brass,
        ),
        { at: [x * 0.985, 0, z * 0.985] },
      ),
      rope(
        `${x * 0.97} 0.58 ${z * 0.97} 1, ${x * 0.52} 1.5 ${z * 0.52} 1, ${x * 0.05} 2.35 ${z * 0.05} 1`,
        0.019,
        4,
        iron,
      ),
    ]),
    ...[0.55, 1.85, 3.7, 5.0].flatMap(lamp),
    place(
      turned(
        [
          [0.1, 2.3],
          [0.11, 2.36],
          [0.05, 2.42],
          [0.05, 2.686],
          [0, 2.686],
        ],
        8,
        brass,
      ),
      {},
    ),
  ];
}

/** Stands on three lion's feet; the middle candle is always the first to go out. */
const CANDELABRA: readonly Candle[] = [
  { tip: [0, 1.76, 0], radius: 0.032, foot: 1.5 },
  { tip: [0.25, 1.62, 0], radius: 0.03, foot: 1.4 },
  { tip: [-0.25, 1.59, 0], radius: 0.03, foot: 1.4 },
  { tip: [0.01, 1.64, 0.25], radius: 0.03, foot: 1.4 },
  { tip: [0, 1.56, -0.25], radius: 0.03, foot: 1.4 },
];

function candelabra(): Solid[] {
  const brass = metal("brass");
  // The arms come from `CANDELABRA.slice(1)`, because the first candle stands on the stem itself:
  // keep the middle one first in that list. The stem closes at 1.5, which is that candle's foot.
  return [
    ...[0, 2.1, 4.2].map((turn) => {
      const [x, z] = [Math.sin(turn), Math.cos(turn)];
      return rope(
        `0 0.2 0 1.1, ${x * 0.12} 0.17 ${z * 0.12} 1, ${x * 0.21} 0.04 ${z * 0.21} 0.9, ${x * 0.27} 0.025 ${z * 0.27} 1.1`,
        0.032,
        6,
        brass,
      );
    }),
    place(
      turned(
        [
          [0.03, 0.12],
          [0.075, 0.2],
          [0.03, 0.28],
          [0.026, 0.62],
          [0.065, 0.68],
          [0.065, 0.73],
          [0.026, 0.8],
          [0.024, 1.16],
          [0.06, 1.24],
          [0.022, 1.32],
          [0.022, 1.44],
          [0.07, 1.49],
          [0.072, 1.51],
          [0, 1.5],
        ],
        9,
        inlaid(brass, (_u, v) => Math.abs(v - 0.72) - 0.02, glaze(COBALT)),
      ),
      {},
    ),
    ...CANDELABRA.slice(1).flatMap(({ tip: [x, , z] }) => [
      rope(`0 1.2 0 1, ${x * 0.55} 1.13 ${z * 0.55} 1, ${x} 1.2 ${z} 0.9, ${x} 1.36 ${z} 0.9`, 0.017, 6, brass),
      place(
        turned(
          [
            [0.02, 1.34],
            [0.062, 1.385],
            [0.064, 1.405],
            [0, 1.395],
          ],
          8,
          brass,
        ),
        { at: [x, 0, z] },
      ),
    ]),
    collar(0.45, 0.038, 0.05, brass),
  ];
}

/**
 * Wax lengths are tip less `FLAME` less foot: 0.226, 0.126 and 0.061.
 */
const TABLE_CANDLES: readonly Candle[] = [
  { tip: [0.02, 0.3, 0], radius: 0.036, foot: 0.02 },
  { tip: [-0.085, 0.2, 0.045], radius: 0.04, foot: 0.02 },
  { tip: [0.06, 0.135, 0.08], radius: 0.042, foot: 0.02 },
];

const hung = chandelier;

/**
 * The chandelier's candles have their foot at 0.63, the height of the hollow in the brass dishes;
 * change both together.
 */
export const CANDLES: readonly Model[] = [
  group(
    "a",
    [0.304, 0.55, 0.382],
    [
      [[0.008, 0.289, -0.042], 0.042],
      [[0.067, 0.183, 0.098], 0.044],
      [[-0.093, 0.55, 0.149], 0.026],
      [[-0.065, 0.467, 0.106], 0.025],
    ],
  ),
  group(
    "b",
    [0.3, 0.337, 0.339],
    [
      [[-0.016, 0.327, -0.099], 0.034],
      [[0.034, 0.337, -0.064], 0.026],
      [[-0.035, 0.184, 0.067], 0.044],
    ],
  ),
  group(
    "c",
    [0.409, 0.178, 0.337],
    [
      [[0.085, 0.133, 0.028], 0.048],
      [[-0.074, 0.178, 0.001], 0.044],
    ],
  ),
  burning(
    "fantasy-props/chandelier_d",
    512,
    ARMS.map(([x, y, z]) => ({ tip: [x, y, z] as Vec3, radius: 0.04, foot: 0.63 })),
    hung,
  ),
  burning("polyhaven/candelabra", 512, CANDELABRA, candelabra),
  burning("polyhaven/candles", 256, TABLE_CANDLES, () => [
    place(
      turned(
        [
          [0.1, 0],
          [0.15, 0.012],
          [0.158, 0.03],
          [0.145, 0.028],
          [0, 0.014],
        ],
        12,
        metal("copper"),
      ),
      {},
    ),
    rope("0.15 0.02 0 1, 0.2 0.035 0.01 1, 0.2 0.06 0.03 0.8, 0.155 0.035 0.03 0.8", 0.009, 5, metal("copper")),
  ]),
];
