/**
 * The models that dress each biome. The layout picks by position in these lists, on client and server alike:
 * their order is part of every map.
 */

import type { BiomeId } from "#shared/protocol/words";

export interface BiomeTheme {
  /** A village has walls, a camp has none. */
  town: "village" | "camp";
  trees: string[];
  rocks: string[];
  /** The trees or columns around the map. */
  border: string;
  /** Leaves of trees that are drawn without a model; 0 to 1. */
  leafFallback: [r: number, g: number, b: number];
  extraTrees: string[];
  dressing: string[];
  townExtras: string[];
  backdrop: string[];
  env: EnvSet;
}

/** What the environment scatter places. Counts are for a map of 280 m or less. */
export interface EnvSet {
  /** Used in turn. */
  landmarks: string[];
  landmarkCount: number;
  rocks: string[];
  rockClusters: number;
  trees: string[];
  treeCount: number;
}

const TOWN_KITS: Record<BiomeTheme["town"], readonly string[]> = {
  village: [
    "hl/Barracks",
    "hl/Hut",
    "hl/TownCenter",
    "hl/WatchTower",
    "hl/Tower",
    "hl/WallMid",
    "hl/Barrel",
    "hl/WoodCrate",
    "ov/Well",
    "ov/MarketStand_2",
    "weaponrack",
    "flag_red",
    "lantern_standing",
  ],
  camp: ["tent", "barrel", "crate_A_big", "weaponrack", "flag_red", "lantern_standing"],
};

const ROCK_MODELS = ["rock_single_A", "rock_single_B", "rock_single_C", "rock_single_D"];

