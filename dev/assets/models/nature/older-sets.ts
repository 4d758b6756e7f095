/**
 * The older map sets have their own names for trees, stones and hills. Most are families from here under a second name;
 * groves and mountains stand only there.
 */

import { mulberry32 } from "#shared/random/rng";
import { emptyPart } from "../../kit/joinery/crown";
import { crust } from "../../kit/joinery/crust";
import { profile } from "../../kit/joinery/pieces";
import { place, type Solid } from "../../kit/joinery/solid";
import { MOSS } from "../../kit/joinery/substances";
import { tower } from "../../kit/joinery/tower";
import { between } from "../../kit/random";
import type { Vec3 } from "../../kit/vector";
import type { Model } from "../model";
import { BARE_TREES } from "./bare-trees";
import { DESERT_PLANTS } from "./desert-plants";
import { FIR_MODELS } from "./firs";
import { FIELDSTONE, GRAVE } from "./lands";
import { BUSHES, LEAF_TREES } from "./leaf-trees";
import { LOW_PLANTS } from "./low-plants";
import { MOUNTAIN_MODELS } from "./mountains";
import { ROCK_MODELS } from "./rocks";

/**
 * Gives the older sets their models by borrowing from the newer families and adding groves and
 * mountains. KNOWN indexes the families by short name, known() looks one up, and grove()
 * multiplies a borrowed tree into several. SETS pairs a model with the space-separated names it
 * answers to, and OLDER_SETS unfolds those pairs into one Model per name. The tables are filled
 * while the module loads, so the order of these constants matters, but geometry is made only when
 * a build is called.
 */
const KNOWN = new Map(
  [
    ...LEAF_TREES,
    ...FIR_MODELS,
    ...BARE_TREES,
    ...BUSHES,
    ...LOW_PLANTS,
    ...DESERT_PLANTS,
    ...ROCK_MODELS,
    ...MOUNTAIN_MODELS,
  ].map((model) => [model.path.replace("polyhaven/", ""), model]),
);
/**
 * Throws rather than returning undefined. SETS calls it at load, so a family model that loses its
 * name stops the import instead of leaving a gap in a set.
 */
const known = (name: string): Model => {
  const model = KNOWN.get(name);
  if (!model) throw new Error(`No model ${name}`);
  return model;
};

