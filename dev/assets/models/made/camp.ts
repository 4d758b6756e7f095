/** Camp and market: whoever travels brings his colours along. Cloth is never taut, and goods lean where they were put. */

import { mulberry32 } from "#shared/random/rng";
import { inlaid, metal, seljukStar, tulip, wound } from "../../kit/joinery/metals";
import { board, profile, rod, sheet, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import {
  cutWood,
  dyed,
  glaze,
  kilimCloth,
  paleWood,
  patches,
  planking,
  rock,
  type Substance,
  rope as twine,
  walnut,
} from "../../kit/joinery/substances";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { smoothstep, type Vec3 } from "../../kit/vector";
import { ball, berry, COBALT, MADDER, OCHRE, rope, steel, TURQUOISE } from "../held/held";
import { caneShield } from "../held/shields";
import type { Model } from "../model";
import { lantern, wicker } from "./household";
import { barrel, crate } from "./village";

const FELT = ramp("6a5440 a08a66 d0bc92 efe2c0 fff8e2");
const STRAW = ramp("5a3c18 9a7228 d4ac48 f4dc8c fff4c4");

/** Broad bands of two colours across the cloth, faded where the sun stands on them. */
const striped =
  (width: number, one: Ramp, other: Ramp): Substance =>
  (spot, coat) => {
    // Bands are counted from u = 0, and band 0 takes `other`, not `one`. With width 0.255, u 0.6
    // falls in band 2, again `other`. An odd negative band gives -1 from %, which still counts as
    // true, so the alternation holds there too.
    const band = Math.floor(spot.u / width);
    const edge = Math.min(spot.u - band * width, (band + 1) * width - spot.u);
    coat.ramp = band % 2 ? one : other;
    // The two colours start from different brightness. Patches fade the cloth, the fine sine along
    // v suggests threads, and the limits of smoothstep run from high to low so that it is 1 at a
    // seam and 0 from 0.008 away: a seam loses up to 0.14 of light.
    coat.light =
      (band % 2 ? 0.44 : 0.55) +
      patches(spot.u * 3, spot.v * 2, 7) * 0.1 +
      Math.sin(spot.v * 300) * 0.02 -
      smoothstep(0.008, 0.001, edge) * 0.14;
  };

/* ---- camp ---- */

/** A crescent that lies on its back, for the tops of poles. */
const moon = (radius: number): string =>
  Array.from({ length: 11 }, (_, i) => {
    // Angle 0 points up. The arc runs from 0.55 to 2π - 0.55, so the gap of 1.1 lies at the top
    // and the horns point upwards.
    const angle = 0.55 + (i / 10) * (Math.PI * 2 - 1.1);
    // The fourth number is the thickness: 0.12 at both horns, 1.12 in the middle. The sine has to
    // stay at or above zero, because a negative base with the power 0.8 gives NaN; i runs from 0
    // to 10, which keeps it within half a wave.
    return `${Math.sin(angle) * radius} ${Math.cos(angle) * radius} 0 ${0.12 + Math.sin((i / 10) * Math.PI) ** 0.8}`;
  }).join(", ");

function flag(): Solid[] {
  const [wide, tall] = [0.92, 1.75];
  // Spots are measured in the cloth's own size, with v running down from the top. The gold figure
  // joins three shapes by their smallest value: the outline of a big star, a tulip and a small
  // star below. `1.44 - y` turns the tulip upright, since y grows downwards here, and puts its
  // centre at 1.44 - 0.64 = 0.8.
  const banner: Substance = inlaid(
    (spot, coat) => {
      const border = spot.v < 0.14 || spot.u < 0.09 || spot.u > wide - 0.09;
      // The chosen substance has to run before the folds are added below: a substance may assign
      // coat.light outright, as `striped` does, and would wipe them out.
      (border ? kilimCloth(0.017) : dyed(MADDER, 0.03))(spot, coat);
      coat.light += Math.sin(spot.u * 11 + spot.v * 2) * 0.07;
    },
    (x, y) =>
      Math.min(
        Math.abs(seljukStar(0.31, wide / 2, 0.74)(x, y)) - 0.016,
        tulip(0.3, wide / 2, 0.64)(x, 1.44 - y),
        seljukStar(0.06, wide / 2, 1.24)(x, y),
      ),
    dyed(ramp("8a5a20 dca83c f8dc80 fff4c8")),
    0.008,
  );
  return [
    turned(profile("0.16 0, 0.13 0.09, 0.05 0.14"), 7, rock(0.1)),
    rope("0 0 0 1.2, 0.012 1.5 0 1, 0 3.02 0 0.8", 0.042, 7, walnut),
    rod([-0.54, 2.86, 0.05], [0.54, 2.88, 0.05], 0.026, 6, walnut, cutWood),
    ...[-0.55, 0.55].map((x) => ball([x, 2.87, 0.05], 0.042, metal("brass"))),
    sheet(
      6,
      8,
      wide,
      tall,
      (u, v) => {
        const point = 1 - Math.abs(u * 2 - 1);
        // The hem comes to a point: at v = 1 the cloth falls 1.45 at the sides and 1.79 in the
        // middle, down to heights 1.41 and 1.07. The tassels further down start at 1.42 and 1.09,
        // so they have to follow any change here.
        const fall = v * (tall - 0.3 + point * 0.34);
        // Both the ripple and the outward drift are multiplied by v, which keeps the upper edge
        // straight along the crossbar.
        return [(u - 0.5) * wide * (1 - v * 0.06), 2.86 - fall, 0.07 + Math.sin(u * 7 + v * 3) * 0.04 * v + v * 0.05];
      },
      banner,
    ),
    ...[0, 0.5, 1].map((u) =>
      rope(
        `${(u - 0.5) * 0.86} ${u === 0.5 ? 1.09 : 1.42} 0.12 1, ${(u - 0.5) * 0.86} ${u === 0.5 ? 0.96 : 1.29} 0.13 1.5`,
        0.02,
        5,
        dyed(OCHRE),
      ),
    ),
    ball([0, 3.06, 0], 0.055, metal("brass")),
    place(rope(moon(0.075), 0.024, 6, metal("brass", 0.08)), { at: [0, 3.19, 0] }),
  ];
}

function weaponRack(): Solid[] {
  const lean = (solids: readonly Solid[], x: number, y: number, z = 0.12, tilt = -0.14): Solid[] =>
    solids.map((piece) => place(piece, { at: [x, y, z], pitch: tilt }));
  // Built point upwards round the grip, then rolled half a turn to hang. `lean` wraps another
  // place round this one, so tilt and position apply to the hanging sword: from 1.3 its tip comes
  // down to about 0.33, just over the lower rail.
  const sword = (grip: Ramp, fitting: "copper" | "iron" | "brass"): Solid[] =>
    [
      steel("0.09 0 0.036, 0.6 0.03 0.04, 0.85 0.09 0.03, 0.98 0.13 0", 0.012, { single: true }),
      rope("-0.1 0.085 0 1, 0.1 0.085 0 1", 0.018, 6, metal(fitting)),
      rope("0 0.08 0 1, 0 -0.1 0 1", 0.021, 7, wound(grip)),
      ball([0, -0.12, 0], 0.032, metal(fitting)),
    ].map((piece) => place(piece, { roll: Math.PI }));
  // The origin lies where shaft and head meet, so the height given to `lean` is that of the joint,
  // 1.36, a little above the upper rail.
  const spear: Solid[] = [
    rope("0 -1.28 0 1, 0 0 0 1", 0.019, 6, paleWood),
    steel("0 0 0.012, 0.07 0 0.05, 0.26 0 0", 0.014, { kind: "iron" }),
    rope("0 -0.07 0 1, 0 -0.16 0 1.6, 0 -0.22 0 0.5", 0.02, 6, dyed(MADDER)),
  ];
  return [
    ...[-0.74, 0.74].flatMap((x) => [
      board([x, 0, -0.2], [x, 1.42, 0], 0.1, 0.09, walnut, { ends: cutWood }),
      board([x, 0, 0.26], [x, 0.95, -0.04], 0.08, 0.08, walnut, { ends: cutWood }),
    ]),
    board([-0.9, 1.3, 0], [0.9, 1.32, 0.01], 0.1, 0.09, paleWood, { ends: cutWood, sag: -0.02 }),
    board([-0.84, 0.3, 0.06], [0.84, 0.3, 0.06], 0.1, 0.08, paleWood, { ends: cutWood }),
    ...lean(sword(MADDER, "copper"), -0.5, 1.3),
    ...lean(sword(COBALT, "brass"), -0.2, 1.3),
    ...lean(spear, 0.62, 1.36, 0.1),
    ...lean(caneShield(), 0.22, 0.72, 0.16, -0.2),
  ];
}

/* ---- market ---- */

const heap = (at: Vec3, wide: number, deep: number, colours: readonly Ramp[], seed: number, size = 0.062): Solid[] => {
  // A fixed seed gives the same heap on every build. The draws are taken in order, berry by berry,
  // so an extra one in the loop shifts all that follow.
  const random = mulberry32(seed);
  // Whole berries that fit, at 1.9 sizes apiece: a basket of 0.36 with size 0.055 gives 3 columns
  // and 3 rows, so 9. A heap narrower than 1.9 sizes comes out empty.
  const columns = Math.floor(wide / size / 1.9);
  const rows = Math.floor(deep / size / 1.9);
  // The index runs through a row before the next one starts, and subtracting half the count
  // centres the grid on `at`. About a quarter of the berries are lifted by 0.8 of a size. A colour
  // listed twice is drawn twice as often, as FIG is in the third basket; an empty list would yield
  // no ramp at all.
  return Array.from({ length: columns * rows }, (_, i) =>
    berry(
      [
        at[0] + ((i % columns) - (columns - 1) / 2) * size * 1.8 + (random() - 0.5) * 0.02,
        at[1] + size * 0.5 + (random() < 0.25 ? size * 0.8 : 0),
        at[2] + (Math.floor(i / columns) - (rows - 1) / 2) * size * 1.8 + (random() - 0.5) * 0.02,
      ],
      size * between(random, 0.9, 1.1),
      dyed(colours[Math.floor(random() * colours.length)] as Ramp),
    ),
  );
};

const pot = (at: Vec3, size: number, colours: Ramp): Solid =>
  place(
    turned(
      profile("0.07 0, 0.15 0.1, 0.16 0.2, 0.09 0.32, 0.07 0.37, 0.1 0.41, 0.07 0.4"),
      10,
      inlaid(glaze(colours), (_u, v) => Math.abs(v - 0.2) - 0.03, glaze(ramp("7a8a88 b8c8bc eef4e2 ffffff"))),
    ),
    {
      at,
      scale: size,
    },
  );

const bolt = (at: Vec3, turn: number, substance: Substance): Solid =>
  place(rod([-0.24, 0, 0], [0.24, 0, 0], 0.062, 9, substance, dyed(FELT)), { at, turn });

interface Stall {
  cloth: Substance;
  /**
   * Sign and strength of the skew: the tops of the back posts move by 0.05 times this in x, those
   * of the front posts by 0.04 times this the other way.
   */
  lean: number;
  goods: () => Solid[];
}

/** An awning with a scalloped hem over a slanted counter. */
function stall({ cloth, lean, goods }: Stall): Solid[] {
  const [half, front, back] = [0.98, 0.6, -0.56];
  const roof = (u: number, v: number): Vec3 => {
    // The first 78 % of v cover the slope and the rest is the hanging hem. At v 0.89 `over` has
    // stopped at 1 and `hem` stands at 0.5.
    const over = v < 0.78 ? v / 0.78 : 1;
    const hem = v < 0.78 ? 0 : (v - 0.78) / 0.22;
    const scallop = Math.abs(Math.sin(u * Math.PI * 5)) * 0.07 * hem;
    // Height falls from 2.62 at the back to 2.1 at the front edge, and the hem hangs another 0.2
    // to 0.27 below that. The sag between is zero at both ends of the slope, so the cloth meets
    // the hem without a step.
    return [
      (u - 0.5) * (half * 2 + 0.3),
      2.62 -
        over * 0.52 -
        Math.sin(over * Math.PI) * 0.07 * (1 + 0.6 * Math.cos(u * Math.PI * 4)) -
        hem * 0.2 -
        scallop,
      back - 0.12 + over * (front - back + 0.52) + hem * 0.015,
    ];
  };
  // Goods are placed in the stall's own space, so their heights have to suit the counter, whose
  // middle line drops from 0.76 at the back to 0.7 in front.
  return [
    ...[-half, half].flatMap((x, i) => [
      board([x, 0, back], [x + lean * 0.05, 2.5, back - 0.02], 0.09, 0.09, walnut, { ends: cutWood }),
      board([x, 0, front], [x - lean * 0.04, 2.05 + i * 0.02, front + 0.02], 0.08, 0.08, walnut, { ends: cutWood }),
      board([x, 2.42, back], [x, 1.98, front + 0.35], 0.06, 0.06, walnut, { ends: cutWood }),
    ]),
    sheet(15, 7, half * 2 + 0.3, 1.75, roof, cloth),
    board([0, 0.76, back + 0.1], [0, 0.7, front + 0.18], half * 2 + 0.04, 0.07, planking(0.24, paleWood), {
      up: [0, 1, 0],
      bevel: 0.012,
    }),
    board([-half, 0.36, front + 0.08], [half, 0.37, front + 0.08], 0.05, 0.52, planking(0.26, walnut), {
      up: [0, 1, 0],
      bevel: 0.008,
    }),
    sheet(
      8,
      3,
      1.2,
      0.5,
      (u, v) => [
        -0.2 + (u - 0.5) * 1.2,
        0.745 - v * 0.46 + Math.sin(u * 9) * 0.004,
        front + 0.185 + Math.sin(u * 14) * 0.014 * v,
      ],
      kilimCloth(0.026),
    ),
    ...goods(),
    ...lantern([half - 0.2, 1.62, front + 0.26], 0.72),
    rod([half - 0.2, 1.9, front + 0.26], [half - 0.2, 2.02, front + 0.26], 0.008, 4, twine, null),
  ];
}

const basketOf = (at: Vec3, colours: readonly Ramp[], seed: number): Solid[] => [
  place(turned(profile("0.15 0, 0.2 0.05, 0.21 0.13"), 10, wicker), { at }),
  ...heap([at[0], at[1] + 0.09, at[2]], 0.36, 0.36, colours, seed, 0.055),
];

const POMEGRANATE = ramp("4a1018 8f1f22 cf4330 f39a5c ffe0a8");
const LEMON = ramp("7a5a14 c8a02c f2d858 fff6b0");
const FIG = ramp("241432 4a2a5a 7a4c86 b088b0");
const MELON = ramp("24401e 4a7a2c 8ab23e d8dc84");

const fruitStall = (): Solid[] =>
  stall({
    cloth: striped(0.255, MADDER, FELT),
    lean: 1,
    goods: () => [
      ...basketOf([-0.62, 0.75, 0.12], [POMEGRANATE], 3),
      ...basketOf([-0.14, 0.75, 0.16], [LEMON], 4),
      ...basketOf([0.34, 0.75, 0.12], [FIG, FIG, MELON], 5),
      ball([0.76, 0.86, 0.02], 0.13, dyed(MELON), [1, 0.9, 1.15]),
      ball([0.74, 0.85, 0.32], 0.115, dyed(MELON), [1.1, 0.9, 1]),
      ...crate(0.5, 0.36, 0.42, true).map((piece) => place(piece, { at: [-1.3, 0, 0.55], turn: 0.3 })),
      ...heap([-1.3, 0.28, 0.55], 0.36, 0.3, [POMEGRANATE, LEMON], 8),
    ],
  });

const clothStall = (): Solid[] =>
  stall({
    cloth: striped(0.32, COBALT, OCHRE),
    lean: -1,
    // A bolt is placed by its axis, so it lies a radius of 0.062 above what carries it, whereas a
    // pot is placed by its foot. The hanging cloth ends at 1.98 - 1.15 = 0.83, clear of the
    // counter.
    goods: () => [
      pot([-0.74, 0.76, 0.06], 1, COBALT),
      pot([-0.5, 0.75, 0.28], 0.8, TURQUOISE),
      pot([-0.42, 0.76, -0.06], 0.95, TURQUOISE),
      bolt([0.12, 0.82, -0.06], 0.1, dyed(MADDER, 0.06)),
      bolt([0.14, 0.8, 0.14], -0.05, dyed(TURQUOISE, 0.06)),
      bolt([0.12, 0.91, 0.05], 0.2, kilimCloth(0.02)),
      bolt([0.66, 0.81, 0.1], 1.4, dyed(OCHRE, 0.06)),
      sheet(
        5,
        8,
        0.7,
        1.2,
        (u, v) => [0.86 + Math.sin(v * 2) * 0.01, 1.98 - v * 1.15, -0.42 + u * 0.7 + Math.sin(v * 6) * 0.01],
        kilimCloth(0.03),
      ),
      pot([1.3, 0, 0.6], 1.6, ramp("4a2418 8a4a2c c47a48 eab888")),
    ],
  });

/**
 * The rails of the back step 0.035 further behind from 0.64 to 0.82, matching the slant of their
 * posts, which go from -0.15 to -0.25 in z.
 */
const bench = (back: boolean): Solid[] => [
  board([-0.78, 0.44, 0], [0.78, 0.45, 0], 0.36, 0.07, paleWood, { ends: cutWood, up: [0, 1, 0] }),
  ...[-0.6, 0.6].flatMap((x) => [
    board([x, 0, -0.15], [x, 0.42, -0.1], 0.09, 0.09, walnut, { ends: cutWood }),
    board([x, 0, 0.15], [x, 0.42, 0.1], 0.09, 0.09, walnut, { ends: cutWood }),
    ...(back ? [board([x, 0.4, -0.15], [x * 1.03, 0.9, -0.25], 0.07, 0.07, walnut, { ends: cutWood })] : []),
  ]),
  ...(back
    ? [0.64, 0.82].map((y, i) =>
        board([-0.72, y, -0.19 - i * 0.035], [0.72, y + 0.01, -0.19 - i * 0.035], 0.04, 0.13, paleWood, {
          ends: cutWood,
          sag: 0.02,
        }),
      )
    : [
        sheet(
          3,
          6,
          0.4,
          0.72,
          (u, v) => {
            const along = (v - 0.5) * 0.72;
            return [
              0.3 + (u - 0.5) * 0.4,
              0.492 - Math.max(0, Math.abs(along) - 0.19),
              Math.sign(along) * Math.min(0.192, Math.abs(along)),
            ];
          },
          kilimCloth(0.02),
        ),
        pot([-0.4, 0.48, 0], 0.95, TURQUOISE),
      ]),
];

/** Every stalk lies downhill. */
const straw: Substance = (spot, coat) => {
  coat.ramp = STRAW;
  // Scaling u far more than v stretches the patches into narrow streaks along v, which runs down
  // the heap.
  coat.light = 0.5 + patches(spot.u * 46, spot.v * 5, spot.seed) * 0.2 + patches(spot.u * 17, spot.v * 3, 5) * 0.12;
};

const hay = (): Solid[] => [
  turned(profile("0.6 0, 0.64 0.2, 0.56 0.55, 0.36 0.86, 0.12 1.02, 0 1.04"), 12, straw),
  ...[0.4, 1.6, 2.9, 4.1, 5.3].map((turn, i) =>
    place(turned(profile("0.16 0, 0.19 0.1, 0.1 0.24, 0 0.28"), 7, straw), {
      at: [Math.sin(turn) * 0.56, 0, Math.cos(turn) * 0.56],
      scale: 0.85 + (i % 2) * 0.3,
    }),
  ),
  rope("0.5 0 0.42 1, 0.26 0.7 0.32 1, 0.06 1.3 0.24 1", 0.02, 6, walnut),
  ...[-0.07, 0, 0.07].map((x) =>
    rope(`0.06 1.28 0.24 1, ${0.05 + x} 1.36 0.24 1, ${0.03 + x} 1.5 0.21 0.5`, 0.012, 4, metal("iron", 0.08)),
  ),
];

const model = (path: string, texels: number, make: () => readonly Solid[]): Model => ({
  path,
  texels,
  single: true,
  // Solids are made when build is called, and anew for each call, so nothing is shared between
  // models that use the same maker.
  build: () => ({ solids: make() }),
});
const camp = (name: string, texels: number, make: () => readonly Solid[]): Model => ({
  ...model(`torvex-medieval/${name}`, texels, make),
  ending: "gltf",
});
const village = (name: string, texels: number, make: () => readonly Solid[]): Model =>
  model(`ostravine-medieval-village/${name}`, texels, make);

const plainCrate = (): Solid[] => crate(0.86, 0.8, 0.82, false);

/**
 * The barrel and the plain crate each serve two paths. Bench_1 needs the arrow function because
 * `bench` takes an argument, while a maker is called without any.
 */
export const CAMP: readonly Model[] = [
  camp("flag_red", 512, flag),
  camp("weaponrack", 512, weaponRack),
  village("MarketStand_1", 1024, fruitStall),
  village("MarketStand_2", 1024, clothStall),
  village("Bench_1", 512, () => bench(true)),
  village("Hay", 512, hay),
  village("Barrel", 512, barrel),
  model("highlands/Barrel", 512, barrel),
  model("highlands/WoodCrate", 512, plainCrate),
  village("Crate", 512, plainCrate),
];
