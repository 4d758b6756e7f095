/** Every file that the game asks for, and what it expects to find inside. */

import { AMBIENCE_CONFIG, MUSIC_CONFIG } from "#audio/music-tracks";
import { SOUND_TABLE } from "#audio/sound-table";
import { resolvePropPath } from "#entities/models/prop-paths";
import { type ModelSources, modelKeys } from "#session/load-models";
import type { BiomeId } from "#shared/protocol/words";
import { FLAG_CODES } from "#shared/social/flags";
import { ITEMS } from "../../server/content/items/catalogue";
import { mapInfo } from "../../server/content/map-info";
import { MAPS } from "../../server/content/maps/maps";
import { SKILLS } from "../../server/content/skills";

export interface ModelNeeds {
  clips?: readonly string[];
  /** Has a clip for everything that monsters do, under any of the names that the game accepts. */
  fights?: boolean;
  nodes?: readonly string[];
  materials?: readonly string[];
  /** Metres from the lowest to the highest point. */
  height?: number;
  /** Metres along x, y and z. */
  extents?: readonly [x: number, y: number, z: number];
  /** Hands whose fingers the game closes. */
  fists?: readonly ("r" | "l")[];
  /** The node below which a rider sits. */
  seat?: boolean;
  /** Its meshes are levels of detail: each one is the whole thing. */
  levels?: boolean;
  /** Something on it shines by itself. */
  glows?: boolean;
  /** Stands on the ground, at its own middle. */
  stands?: boolean;
}

export interface PictureNeeds {
  width: number;
  height: number;
}

export interface Wanted {
  path: string;
  model?: ModelNeeds;
  picture?: PictureNeeds;
  sound?: boolean;
}

const words = (text: string): readonly string[] => text.trim().split(/\s+/);
const withLow = (path: string): readonly string[] => [path, path.replace(/(\.\w+)$/, "_low$1")];
const models = (paths: readonly string[], model: ModelNeeds = {}): readonly Wanted[] =>
  paths.map((path) => ({ path: `assets/${path}`, model }));
const pictures = (paths: readonly string[], picture?: PictureNeeds): readonly Wanted[] =>
  paths.map((path) => ({ path, ...(picture ? { picture } : {}) }));

// ---- people

const BONES = words(`pelvis spine_01 spine_02 neck_01 Head clavicle_l clavicle_r upperarm_l upperarm_r lowerarm_l
  lowerarm_r hand_l hand_r thigh_l thigh_r calf_l calf_r foot_l foot_r`);
const HANDY = [...BONES, "handslot.l", "handslot.r"];

const STEPS = {
  warrior: [1, 10, 20, 30, 50, 80],
  assassin: [1, 10, 20, 30, 50, 80],
  mage: [1, 23, 34, 47, 61, 75, 90],
};

const EVERYBODY =
  words(`Idle Running_A Death_A Hit_A Hit_B Sit_Chair_Idle Cheer Emote_Wave Emote_Yes Emote_No Emote_Kneel
  Emote_Dance Emote_Crouch Emote_Talk Emote_FoldArms 2H_Melee_Attack_Spin`);
const CLASS_CLIPS: Readonly<Record<string, readonly string[]>> = {
  warrior: words(`1H_Melee_Attack_Slice_Diagonal 1H_Melee_Attack_Slice_Horizontal 1H_Melee_Attack_Chop
    2H_Melee_Attack_Chop 1H_Melee_Attack_Jump_Chop`),
  assassin: words(`Dualwield_Basic_Stab Dualwield_Basic_Slice Dualwield_Basic_Cut 1H_Melee_Attack_Stab
    Dualwield_Melee_Attack_Slice 2H_Melee_Attack_Spinning Dodge_Forward`),
  mage: words(`Staff_Basic_Cast_A Staff_Basic_Cast_B Staff_Cast_Forward Staff_Cast_Slam Staff_Cast_Up Staff_Ride_Cast`),
};
const MONSTER_CLIPS = words("zombie caster sword brute").flatMap((style) =>
  words(
    `Idle ${style === "caster" ? "Walking_A" : "Running_A"} Death_A 1H_Melee_Attack_Chop 1H_Melee_Attack_Slice_Diagonal Hit_A Hit_B Spellcast_Shoot`,
  ).map((clip) => `${style}|${clip}`),
);

