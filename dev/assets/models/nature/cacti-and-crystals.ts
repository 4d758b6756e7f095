/** Plants and stones of the older map sets, which still go by their own names there. */

import { mulberry32 } from "#shared/random/rng";
import { pole, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { settled } from "../../kit/joinery/stone";
import { dyed, patches, type Substance, worn } from "../../kit/joinery/substances";
import { tower } from "../../kit/joinery/tower";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import { add, type Vec3 } from "../../kit/vector";
import type { Model } from "../model";

const SKIN = ramp("1d3a34 2f6150 5b8d60 98b26c dcd690");
const BLOSSOM = dyed(ramp("6e1636 b8325a e8738a ffc9b0"));
const FIG = dyed(ramp("5a1218 a32a2a e2603a ffb26a"));

/** Ribs with a pale line of thorns on each: `count` round the stem. */
const ribbed =
  (count: number, girth: number): Substance =>
  (spot, coat) => {
    const place = (spot.u / girth) * count;
    const rib = Math.abs(place - Math.round(place)) * 2;
    const thorn = rib < 0.16 && Math.sin(spot.v * 42) > 0.55;
    coat.ramp = SKIN;
    coat.light = thorn ? 0.98 : 0.62 - rib * 0.34 + patches(spot.u * 6, spot.v * 3, spot.seed) * 0.07;
  };

function stem(line: readonly Vec3[], radius: number, sparse: boolean): Solid {
  const last = line.length - 1;
  const end = line[last] as Vec3;
  const before = line[last - 1] as Vec3;
  const spine = line.map((at, i) => ({ at, girth: i === 0 ? 0.86 : 1 }));
  const tip = add(end, [(end[0] - before[0]) * 0.1, radius * 0.5, (end[2] - before[2]) * 0.1]);
  return pole(
    [...spine, { at: add(end, [0, radius * 0.34, 0]), girth: 0.74 }, { at: tip, girth: 0.12 }],
    radius,
    sparse ? 6 : 10,
    ribbed(10, Math.PI * 2 * radius),
    null,
  );
}

const flower = (at: Vec3, size: number): Solid =>
  place(turned(profile("0.02 0, 0.07 0.05, 0.12 0.09, 0.05 0.06, 0 0.08"), 7, BLOSSOM), { at, scale: size });

/** A pillar that has raised its arms: the sign of the far desert. */
const column = (sparse: boolean): Solid[] => [
  stem(
    [
      [0, -0.05, 0],
      [0.02, 1.2, 0],
      [0.08, 2.9, 0.04],
    ],
    0.3,
    sparse,
  ),
  stem(
    [
      [0.1, 1.05, 0],
      [0.62, 1.12, 0.06],
      [0.74, 1.45, 0.08],
      [0.72, 2.3, 0.1],
    ],
    0.19,
    sparse,
  ),
  stem(
    [
      [-0.1, 1.5, 0],
      [-0.52, 1.54, -0.08],
      [-0.62, 1.8, -0.1],
      [-0.6, 2.25, -0.1],
    ],
    0.16,
    sparse,
  ),
  flower([0.08, 3.02, 0.04], 1.4),
  flower([0.72, 2.38, 0.1], 1.1),
];

/** Flat ears, each grown from the rim of another, with red figs along the edge. */
function prickly(sparse: boolean): Solid[] {
  const solids: Solid[] = [];
  const random = mulberry32(5);
  const ear = (foot: Vec3, lean: number, turn: number, size: number, depth: number): void => {
    const disc = turned(
      profile("0.05 0, 0.3 0.2, 0.36 0.5, 0.27 0.78, 0.1 0.9, 0 0.92"),
      sparse ? 7 : 10,
      ribbed(12, 2.2),
    );
    solids.push(place(disc, { at: foot, turn, roll: lean, scale: [size, size, size * 0.34] }));
    const rim = (angle: number, reach: number): Vec3 => {
      const [x, y] = [Math.sin(angle) * 0.34 * size * reach, (0.5 + Math.cos(angle) * 0.4 * reach) * size];
      const along = x * Math.cos(lean) - y * Math.sin(lean);
      return [
        foot[0] + along * Math.cos(turn),
        foot[1] + x * Math.sin(lean) + y * Math.cos(lean),
        foot[2] - along * Math.sin(turn),
      ];
    };
    if (depth === 0) {
      for (const angle of [-0.6, 0.1, 0.75])
        solids.push(
          place(turned(profile("0.02 0, 0.055 0.05, 0.05 0.11, 0 0.13"), 5, FIG), {
            at: rim(angle, 0.98),
            roll: lean - angle,
          }),
        );
      return;
    }
    for (const angle of [-0.8, 0.72])
      ear(
        rim(angle, 0.9),
        lean - angle * 0.8,
        turn + between(random, -0.5, 0.5),
        size * between(random, 0.72, 0.86),
        depth - 1,
      );
  };
  ear([0, -0.04, 0], 0.05, 0.2, 1, 2);
  ear([0.45, -0.04, 0.3], -0.25, 1.2, 0.72, 1);
  return solids;
}

const ball = (at: Vec3, size: number, sparse: boolean): Solid[] => [
  place(
    turned(profile("0.26 -0.03, 0.4 0.14, 0.43 0.34, 0.3 0.56, 0.12 0.62, 0 0.6"), sparse ? 8 : 12, ribbed(12, 2.7)),
    { at, scale: size },
  ),
  ...[0, 2.1, 4.2].map((turn) =>
    flower([at[0] + Math.cos(turn) * 0.1 * size, 0.57 * size, at[2] + Math.sin(turn) * 0.1 * size], size),
  ),
];

const balls = (sparse: boolean): Solid[] => [
  ...ball([0, 0, 0], 1, sparse),
  ...ball([0.6, 0, 0.22], 0.62, sparse),
  ...ball([-0.36, 0, 0.5], 0.46, sparse),
];

/** Frozen light: pale where it is thin, and a little of it its own. */
const ice = (colours: Ramp): Substance => {
  return (spot, coat) => {
    coat.ramp = colours;
    coat.light =
      0.3 + spot.rise * 0.5 + patches(spot.u * 5, spot.v * 2, spot.seed) * 0.14 + worn(spot.inside, 0.07) * 0.3;
    coat.roughness = 0.3;
    coat.glow = 0.16;
  };
};
const ICE = ice(ramp("1d2f66 3767a8 6fb1d6 bfe6ea f8fdf4"));

const crystals =
  (count: number, tall: number): ((sparse: boolean) => Solid[]) =>
  (sparse) =>
    Array.from({ length: count }, (_, i) => {
      const turn = i * 2.4;
      const out = i === 0 ? 0 : 0.24 + 0.1 * i ** 0.6;
      const height = tall * (i === 0 ? 1 : 0.72 - i * 0.075);
      const radius = 0.1 + height * 0.11;
      const spar = [
        tower({
          radius,
          height: height * 0.74,
          outline: profile("0.82 0, 1.1 1"),
          beds: 1,
          ledge: 0.012,
          seed: i + 3,
          substance: ICE,
          sparse,
        }),
        tower({
          at: [0, height * 0.72, 0],
          radius,
          height: height * 0.28,
          outline: profile("1.1 0, 0.1 1"),
          beds: 1,
          ledge: 0.012,
          seed: i + 3,
          substance: ICE,
          sparse,
        }),
      ];
      const lean = i === 0 ? 0.06 : 0.3 + (i % 3) * 0.1;
      return spar.map((piece) =>
        place(piece, { at: [Math.cos(turn) * out, -0.05, Math.sin(turn) * out], turn: -turn, roll: -lean }),
      );
    }).flat();

const SHAPES: readonly { build: (sparse: boolean) => Solid[]; names: readonly string[] }[] = [
  { build: column, names: ["nature/Cactus_1", "nature/Cactus_2", "environment/Cactus_A"] },
  { build: prickly, names: ["nature/Cactus_3", "nature/Cactus_4", "environment/Cactus_B"] },
  {
    build: balls,
    names: ["nature/Cactus_5", "nature/CactusFlower_1", "nature/CactusFlowers_2", "environment/Cactus_Flowers"],
  },
  { build: crystals(6, 1.3), names: ["environment/Crystal"] },
  { build: crystals(8, 2), names: ["environment/CrystalBig"] },
];

export const CACTI_AND_CRYSTALS: readonly Model[] = SHAPES.flatMap(({ build, names }) =>
  names.map((name) => ({
    path: `ostravine-${name}`,
    texels: 256,
    single: true,
    material: name.includes("Crystal") ? "crystal" : "cactus",
    build: (sparse: boolean) => ({ solids: settled(build(sparse)) }),
  })),
);
