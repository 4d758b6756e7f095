/**
 * The older map sets have their own names for trees, stones and hills. Most are families from here under a second name;
 * palms, groves and mountains stand only there.
 */

import { mulberry32 } from "#shared/random/rng";
import { emptyPart } from "../../kit/joinery/crown";
import { type Cover, crust } from "../../kit/joinery/crust";
import { growFronds } from "../../kit/joinery/fronds";
import { pole, profile, turned } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { bark, dyed, MOSS } from "../../kit/joinery/substances";
import { tower } from "../../kit/joinery/tower";
import { type Ramp, ramp } from "../../kit/paint/palette";
import { between } from "../../kit/random";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { BARE_TREES } from "./bare-trees";
import { DESERT_PLANTS } from "./desert-plants";
import { FIR_MODELS } from "./firs";
import { FIELDSTONE, GRAVE, OCHRE, SAND, SNOW } from "./lands";
import { BUSHES, LEAF_TREES } from "./leaf-trees";
import { LOW_PLANTS } from "./low-plants";
import { ROCK_MODELS } from "./rocks";

const KNOWN = new Map(
  [...LEAF_TREES, ...FIR_MODELS, ...BARE_TREES, ...BUSHES, ...LOW_PLANTS, ...DESERT_PLANTS, ...ROCK_MODELS].map(
    (model) => [model.path.replace("polyhaven/", ""), model],
  ),
);
const known = (name: string): Model => {
  const model = KNOWN.get(name);
  if (!model) throw new Error(`No model ${name}`);
  return model;
};

/** Lies on every leaf, so that the old sets are white without the game's help. */
const FROSTED: Ramp = ramp("5c748c 93a9bf c4d3e0 e6edf3 fbfaf4");

const snowed = (model: Model): Model => ({
  ...model,
  build: (sparse) => {
    const { solids, leaves } = model.build(sparse);
    return { solids, leaves: leaves && { ...leaves, sheet: { ...leaves.sheet, leaves: FROSTED } } };
  },
});

/** Several trees as one model; each stands where its trunk blocks the way, in shares of the model's height. */
function grove(name: string, trunks: string): Model {
  const tree = known(name);
  return {
    ...tree,
    build: () => {
      const { solids, leaves } = tree.build(true);
      const part = leaves && emptyPart(leaves.part.material);
      const height = Math.max(...(leaves?.part.positions.filter((_, i) => i % 3 === 1) ?? [1]));
      const stand = trunks.split(", ").map((trunk, i) => {
        const [x = 0, z = 0] = trunk.split(" ").map(Number);
        return {
          at: [x * height, 0, z * height] as Vec3,
          turn: i * 2.1,
          scale: i === 0 ? 1 : 0.66 + ((i * 0.37) % 0.3),
        };
      });
      if (leaves && part) {
        for (const { at, turn, scale } of stand) {
          const first = part.positions.length / 3;
          const moved = (values: readonly number[], size: number, to: Vec3): number[] =>
            values.flatMap((_, i) => {
              if (i % 3 !== 0) return [];
              const [x, y, z] = values.slice(i, i + 3) as [number, number, number];
              const [sin, cos] = [Math.sin(turn), Math.cos(turn)];
              return [(x * cos + z * sin) * size + to[0], y * size + to[1], (z * cos - x * sin) * size + to[2]];
            });
          part.positions.push(...moved(leaves.part.positions, scale, at));
          part.normals.push(...moved(leaves.part.normals, 1, [0, 0, 0]));
          part.uvs.push(...leaves.part.uvs);
          part.indices.push(...leaves.part.indices.map((corner) => corner + first));
        }
      }
      return {
        solids: stand.flatMap((pose) => solids.map((solid) => place(solid, pose))),
        leaves: leaves && part && { part, sheet: leaves.sheet },
      };
    },
  };
}