/** Several trees as one model; each stands where its trunk blocks the way, in shares of the model's height. */
function grove(name: string, trunks: string): Model {
  // Looked up when the grove is declared, not when it is built. The spread below also carries over
  // the tree's path, which OLDER_SETS replaces.
  const tree = known(name);
  return {
    ...tree,
    build: () => {
      // The tree is built sparse whatever detail the caller wants, because its solids and leaves
      // are repeated for every trunk, nine times in the larger grove.
      const { solids, leaves } = tree.build(true);
      const part = leaves && emptyPart(leaves.part.material);
      // The highest y among the leaf positions stands for the tree's height; without leaves it is
      // 1. With a height of 6, the trunk "0.14 0.475" stands at x 0.84, z 2.85.
      const height = Math.max(...(leaves?.part.positions.filter((_, i) => i % 3 === 1) ?? [1]));
      const stand = trunks.split(", ").map((trunk, i) => {
        const [x = 0, z = 0] = trunk.split(" ").map(Number);
        return {
          at: [x * height, 0, z * height] as Vec3,
          turn: i * 2.1,
          scale: i === 0 ? 1 : 0.66 + ((i * 0.37) % 0.3),
        };
      });
      // Leaves are merged by hand into one part, while the wood goes through place() with the same
      // pose. Both must turn the same way, or the crowns leave their trunks.
      if (leaves && part) {
        for (const { at, turn, scale } of stand) {
          // Counts the vertices already merged, so it must be read before the pushes below. If one
          // tree has 100 vertices, corner 0 of the second tree becomes 100.
          const first = part.positions.length / 3;
          const moved = (values: readonly number[], size: number, to: Vec3): number[] =>
            values.flatMap((_, i) => {
              // Works on whole x, y, z triples: the first index of a triple yields all three moved
              // values, the other two yield nothing.
              if (i % 3 !== 0) return [];
              const [x, y, z] = values.slice(i, i + 3) as [number, number, number];
              const [sin, cos] = [Math.sin(turn), Math.cos(turn)];
              return [(x * cos + z * sin) * size + to[0], y * size + to[1], (z * cos - x * sin) * size + to[2]];
            });
          part.positions.push(...moved(leaves.part.positions, scale, at));
          // Normals are turned but neither scaled nor shifted, so they keep their length.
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

/** For the horizon: one peak and its shoulders, as high as wide. */
const mountain = (seed: number): Model => ({
  path: "",
  texels: 512,
  material: "mountain",
  build: (sparse) => {
    // Seeded inside build, so every build starts the same sequence. The four peaks share it, and
    // adding or reordering one can change the shape of the others.
    const random = mulberry32(seed);
    const substance = crust({
      beds: [FIELDSTONE, GRAVE],
      grain: 3.4,
      broken: 0.7,
      cover: { colours: MOSS, amount: 0.42 },
    });
    const outline = profile("1.2 0, 0.95 0.2, 0.62 0.5, 0.36 0.78, 0.16 1");
    const rise = (x: number, z: number, radius: number, height: number, k: number): Solid =>
      tower({
        at: [x, 0, z],
        radius,
        height,
        outline,
        beds: sparse ? 3 : 6,
        corners: 7,
        ledge: 0.07,
        // The sideways drift grows with the share: none at 0, at most 0.86 at 1 for the main peak
        // of radius 8.6.
        bow: (share) => [share * radius * between(random, -0.1, 0.1), 0],
        seed: seed + k,
        substance,
        sparse,
      });
    return {
      solids: [rise(0, 0, 8.6, 15, 0), rise(-8, 1.4, 6.2, 9.4, 1), rise(7.4, -1, 6.6, 10.6, 2), rise(2, 5.4, 5, 6, 3)],
    };
  },
});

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
  [known("bush"), "nature/Bush_1 nature/BushBerries_1"],
  [known("flowers"), "nature/Flowers"],
  [known("fern_d"), "nature/Grass nature/Grass_2"],
  [known("rock_flat"), "torvex-medieval/rock_single_A"],
  [known("mossrock_2"), "torvex-medieval/rock_single_B"],
  [known("rock_tall"), "torvex-medieval/rock_single_C"],
  [known("mossrock_6"), "torvex-medieval/rock_single_D"],
  [mountain(5), "hexagon/mountain_A_grass_trees hexagon/mountain_C_grass"],
  [mountain(7), "hexagon/mountain_B_grass"],
];

export const OLDER_SETS: readonly Model[] = SETS.flatMap(([model, names]) =>
  names.split(" ").map((name): Model => {
    // Tested on the short name, before the folder is written out. "hexagon/mountain_B_grass" gets
    // the long folder, the ending gltf and 512 texels; "nature/Bush_1" gets the prefix, glb and at
    // most 256.
    const text = /^(torvex|hexagon)/.test(name);
    const path = name.replace("hexagon/", "torvex-medieval-hexagon/decoration/nature/");
    return {
      ...model,
      path: text ? path : `ostravine-${path}`,
      texels: name.startsWith("hexagon") ? 512 : Math.min(256, model.texels),
      ending: text ? "gltf" : "glb",
      single: true,
      // The sheet is copied before its size is set, so the family model that shares it keeps its
      // own size. A model without leaves stays without.
      build: (sparse) => {
        const { solids, leaves } = model.build(sparse);
        return { solids, leaves: leaves && { ...leaves, sheet: { ...leaves.sheet, size: 512 } } };
      },
    };
  }),
);
