/** The desert's wall of rock, and the basalt columns of the land of fire: towers that stand shoulder to shoulder. */

import { mulberry32 } from "#shared/random/rng";
import { crust } from "../../kit/joinery/crust";
import { profile } from "../../kit/joinery/pieces";
import type { Solid } from "../../kit/joinery/solid";
import { tower } from "../../kit/joinery/tower";
import { between } from "../../kit/random";
import type { Model } from "../model";
import { BASALT, desertBeds } from "./lands";

const desertCliff: Model = {
  path: "polyhaven/ncliff",
  texels: 1024,
  material: "rock",
  build: (sparse) => {
    const random = mulberry32(14);
    const substance = crust(desertBeds(1.6));
    return {
      solids: [5.4, 9.2, 10, 9.6, 6.2].map((height, i) =>
        tower({
          at: [(i - 2) * 4.3 + between(random, -0.5, 0.5), 0, between(random, -1.3, 1.3)],
          radius: 2.9,
          height,
          outline: profile("1.3 0, 1.04 0.24, 0.98 0.6, 1.04 0.82, 0.92 1"),
          beds: sparse ? 2 : 5,
          corners: 5,
          ledge: 0.12,
          tilt: 0.08,
          plan: [1.12, 0.92],
          seed: 14 + i * 5,
          substance,
          sparse,
        }),
      ),
    };
  },
};

/** Lava that cooled slowly and cracked into six-sided pillars. */
function columns(sparse: boolean): Solid[] {
  const substance = crust({ beds: [BASALT], grain: 0.5, fire: 0.55 });
  const heights = [1.5, 1.15, 1.28, 0.78, 0.92, 0.5, 0.34, 0.62, 0.4, 0.25];
  return heights.map((height, i) => {
    const [x, z] = [
      [0, 0],
      [0.36, 0.1],
      [-0.16, 0.34],
      [0.22, 0.44],
      [-0.36, -0.02],
      [0.72, 0.2],
      [0.56, 0.54],
      [-0.52, 0.34],
      [-0.32, 0.68],
      [0.04, 0.78],
    ][i] as [number, number];
    return tower({
      at: [x, 0, z - 0.25],
      radius: 0.22,
      height,
      outline: profile("1 0, 1 1"),
      beds: 1,
      corners: 6,
      ledge: 0.03,
      bow: (share) => [share * height * 0.07, -share * height * 0.05],
      seed: 50 + i,
      substance,
      sparse,
    });
  });
}

export const CLIFF_MODELS: readonly Model[] = [
  desertCliff,
  {
    path: "polyhaven/moonrock_01",
    texels: 512,
    material: "moonrock",
    build: (sparse) => ({ solids: columns(sparse) }),
  },
];