const PEOPLE: readonly Wanted[] = [
  ...Object.entries(STEPS).flatMap(([who, steps]) => [
    ...steps.flatMap((step) =>
      models(withLow(`meshy-${who}/${who}_lvl${who === "warrior" && step === 10 ? "10a" : step}.glb`), {
        nodes: HANDY,
        height: 1.7,
        fists: who === "mage" ? ["r"] : ["r", "l"],
      }),
    ),
    ...models([`meshy-${who}/${who}_anims.glb`], { nodes: BONES, clips: [...EVERYBODY, ...CLASS_CLIPS[who]!] }),
  ]),
  ...models(
    words("smith merchant vendor guard teleporter").flatMap((name) => withLow(`meshy-npc/npc_${name}.glb`)),
    { height: 1.75, clips: ["Idle"] },
  ),
  ...models(
    words(`ch05 ch30 ch40 ch50 demon goblin heraklios maw mutant nightshade pumpkinhulk skeletonzombie vampire
      warrok`).flatMap((name) => withLow(`mixamo-monsters/${name}.glb`)),
    { nodes: HANDY, height: 1.7 },
  ),
  ...models(["mixamo-monsters/monster_anims.glb"], { nodes: BONES, clips: MONSTER_CLIPS }),
  ...models(["torvex-skeletons/Skeleton_Minion.glb"], { fights: true, height: 1.7 }),
];

// ---- animals

const RIDDEN: ModelNeeds = { clips: words("Idle Idle2 Run Gallop"), nodes: ["Bip003-Spine1"], seat: true };

const ANIMALS: readonly Wanted[] = [
  ...models([...withLow("vip-horses/horse1.glb"), ...withLow("vip-horses/horse2.glb")], { ...RIDDEN, height: 2.211 }),
  ...models(withLow("vip-horses/horse3.glb"), { ...RIDDEN, height: 2.224 }),
  ...pictures(
    words("horse1_c2 horse1_c3 horse1_c4 horse2_c2 horse2_c3 horse3_c2 horse3_kor").flatMap((coat) =>
      withLow(`assets/vip-horses/${coat}.jpg`),
    ),
  ),
  ...models(
    words("scorpion spider snake lizard hound").flatMap((name) => withLow(`creatures/${name}.glb`)),
    { fights: true },
  ),
  ...models(withLow("creatures/beast.glb"), { fights: true, clips: ["Spellcast_Shoot"] }),
  ...models(withLow("creatures/dragon.glb"), {
    fights: true,
    clips: ["Spellcast_Shoot"],
    nodes: ["ValveBipedBip01_Jaw"],
    materials: ["membrane"],
  }),
  ...models(
    words("civciv tavsan tilki kedi baykus ejder").map((name) => `pets/${name}.glb`),
    { clips: words("Idle Idle2 Walk Jump") },
  ),
];

// ---- things

const HELD: readonly Wanted[] = [
  ...models(
    words(`trevo-fantasy-weapons/knights_longsword trevo-fantasy-weapons/falchion trevo-fantasy-weapons/highland_claymore
      trevo-fantasy-weapons/orcish_cleaver trevo-fantasy-weapons/crystal_greatsword trevo-fantasy-weapons/rogues_dagger
      trevo-fantasy-weapons/jeweled_dagger trevo-fantasy-weapons/elven_leaf_blade belmund-fantasy-weapons/pirate_cutlass
      belmund-fantasy-weapons/shadowfang_dagger lp-weapon-pack/sword_1 lp-weapon-pack/sword_2`).map(
      (path) => `${path}.glb`,
    ),
  ),
  ...models(Array.from({ length: 11 }, (_, i) => withLow(`vip-knives/knife_${i + 1}.glb`)).flat()),
  ...models(
    words(`runovar aetherion eldergrove_verdant eldergrove_ember eldergrove_frost runebane astravor voidspire astralyn
      astralscepter`).flatMap((name) => withLow(`mage-staffs/${name}.glb`)),
  ),
  ...models(
    words("round square badge spikes").flatMap((name) =>
      ["", "_color"].map((end) => `torvex-adventurers-extra/weapons/shield_${name}${end}.gltf`),
    ),
  ),
  ...models(words("A B").map((name) => `torvex-skeletons-extra/weapons/Skeleton_Shield_Large_${name}.gltf`)),
];