export const BIOME_THEMES: Record<BiomeId, BiomeTheme> = {
  ova: {
    town: "village",
    trees: ["tree_single_A", "tree_single_B", "trees_A_medium", "trees_B_medium"],
    rocks: ROCK_MODELS,
    border: "trees_B_large",
    leafFallback: [0.25, 0.5, 0.22],
    extraTrees: [...numbered("on/CommonTree_", 5), ...numbered("on/BirchTree_", 3)],
    dressing: ["on/Grass", "on/Grass_2", "on/Flowers", "on/Bush_1", "on/BushBerries_1"],
    townExtras: [
      "ov/Well",
      "ov/MarketStand_1",
      "ov/MarketStand_2",
      "ov/Cart",
      "ov/Bench_1",
      "ov/Hay",
      "ov/Barrel",
      "ov/Crate",
    ],
    backdrop: ["hx/mountain_A_grass_trees", "hx/mountain_B_grass", "hx/mountain_C_grass"],
    env: {
      landmarks: [],
      landmarkCount: 0,
      rocks: ["env/lichen"],
      rockClusters: 8,
      trees: ["env/leafy_a", "env/leafy_b"],
      treeCount: 14,
    },
  },
  sonbahar: {
    town: "camp",
    trees: [
      "tree_pine_orange_large",
      "tree_pine_orange_medium",
      "tree_pine_yellow_large",
      "tree_pine_yellow_medium",
      "tree_pine_orange_small",
      "tree_dead_large",
    ],
    rocks: ROCK_MODELS,
    border: "tree_pine_orange_large",
    leafFallback: [0.78, 0.36, 0.12],
    extraTrees: [...numbered("on/CommonTree_Autumn_", 5), ...numbered("on/BirchTree_Autumn_", 3)],
    dressing: ["on/Grass_Short", "on/Bush_2", "on/BushBerries_2"],
    townExtras: ["ov/Bonfire_Lit", "ov/Hay", "ov/Bench_2", "ov/Bags"],
    backdrop: ["hx/mountain_A_grass", "hx/mountain_B"],
    env: {
      landmarks: [],
      landmarkCount: 0,
      rocks: ["env/lichen", "env/rubble"],
      rockClusters: 6,
      trees: ["env/deadfall", "env/dead_c"],
      treeCount: 8,
    },
  },
  vadi: {
    town: "camp",
    trees: [
      "tree_dead_large",
      "tree_dead_medium",
      "tree_dead_small",
      "tree_dead_large_decorated",
      "DeadTree_C",
      "BirchDead",
    ],
    rocks: ["grave_A", "grave_B", "gravestone", "gravemarker_A", "rock_single_B", "rock_single_C"],
    border: "tree_dead_large",
    leafFallback: [0.42, 0.38, 0.48],
    extraTrees: numbered("on/CommonTree_Dead_", 5),
    dressing: ["on/Grass_Short"],
    townExtras: ["ov/Bonfire", "ov/Bags"],
    backdrop: ["hx/mountain_A", "hx/mountain_C"],
    env: {
      landmarks: ["env/crag_c", "env/pillar", "env/spire_a", "env/crag_c"],
      landmarkCount: 4,
      rocks: ["env/lichen", "env/rubble", "env/rock_tall"],
      rockClusters: 10,
      trees: ["env/dead_a", "env/dead_b", "env/dead_c", "env/dead_d", "env/deadfall"],
      treeCount: 30,
    },
  },
  col: {
    town: "camp",
    trees: ["Cactus_A", "Cactus_B", "Cactus_Flowers", "PalmTree_A", "PalmTree_B"],
    rocks: ["Rock_A", "Rock_B", "Rocks_A", "RockLarge_A", "RockLarge_B"],
    border: "PalmTree_B",
    leafFallback: [0.45, 0.6, 0.3],
    extraTrees: [...numbered("on/Cactus_", 5), ...numbered("on/PalmTree_", 4)],
    dressing: ["on/CactusFlower_1", "on/CactusFlowers_2", "on/CactusFlowers_3"],
    townExtras: ["ov/Cart", "ov/Bags", "ov/Barrel"],
    backdrop: ["hx/hill_single_A", "hx/hill_single_B", "hx/hill_single_C", "hx/mountain_B"],
    env: {
      landmarks: ["env/arch", "env/crag_a", "env/spire_a", "env/crag_b", "env/carved_col", "env/spire_b", "env/crag_c"],
      landmarkCount: 7,
      rocks: [
        "env/layered_a",
        "env/layered_b",
        "env/layered_c",
        "env/redrock",
        "env/redrock_s",
        "env/pillar",
        "env/rock_tall",
      ],
      rockClusters: 14,
      trees: ["env/dead_d"],
      treeCount: 8,
    },
  },
  buz: {
    town: "camp",
    trees: ["PineSnow", "BirchSnow", "BirchDeadSnow", "DeadTreeSnow"],
    rocks: ["RockSnow", "Crystal", "CrystalBig", "BushSnow"],
    border: "PineSnow",
    leafFallback: [0.85, 0.9, 0.95],
    extraTrees: [...numbered("on/PineTree_Snow_", 5), ...numbered("on/BirchTree_Snow_", 3)],
    dressing: ["on/Bush_Snow_1", "on/Bush_Snow_2"],
    townExtras: ["ov/Bonfire_Lit", "ov/Crate"],
    backdrop: ["hx/mountain_A", "hx/mountain_B", "hx/mountain_C"],
    env: {
      landmarks: ["env/crag_a", "env/spire_a", "env/crag_a", "env/spire_a", "env/crag_a"],
      landmarkCount: 5,
      rocks: ["env/layered_a", "env/lichen"],
      rockClusters: 9,
      trees: ["env/dead_a", "env/dead_b"],
      treeCount: 10,
    },
  },
  ates: {
    town: "camp",
    trees: ["DeadTree_C", "BirchDead", "tree_dead_large", "tree_dead_medium"],
    rocks: ["Rock_A", "Rock_B", "RockLarge_A", "RockLarge_B", "Rocks_A"],
    border: "tree_dead_large",
    leafFallback: [0.25, 0.12, 0.08],
    extraTrees: numbered("on/CommonTree_Dead_", 3),
    dressing: [],
    townExtras: ["ov/Bonfire_Lit"],
    backdrop: ["hx/mountain_A", "hx/mountain_B", "hx/mountain_C"],
    env: {
      landmarks: ["env/crag_b", "env/spire_b", "env/crag_b", "env/spire_b", "env/crag_b"],
      landmarkCount: 5,
      rocks: ["env/redrock", "env/rock_tall", "env/redrock_s"],
      rockClusters: 9,
      trees: ["env/dead_a", "env/dead_c"],
      treeCount: 14,
    },
  },
  tapinak: {
    town: "camp",
    trees: ["Column", "Statue_Fox", "Statue_Horse", "Statue_Stag", "DeadTree_C"],
    rocks: ["pillar", "gravestone", "Rock_A", "Rock_B"],
    border: "Column",
    leafFallback: [0.3, 0.25, 0.4],
    extraTrees: numbered("on/CommonTree_Dead_", 2),
    dressing: [],
    townExtras: [],
    backdrop: ["hx/mountain_C"],
    env: {
      landmarks: ["env/helmet", "env/carved_col", "env/pillar_rock", "env/carved_col", "env/pillar_rock"],
      landmarkCount: 5,
      rocks: ["env/layered_b", "env/layered_c"],
      rockClusters: 7,
      trees: ["env/dead_c"],
      treeCount: 6,
    },
  },
};

/** The biome that a map is laid out as: an unknown one counts as the plain. */
export function knownBiome(id: string): BiomeId {
  return Object.hasOwn(BIOME_THEMES, id) ? (id as BiomeId) : "ova";
}

export function themeForBiome(id: string): BiomeTheme {
  return BIOME_THEMES[knownBiome(id)];
}

/** Every model that a map needs, each once. Without `fine` the dressing stays away: low quality does not draw it. */
export function themeModelKeys(theme: BiomeTheme, { fine = true }: { fine?: boolean } = {}): string[] {
  return [
    ...new Set([
      ...TOWN_KITS[theme.town],
      ...theme.trees,
      ...theme.rocks,
      theme.border,
      ...theme.extraTrees,
      ...(fine ? theme.dressing : []),
      ...theme.townExtras,
      ...theme.backdrop,
      ...theme.env.landmarks,
      ...theme.env.rocks,
      ...theme.env.trees,
    ]),
  ];
}

function numbered(prefix: string, count: number): string[] {
  return Array.from({ length: count }, (_, i) => `${prefix}${i + 1}`);
}