/** A date palm leans away from the wind and carries its fruit under the crown. */
const palm = (height: number, lean: number, seed: number): Model => ({
  path: "",
  texels: 256,
  material: "bark_palm",
  build: (sparse) => {
    const top: Vec3 = [lean, height, lean * 0.3];
    const rings = sparse ? [0, 0.3, 1] : [0, 0.06, 0.2, 0.4, 0.6, 0.8, 1];
    const stem = pole(
      rings.map((share, i) => ({
        at: [
          lean * (i === 0 ? (rings[1] as number) : share) ** 2,
          height * share - (i === 0 ? 0.05 : 0),
          lean * 0.3 * share * share,
        ],
        girth: 1.25 - share * 0.5 + 0.7 * Math.exp(-share * 18) + (i % 2) * 0.06,
      })),
      0.2,
      sparse ? 6 : 9,
      bark("4d3326 86603f bc9260 e4c58c"),
      null,
    );
    const part = emptyPart("leafcards_palm");
    const whorl = { at: top, width: 1.2, bends: sparse ? 2 : 4 };
    growFronds(part, { ...whorl, count: sparse ? 6 : 9, length: 2.8, rise: 0.35, end: -1.15, light: 2.2, seed });
    growFronds(part, {
      ...whorl,
      count: sparse ? 4 : 7,
      length: 2.3,
      rise: 0.95,
      end: -0.5,
      light: 0.8,
      seed: seed + 1,
      start: 0.4,
    });
    const dates = [0.4, 2.5, 4.6].map((turn) =>
      place(
        turned(profile("0.04 -0.42, 0.13 -0.3, 0.15 -0.12, 0.04 0"), 6, dyed(ramp("5a2412 a8501e e08f3a ffd27a"))),
        {
          at: [top[0] + Math.cos(turn) * 0.26, top[1] - 0.08, top[2] + Math.sin(turn) * 0.26],
        },
      ),
    );
    return {
      solids: [stem, ...(sparse ? [] : dates)],
      leaves: {
        part,
        sheet: {
          leaves: ramp("243324 3f5a30 6a803c a0a450 d4c46a f2e298"),
          size: 512,
          count: 90,
          length: 0.4,
          width: 0.06,
          form: "frond",
          drawnWith: [1.3, 1.35, 1.2],
          seed: 97,
        },
      },
    };
  },
});

/** For the horizon: one peak and its shoulders, as high as wide. */
const mountain = (seed: number, cover: Cover, stones: readonly Ramp[], peaked: boolean): Model => ({
  path: "",
  texels: 512,
  material: "mountain",
  build: (sparse) => {
    const random = mulberry32(seed);
    const substance = crust({ beds: stones, grain: 3.4, broken: 0.7, cover });
    const outline = profile(
      peaked ? "1.2 0, 0.95 0.2, 0.62 0.5, 0.36 0.78, 0.16 1" : "1.15 0, 1.05 0.25, 0.82 0.6, 0.4 1",
    );
    const rise = (x: number, z: number, radius: number, height: number, k: number): Solid =>
      tower({
        at: [x, 0, z],
        radius,
        height,
        outline,
        beds: sparse ? 3 : 6,
        corners: 7,
        ledge: 0.07,
        bow: (share) => [share * radius * between(random, -0.1, 0.1), 0],
        seed: seed + k,
        substance,
        sparse,
      });
    const high = peaked ? 1 : 0.5;
    return {
      solids: [
        rise(0, 0, 8.6, 15 * high, 0),
        rise(-8, 1.4, 6.2, 9.4 * high, 1),
        rise(7.4, -1, 6.6, 10.6 * high, 2),
        rise(2, 5.4, 5, 6 * high, 3),
      ],
    };
  },
});

const GREY = [FIELDSTONE, GRAVE];
const CAP: Cover = { colours: SNOW, amount: 0.75, above: 0.56 };
const MEADOW: Cover = { colours: MOSS, amount: 0.42 };
const BIRCHES = "nature/BirchTree";
const COMMON = "nature/CommonTree";

