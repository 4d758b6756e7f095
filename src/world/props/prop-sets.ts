/** For each land, what stands in the place of the layout's models. */
import type { PlacedModel } from "#shared/collision/model-shapes";
import type { BiomeId } from "#shared/protocol/words";
import type { KitMaterial } from "#world/materials/kit-materials";
import { envPropEntries } from "./env-models";
import { campEntries, LOADED_CART } from "./kits/camp-dressing";
import type { CampPalette } from "./kits/camp-pieces";
import type { KitPose } from "./kits/kit-pose";
import { graveMarker, gravePlot, gravestone, iceCrystalCluster, stoneColumn } from "./kits/stone-pieces";
import { madeEntry, modelEntry, type PropEntry, propPose, spotHash } from "./prop-entries";

/** By model key of the layout. */
export type PropSet = ReadonlyMap<string, PropEntry>;
type Entries = Readonly<Record<string, PropEntry>>;

const ph = (names: string): string[] => names.split(" ").map((name) => `ph/${name}`);
const low = (models: readonly string[]): string[] => models.map((model) => `${model}_low`);
/** One of these, at a share of the laid-out height. */
const any = (names: string, scale = 1): PropEntry => ({ models: ph(names), scale });
const fitted = (names: string): PropEntry => ({ models: ph(names), fit: true });
const trees = (names: string, scale = 1): PropEntry => modelEntry(ph(names), { scale });
const HIDDEN: PropEntry = { models: [], hide: true };
const built = (piece: NonNullable<PropEntry["built"]>): PropEntry => ({ models: [], built: piece });

/** The same entry for prefix + 1, 2, 3 ... */
function numbered(prefix: string, numbers: string, entry: PropEntry): Entries {
  return Object.fromEntries(Array.from(numbers, (number) => [prefix + number, entry]));
}

const AUTUMN_TREES = "tree_oak_autumn tree_wide_autumn tree_slim_autumn";
const MEADOW_TREES = "tree_oak tree_wide tree_slim";
const MEADOW_FERNS = "fern_a fern_d fern_a fern_c";
const FIR_TREES = "tree_fir_a tree_fir_b tree_fir_c";
const GREY_DEAD_TREES = "deadtree_oak_grey deadtree_wide_grey deadtree_slim_grey";
const CHARRED_TREES = "deadtree_oak_charred deadtree_wide_charred deadtree_slim_charred";
const QUIVER_TREES = "quiver_a quiver_b quiver_a";
const QUIVER_TREES_DRY = "quiver_b quiver_dead quiver_b";
const SNOW_BIRCHES = "deadtree_slim_grey deadtree_wide_grey";

/** Low models at the border, where they stand in threes. */
const borderTrees = (names: string, border = low(ph(names))): PropEntry => modelEntry(ph(names), { border });

const MEADOW: Entries = {
  tree_single_A: any("tree_fir_a tree_fir_b tree_oak"),
  tree_single_B: any("tree_fir_b tree_fir_c tree_wide"),
  trees_A_medium: any(`${FIR_TREES} tree_slim`, 0.85),
  trees_B_medium: any(`${FIR_TREES} tree_oak`, 0.85),
  trees_B_large: any("tree_fir_a tree_oak tree_fir_b tree_wide tree_fir_a"),
  ...numbered("on/CommonTree_", "12345", any(MEADOW_TREES)),
  ...numbered("on/BirchTree_", "123", any("tree_slim")),
  rock_single_A: fitted("rock_flat mossrock_1 mossrock_4"),
  rock_single_B: fitted("mossrock_2 mossrock_2 mossrock_5"),
  rock_single_C: fitted("rock_tall mossrock_3 stump"),
  rock_single_D: fitted("mossrock_6 mossrock_2 mossrock_2"),
  "on/Grass": HIDDEN,
  "on/Grass_2": HIDDEN,
  "on/Flowers": any("flowers fern_d", 0.5),
  "on/Bush_1": any("bush fern_a fern_d", 1.1),
  "on/BushBerries_1": any(MEADOW_FERNS, 0.8),
  "hl/Barrel": fitted("barrel"),
  "ov/Barrel": fitted("barrel"),
  "hl/WoodCrate": fitted("crate_a crate_b"),
  "ov/Crate": fitted("crate_b crate_a"),
  "ov/Bench_1": { models: ph("log"), fit: true, scale: 0.5 },
  "ov/Cart": LOADED_CART,
  weaponrack: {
    models: ph("crate_a"),
    scale: 0.38,
    extras: [
      ["ph/lantern", 0, 0, 0.42, 0],
      ["ph/bucket", 0.6, 0.2, 0.36, 0],
    ],
  },
  "ov/Hay": built("hay"),
  flag_red: built("banner"),
  "ov/Well": built("well"),
  "ov/MarketStand_1": built("stall"),
  "ov/MarketStand_2": built("stall"),
  "hl/Hut": built("house"),
  "hl/Barracks": built("longhouse"),
  "hl/TownCenter": built("hall"),
  "hl/Tower": built("tower"),
  "hl/WatchTower": built("watchtower"),
  "hl/WallMid": HIDDEN,
  "hx/mountain_A_grass_trees": any("mossrock_2 rock_tall", 0.35),
  "hx/mountain_B_grass": any("rock_tall mossrock_2", 0.35),
  "hx/mountain_C_grass": any("mossrock_2 mossrock_5", 0.3),
};