const FOUND: readonly Wanted[] = [
  ...models(Array.from({ length: 10 }, (_, i) => `rings/ring_${String(i + 1).padStart(2, "0")}.glb`)),
  ...models(Array.from({ length: 5 }, (_, i) => `fantasy-items/book_0${i + 1}.glb`)),
  ...models(
    words("01 02 03 04 05 06 07 08 10 09_grey 09_gold").map((name) => `fantasy-items/rune_${name}.glb`),
    { glows: true },
  ),
  ...models(withLow("fantasy-props/chest.glb"), { stands: true }),
  ...models(
    words("wisdom fire power nature").flatMap((rune) =>
      [1, 2, 3].flatMap((variant) => withLow(`vip-runestones/${rune}_${variant}.glb`)),
    ),
    { glows: true, levels: true }, // their feet reach into the ground: they stand on slopes
  ),
];

const PROPS: readonly Wanted[] = [
  ...models(
    words(`tree_fir_a tree_fir_b tree_fir_c tree_fir_a_autumn tree_fir_b_autumn tree_oak tree_wide tree_slim
      tree_oak_autumn tree_wide_autumn tree_slim_autumn deadtree_oak_grey deadtree_oak_charred deadtree_wide_grey
      deadtree_wide_charred deadtree_slim_grey deadtree_slim_charred quiver_a quiver_b quiver_dead bush fern_a fern_c
      fern_d flowers shrub_b succulent rooibos branches rock_flat rock_tall boulder mossrock_1 mossrock_2 mossrock_3
      mossrock_4 mossrock_5 mossrock_6 mossrock_b1 mossrock_b2 mossrock_b3 mossrock_b4 nboulder_02 nboulder_03
      nboulder_04 nboulder_05 nboulders moonrock_01 moonrock_03 moonrock_05 cliff_a cliff_b ncliff stump stump_b roots_a
      roots_b roots_c deadlog_b log bucket table basket lantern crate_a crate_b barrel barrel_half axe shield fire_pit
      candelabra candles bust statue`).flatMap((name) => withLow(`polyhaven/${name}.glb`)),
  ),
  ...models(
    words(`arch crag_a crag_a_snow crag_b crag_b_charred crag_c spire_a spire_a_snow spire_b spire_b_charred carved_col
      pillar rock_tall layered_a layered_a_snow layered_b layered_c pillar_rock redrock redrock_charred redrock_s lichen
      lichen_snow rubble helmet dead_a dead_a_charred dead_b dead_c dead_c_charred dead_d deadfall leafy_a
      leafy_b`).flatMap((name) => withLow(`envpack/env_${name}.glb`)),
  ),
  ...Object.entries({
    candle_group_a: [0.304, 0.55, 0.382],
    candle_group_b: [0.3, 0.337, 0.339],
    candle_group_c: [0.409, 0.178, 0.337],
    chandelier_d: [2.98, 2.686, 3.121],
    chest_a: [0.788, 0.852, 1.359],
    chest_b: [1.265, 1.304, 1.359],
    coffin_a: [2.896, 0.677, 1.351],
    coffin_b: [2.898, 0.574, 1.351],
    column_b: [1.348, 4.067, 1.347],
    statue: [1.635, 2.018, 2.641],
    door_double: [0.697, 4.595, 3.13],
  } satisfies Record<string, readonly [number, number, number]>).flatMap(([name, extents]) =>
    models([`fantasy-props/${name}.glb`], { extents: extents as [number, number, number], stands: true }).concat(
      models([`fantasy-props/${name}_low.glb`], { stands: true }),
    ),
  ),
  ...models(words("Barracks Hut TownCenter Tower WatchTower").map((name) => `highlands/${name}.glb`)),
  ...models(["torvex-halloween-bits/lantern_standing.gltf"], { stands: true }),
  ...models(withLow("portal/old_portal.glb"), { stands: true }),
];