/** Folder and name, without `ostravine-`; the torvex sets are read as text files. */
const SETS: readonly (readonly [model: Model, names: string])[] = [
  [known("tree_oak"), `torvex-medieval/tree_single_A ${COMMON}_1 ${COMMON}_4`],
  [known("tree_wide"), `torvex-medieval/tree_single_B ${COMMON}_2 ${COMMON}_5`],
  [known("tree_slim"), `${COMMON}_3 ${BIRCHES}_1 ${BIRCHES}_2 ${BIRCHES}_3`],
  [
    grove(
      "tree_fir_b",
      "0 0.19, 0.339 -0.301, 0.368 0.387, -0.53 -0.104, 0.489 0.025, 0.031 -0.522, -0.491 0.231, 0.074 0.547, -0.238 0.437",
    ),
    "torvex-medieval/trees_A_medium",
  ],
  [
    grove("tree_oak", "0.14 0.475, 0.505 -0.058, -0.48 0.243, 0.067 -0.545, -0.458 -0.29"),
    "torvex-medieval/trees_B_medium torvex-medieval/trees_B_large",
  ],
  [known("tree_oak_autumn"), `${COMMON}_Autumn_1 ${COMMON}_Autumn_4`],
  [known("tree_wide_autumn"), `${COMMON}_Autumn_2 ${COMMON}_Autumn_5`],
  [known("tree_slim_autumn"), `${COMMON}_Autumn_3 ${BIRCHES}_Autumn_1 ${BIRCHES}_Autumn_2 ${BIRCHES}_Autumn_3`],
  [
    known("tree_fir_a_autumn"),
    "torvex-halloween-bits/tree_pine_orange_large torvex-halloween-bits/tree_pine_yellow_large",
  ],
  [
    known("tree_fir_b_autumn"),
    "torvex-halloween-bits/tree_pine_orange_medium torvex-halloween-bits/tree_pine_orange_small torvex-halloween-bits/tree_pine_yellow_medium",
  ],
  [
    known("deadtree_oak_grey"),
    `torvex-halloween-bits/tree_dead_large torvex-halloween-bits/tree_dead_large_decorated environment/DeadTreeSnow ${COMMON}_Dead_1 ${COMMON}_Dead_4`,
  ],
  [
    known("deadtree_wide_grey"),
    `torvex-halloween-bits/tree_dead_medium environment/DeadTree_C ${COMMON}_Dead_2 ${COMMON}_Dead_5`,
  ],
  [
    known("deadtree_slim_grey"),
    `torvex-halloween-bits/tree_dead_small environment/BirchDead environment/BirchDeadSnow ${COMMON}_Dead_3`,
  ],
  [snowed(known("tree_fir_a")), "environment/PineSnow nature/PineTree_Snow_1 nature/PineTree_Snow_4"],
  [snowed(known("tree_fir_b")), "nature/PineTree_Snow_2 nature/PineTree_Snow_5"],
  [snowed(known("tree_fir_c")), "nature/PineTree_Snow_3"],
  [snowed(known("tree_slim")), `environment/BirchSnow ${BIRCHES}_Snow_1 ${BIRCHES}_Snow_2 ${BIRCHES}_Snow_3`],
  [palm(4.6, 0.9, 3), "environment/PalmTree_A nature/PalmTree_1 nature/PalmTree_3"],
  [palm(3.6, -0.5, 8), "environment/PalmTree_B nature/PalmTree_2 nature/PalmTree_4"],
  [known("bush"), "nature/Bush_1 nature/BushBerries_1"],
  [known("shrub_b"), "nature/Bush_2 nature/BushBerries_2"],
  [snowed(known("bush")), "environment/BushSnow nature/Bush_Snow_1 nature/Bush_Snow_2"],
  [known("flowers"), "nature/Flowers"],
  [known("fern_d"), "nature/Grass nature/Grass_2 nature/Grass_Short"],
  [known("rock_flat"), "torvex-medieval/rock_single_A environment/Rocks_A"],
  [known("mossrock_2"), "torvex-medieval/rock_single_B"],
  [known("rock_tall"), "torvex-medieval/rock_single_C"],
  [known("mossrock_6"), "torvex-medieval/rock_single_D"],
  [known("nboulder_02"), "environment/Rock_A environment/RockLarge_A"],
  [known("nboulder_04"), "environment/Rock_B environment/RockLarge_B"],
  [known("boulder"), "environment/RockSnow"],
  [mountain(3, CAP, GREY, true), "hexagon/mountain_A hexagon/mountain_C"],
  [mountain(9, CAP, GREY, true), "hexagon/mountain_B"],
  [mountain(5, MEADOW, GREY, true), "hexagon/mountain_A_grass hexagon/mountain_A_grass_trees hexagon/mountain_C_grass"],
  [mountain(7, MEADOW, GREY, true), "hexagon/mountain_B_grass"],
  [
    mountain(11, { colours: SAND, amount: 0.34 }, [OCHRE], false),
    "hexagon/hill_single_A hexagon/hill_single_B hexagon/hill_single_C",
  ],
];

export const OLDER_SETS: readonly Model[] = SETS.flatMap(([model, names]) =>
  names.split(" ").map((name): Model => {
    const text = /^(torvex|hexagon)/.test(name);
    const path = name.replace("hexagon/", "torvex-medieval-hexagon/decoration/nature/");
    return {
      ...model,
      path: text ? path : `ostravine-${path}`,
      texels: name.startsWith("hexagon") ? 512 : Math.min(256, model.texels),
      ending: text ? "gltf" : "glb",
      single: true,
      build: (sparse) => {
        const { solids, leaves } = model.build(sparse);
        return { solids, leaves: leaves && { ...leaves, sheet: { ...leaves.sheet, size: 512 } } };
      },
    };
  }),
);