const AUTUMN: Entries = {
  tree_pine_orange_large: borderTrees(
    "tree_oak_autumn tree_fir_a_autumn tree_wide_autumn tree_oak_autumn tree_fir_a",
    ph("tree_oak_autumn_low tree_fir_a_autumn_low tree_wide_autumn_low tree_fir_a_low"),
  ),
  tree_pine_orange_medium: trees("tree_slim_autumn tree_fir_b_autumn tree_wide_autumn", 0.95),
  tree_pine_yellow_large: trees("tree_wide_autumn tree_fir_a_autumn tree_oak_autumn"),
  tree_pine_yellow_medium: trees("tree_slim_autumn tree_fir_a tree_fir_b_autumn", 0.95),
  tree_pine_orange_small: trees("tree_fir_a_autumn tree_fir_b_autumn tree_slim_autumn", 0.85),
  tree_dead_large: trees("deadtree_oak_grey"),
  ...numbered("on/CommonTree_Autumn_", "12345", trees(AUTUMN_TREES)),
  ...numbered("on/BirchTree_Autumn_", "13", trees("tree_slim_autumn")),
  "on/BirchTree_Autumn_2": trees("tree_slim_autumn tree_fir_b_autumn"),
  rock_single_A: fitted("boulder mossrock_2 boulder"),
  rock_single_B: fitted("mossrock_b1 mossrock_2 stump_b"),
  rock_single_C: fitted("rock_tall roots_a stump_b"),
  rock_single_D: fitted("mossrock_b1 boulder mossrock_2"),
  "on/Grass_Short": HIDDEN,
  "on/Bush_2": any("shrub_b fern_a shrub_b", 1.1),
  "on/BushBerries_2": any("fern_a shrub_b", 0.85),
  "hx/mountain_A_grass": any("cliff_a cliff_b", 0.42),
  "hx/mountain_B": any("cliff_b cliff_a", 0.42),
};

const DEAD_VALLEY: Entries = {
  tree_dead_large: borderTrees(GREY_DEAD_TREES),
  tree_dead_medium: trees(GREY_DEAD_TREES, 0.9),
  tree_dead_small: trees("deadtree_slim_grey deadtree_wide_grey", 0.8),
  tree_dead_large_decorated: trees("deadtree_oak_grey"),
  DeadTree_C: trees("deadtree_wide_grey deadtree_slim_grey"),
  BirchDead: trees("deadtree_slim_grey", 0.9),
  ...numbered("on/CommonTree_Dead_", "12345", trees(GREY_DEAD_TREES)),
  gravestone: madeEntry(({ kit, p }) => gravestone(kit, graveTilt(p), p.height, 0.42 * p.height, graveMaterial(p))),
  gravemarker_A: madeEntry(({ kit, p }) => graveMarker(kit, graveTilt(p, 0.1), p.height, graveMaterial(p))),
  grave_A: madeEntry(({ kit, p }) =>
    gravePlot(kit, graveTilt(p, 0.05), Math.max(1.1, 1.1 * p.height), graveMaterial(p), false),
  ),
  grave_B: madeEntry(({ kit, p }) =>
    gravePlot(kit, graveTilt(p, 0.04), Math.max(1.1, 1.05 * p.height), "mossyStone", true),
  ),
  rock_single_B: fitted("mossrock_b3 roots_b boulder"),
  rock_single_C: fitted("roots_c deadlog_b mossrock_b4"),
  "on/Grass_Short": any("branches", 0.32),
  "hx/mountain_A": any("cliff_a cliff_b", 0.45),
  "hx/mountain_C": any("cliff_b cliff_a", 0.4),
};