// ---- surfaces, skies, effects

const spells = (names: string, width: number, height = width, grey = false) =>
  words(names).map((name) => ({ name, grey, width, height }));
const SPELLS = [
  ...spells("glow_ball", 128, 128, true),
  ...spells("flare ring_thin ring_wave ring_spiky frost ground_crack fire_crack", 256, 256, true),
  ...spells("star", 64, 64, true),
  ...spells("rune_glyph smoke", 128),
  ...spells("spike_burst burst_rays crescent vortex x_slash shadow_4x4", 256),
  ...spells("circle_arcane circle_fire circle_ice circle_blood", 512),
  ...spells("wind_strip", 256, 128),
  ...spells("streak slash_strip2", 256, 64),
  ...spells("beam_red", 128, 256, true),
  ...spells("lightning_4x1", 512, 512, true),
  ...spells("electro_1x4", 512, 256, true),
  ...spells("electric_splat_2x2 blood_2x2 ice_shards_2x2 fire_4x4", 256, 256, true),
  ...spells("explosion_3x3", 384, 384, true),
];

const surfaces = (folder: string, names: string, maps: string, ending = "jpg"): readonly Wanted[] =>
  pictures(words(names).flatMap((name) => words(maps).map((map) => `assets/${folder}/${name}_${map}.${ending}`)));

const SKIES = words(`kloofendal_48d_partly_cloudy_puresky drackenstein_quarry_puresky kloppenheim_01_puresky
  kloofendal_43d_clear_puresky belfast_sunset_puresky kloppenheim_02_puresky`);

const PAINTED: readonly Wanted[] = [
  ...surfaces(
    "polyhaven-ground",
    `leafy_grass forrest_ground_01 aerial_rocks_02 cobblestone_floor_05 rocky_trail_02 forest_floor leaves_forest_ground
      dry_decay_leaves forest_ground_04 rock_ground grey_stone_path gray_rocks gravelly_sand dry_ground_rocks
      dry_ground_01 mud_cracked_dry_03 snow_02 snow_03 burned_ground_01 dark_rock volcanic_rock_tiles
      monastery_stone_floor`,
    "Color NormalGL",
  ),
  ...surfaces("envpack-ground", "env_ground_a env_sand env_rockground", "Color NormalGL", "webp"),
  ...surfaces("ambientcg-ground", "Lava004", "Color NormalGL Emission"),
  ...surfaces("ambientcg-ground", "Ice003", "Color"),
  ...surfaces(
    "polyhaven-surfaces",
    `castle_wall_varriation plastered_stone_wall medieval_wood thatch_roof_angled roof_slates_02 weathered_planks
      quatrefoil_jacquard_fabric hessian_380 mossy_stone_wall rock_boulder_dry monastery_stone_floor snow_02 dark_rock
      dark_rock_02 rock_wall_08 rock_tile_floor rock_face_03`,
    "Color NormalGL ARM",
  ),
  ...surfaces("loot", "gold", "Color ORM NormalGL"),
  ...surfaces("loot", "leather", "Color NormalGL ARM"),
  ...pictures(["assets/polyhaven/grass_cards.webp"], { width: 1024, height: 512 }),
  ...pictures(["assets/polyhaven/grass_cards_low.webp"], { width: 512, height: 256 }),
  ...pictures(words("mordor_door mordor_door_low mordor_door_normal").map((name) => `assets/vip-door/${name}.jpg`)),
  ...pictures(["assets/portal/portal_surface.jpg"]),
  ...SKIES.flatMap((sky) => [
    ...pictures([`assets/polyhaven-sky/${sky}_2k.jpg`], { width: 2048, height: 1024 }),
    ...pictures([`assets/polyhaven-sky/${sky}_1k.jpg`], { width: 1024, height: 512 }),
  ]),
  ...[...SKIES, "snow_field_puresky"].map((sky) => ({ path: `assets/polyhaven-sky/${sky}.hdr` })),
  ...pictures(
    words("DaySkyHDRI072B DaySkyHDRI069A EveningSkyHDRI049B NightEnvironmentHDRI011").map(
      (sky) => `assets/ambientcg-sky/${sky}.jpg`,
    ),
    { width: 1024, height: 512 },
  ),
  ...pictures(
    words(`light_01 flare_01 star_01 star_04 star_06 muzzle_02 spark_01 spark_04 spark_05 magic_01 magic_03 trace_02
      trace_04 slash_01 slash_02 slash_04 circle_02 circle_03 circle_05 twirl_01 twirl_02 symbol_01 scorch_02 dirt_02
      smoke_01 smoke_04 fire_01 flame_04`).map((name) => `assets/marlok-particle-pack/${name}.png`),
  ),
  ...SPELLS.flatMap(({ name, grey, ...size }) => [
    ...pictures([`assets/mage-fx/${name}.png`], size),
    ...pictures(grey ? [`assets/cosmetic-fx/grey/${name}.png`] : [], size),
  ]),
  ...pictures(
    words(`ring_arcane ring_fire ring_frost ring_nature ring_storm ring_blood ring_void ring_holy rim noise_soft
      noise_electro`).map((name) => `assets/cosmetic-fx/${name}.png`),
  ),
];