const DESERT: Entries = {
  Cactus_A: trees(QUIVER_TREES_DRY, 0.8),
  Cactus_B: trees("quiver_b quiver_a", 0.75),
  Cactus_Flowers: trees("quiver_b", 0.7),
  PalmTree_A: trees(QUIVER_TREES),
  PalmTree_B: borderTrees(QUIVER_TREES, ph("quiver_a_low quiver_b_low quiver_dead_low")),
  ...numbered("on/Cactus_", "124", trees(QUIVER_TREES_DRY, 0.85)),
  "on/Cactus_3": trees(QUIVER_TREES, 0.8),
  "on/Cactus_5": trees("quiver_dead", 0.9),
  ...numbered("on/PalmTree_", "1234", trees(QUIVER_TREES)),
  Rock_A: fitted("nboulder_02 nboulder_03 nboulder_04 nboulder_05"),
  Rock_B: fitted("nboulder_03 nboulder_05"),
  Rocks_A: fitted("nboulders"),
  RockLarge_A: fitted("nboulders nboulder_02"),
  RockLarge_B: fitted("nboulder_04 nboulder_02"),
  "on/CactusFlower_1": any("succulent rooibos", 0.5),
  "on/CactusFlowers_2": any("rooibos succulent", 0.6),
  "on/CactusFlowers_3": any("succulent", 0.45),
  "hx/hill_single_A": any("ncliff", 0.55),
  "hx/hill_single_B": any("ncliff nboulders", 0.5),
  "hx/hill_single_C": any("ncliff", 0.5),
  "hx/mountain_B": any("ncliff", 0.45),
};

const SNOW: Entries = {
  PineSnow: borderTrees(FIR_TREES),
  BirchSnow: trees(SNOW_BIRCHES, 0.9),
  BirchDeadSnow: trees(SNOW_BIRCHES, 0.85),
  DeadTreeSnow: trees("deadtree_oak_grey deadtree_wide_grey"),
  ...numbered("on/PineTree_Snow_", "12345", trees(FIR_TREES)),
  ...numbered("on/BirchTree_Snow_", "123", trees(SNOW_BIRCHES)),
  RockSnow: fitted("boulder mossrock_b1 rock_tall mossrock_b3"),
  BushSnow: fitted("mossrock_b4 boulder"),
  Crystal: madeEntry(({ kit, p }) => iceCrystalCluster(kit, propPose(p), 1.5 * p.height, 0.418 * p.height)),
  CrystalBig: madeEntry(({ kit, p }) => iceCrystalCluster(kit, propPose(p), 2 * p.height, 0.432 * p.height)),
  "on/Bush_Snow_1": any("shrub_b", 0.7),
  "on/Bush_Snow_2": any("shrub_b branches", 0.4),
  "hx/mountain_A": any("cliff_a cliff_b", 0.5),
  "hx/mountain_B": any("cliff_b cliff_a", 0.5),
  "hx/mountain_C": any("cliff_a", 0.45),
};

const FIRE_LAND: Entries = {
  tree_dead_large: borderTrees(CHARRED_TREES),
  tree_dead_medium: trees(CHARRED_TREES, 0.9),
  DeadTree_C: trees("deadtree_wide_charred deadtree_slim_charred"),
  BirchDead: trees("deadtree_slim_charred", 0.9),
  ...numbered("on/CommonTree_Dead_", "123", trees(CHARRED_TREES)),
  Rock_A: fitted("moonrock_01 moonrock_03 moonrock_05"),
  Rock_B: fitted("moonrock_03 moonrock_05"),
  Rocks_A: fitted("moonrock_01 moonrock_05"),
  RockLarge_A: fitted("moonrock_05 moonrock_01"),
  RockLarge_B: fitted("moonrock_03 rock_tall"),
  "hx/mountain_A": any("cliff_a cliff_b", 0.5),
  "hx/mountain_B": any("cliff_b cliff_a", 0.5),
  "hx/mountain_C": any("cliff_a", 0.45),
};

const TEMPLE: Entries = {
  Column: columnEntry(),
  Statue_Fox: statueEntry("ph/bust", 0.22),
  Statue_Horse: statueEntry("ph/statue", 0.55),
  Statue_Stag: statueEntry("ph/statue", 0.5),
  DeadTree_C: trees(GREY_DEAD_TREES),
  ...numbered("on/CommonTree_Dead_", "12", trees(GREY_DEAD_TREES)),
  pillar: madeEntry(({ kit, p }) =>
    stoneColumn(kit, propPose(p), Math.max(1.6, 1.6 * p.height), Math.max(0.18, 0.1 * p.height), "darkStone", 0.6),
  ),
  gravestone: madeEntry(({ kit, p }) => gravestone(kit, propPose(p), p.height, 0.42 * p.height, "paleStone")),
  Rock_A: fitted("boulder mossrock_b1"),
  Rock_B: fitted("mossrock_b2 boulder"),
  "hx/mountain_C": any("cliff_a cliff_b", 0.5),
};