// ---- interface

const square = (side: number): PictureNeeds => ({ width: side, height: side });

const INTERFACE: readonly Wanted[] = [
  ...pictures(
    [...words("_vip _pass _gold"), ...Object.keys(ITEMS)].map((id) => `icons/${id}.webp`),
    square(96),
  ),
  ...pictures(
    Object.keys(SKILLS).map((id) => `assets/ui/skills/${id}.webp`),
    square(96),
  ),
  ...Object.entries(STEPS).flatMap(([who, steps]) =>
    steps.flatMap((step) =>
      [128, 256].flatMap((side) => pictures([`portraits/${who}-${step}-${side}.webp`], square(side))),
    ),
  ),
  ...pictures(["assets/flags/flags.png"], { width: 25 * 40, height: Math.ceil(FLAG_CODES.length / 25) * 30 }),
  ...[32, 64, 180].flatMap((side) => pictures([`brand/icon-${side}.png`], square(side))),
  ...pictures(["brand/zevra-logo.webp"], { width: 1000, height: 745 }),
  ...[...MAPS.keys()].flatMap((id) =>
    [2048, 1024].flatMap((side) => pictures([`assets/maps/${id}-${side}.webp`], square(side))),
  ),
];

// ---- sounds

const sounds = (addresses: Iterable<string>): readonly Wanted[] =>
  [...new Set(addresses)].map((address) => ({ path: address.slice(1), sound: true }));

const HEARD = sounds([
  ...[...SOUND_TABLE.values()].flatMap(({ files }) => files),
  ...Object.values(AMBIENCE_CONFIG.files),
  ...Object.values(MUSIC_CONFIG.files),
]);

const LISTED = [...PEOPLE, ...ANIMALS, ...HELD, ...FOUND, ...PROPS, ...PAINTED, ...INTERFACE, ...HEARD];

// ---- whatever else the lands name

/** A land that the client doesn't know: it falls back to the oldest set of models, which therefore has to be there. */
const UNKNOWN_LAND: ModelSources = { theme: { props: "" as BiomeId }, monsters: {}, spawns: [] };

const placed = new Set<string>();
for (const map of [UNKNOWN_LAND, ...Array.from(MAPS.keys(), mapInfo)])
  for (const quality of ["low", "high"] as const)
    for (const key of modelKeys(map, quality).props) placed.add(resolvePropPath(key, quality === "low"));
for (const { path } of LISTED) placed.delete(path.replace("assets/", ""));

export const WANTED: readonly Wanted[] = [...LISTED, ...models([...placed])];