const PALE_CAMP: CampPalette = { canvas: "canvas", shade: "canvasShade", wood: "wood", banner: "canvasRed" };
const DARK_CAMP: CampPalette = { ...PALE_CAMP, canvas: "canvasDark" };
/** Of every land whose towns are camps. */
const CAMP_PALETTE: ReadonlyMap<string, CampPalette> = new Map([
  ["sonbahar", PALE_CAMP],
  ["vadi", DARK_CAMP],
  ["col", PALE_CAMP],
  ["buz", { ...PALE_CAMP, snow: true }],
  ["ates", { ...DARK_CAMP, wood: "charred" }],
  ["tapinak", DARK_CAMP],
]);

const LANDS: Readonly<Record<BiomeId, Entries>> = {
  ova: MEADOW,
  sonbahar: AUTUMN,
  vadi: DEAD_VALLEY,
  col: DESERT,
  buz: SNOW,
  ates: FIRE_LAND,
  tapinak: TEMPLE,
};

const REAL_PROP_SETS: ReadonlyMap<string, PropSet> = new Map(
  Object.entries(LANDS).map(([biome, land]) => {
    const camp = CAMP_PALETTE.get(biome);
    return [biome, new Map([...Object.entries(land), ...(camp ? campEntries(camp) : []), ...envPropEntries(biome)])];
  }),
);

/** What wells and market stalls are dressed with. */
const SMALL_PROPS = ph("bucket table basket lantern crate_a barrel");

/** Null for an unknown land. */
export function realPropSet(biome: string): PropSet | null {
  return REAL_PROP_SETS.get(biome) ?? null;
}

/** All prop keys to load, among them the keys that have no entry. `fine`: not on low quality. */
export function realPropModelKeys(keys: readonly string[], set: PropSet, fine: boolean): string[] {
  const wanted = new Set<string>();
  const want = (models: readonly string[] = []): void => {
    for (const model of models) wanted.add(model);
  };
  const pieces = keys.map((key) => set.get(key)?.built);
  if (pieces.includes("well") || pieces.includes("stall")) want(SMALL_PROPS);
  if (keys.includes("tent")) want(set.get("campfire")?.uses);
  for (const key of keys) {
    const entry = set.get(key);
    if (!entry || (entry.built && key.startsWith("hl/"))) wanted.add(key); // its footprint is read from this model
    if (!entry) continue;
    want(entry.models);
    want(entry.extras?.map(([model]) => model));
    want(entry.uses);
  }
  if (fine) want(low([...wanted].filter(hasLowVariant)));
  return [...wanted];
}

/** Whether a second, coarser file exists for the distance. */
export function hasLowVariant(key: string): boolean {
  return key.startsWith("ph/") && !/(_low|_bb)$/.test(key) && !/^ph\/(rock|mossrock|stump)/.test(key);
}

/** Every fourth is broken, but none at the border. */
function columnEntry(): PropEntry {
  return madeEntry(({ kit, p }) => {
    const hash = spotHash(p.x, p.z, 3);
    const broken = p.kind !== "border" && hash % 4 === 0 ? 0.3 + (hash % 5) * 0.08 : 0;
    stoneColumn(kit, propPose(p), p.height, 0.46, "paleStone", broken);
  });
}

function statueEntry(model: string, share: number): PropEntry {
  return madeEntry(
    ({ kit, p, place }) => {
      const plinth = p.height * (1 - share);
      const pose = propPose(p);
      kit.box("paleStone", pose, 0, 0, 1.25, 1.25, 0, 0.25);
      kit.box("paleStone", pose, 0, 0, 0.95, 0.95, 0.25, plinth - 0.2);
      kit.box("paleStone", pose, 0, 0, 1.15, 1.15, plinth - 0.2, plinth, { bottom: true });
      place(model, p.x, p.z, p.height * share, p.yaw, { y: plinth });
    },
    [model],
  );
}

/** Old graves lean a little; radians. */
function graveTilt(p: PlacedModel, most = 0.08): KitPose {
  const hash = spotHash(p.x, p.z, 5);
  return {
    ...propPose(p),
    pitch: ((hash % 13) / 12 - 0.5) * most * 2,
    roll: (((hash >> 4) % 11) / 10 - 0.5) * most,
  };
}

function graveMaterial({ x, z }: PlacedModel): KitMaterial {
  return spotHash(x, z, 9) % 3 === 0 ? "mossyStone" : "stone";
}
