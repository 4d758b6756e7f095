/** The look of each monster, by `model` of its catalogue entry. Grouped by region. */

import type { RuneKind } from "#entities/models/rune-stones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Rgb } from "#world/scene/rgb";

export interface MonsterLook {
  /** Model key; `crystal` for a rune stone. */
  model: string;
  /** Metres. */
  height: number;
  /** Colour of the stand-in, and of a stone's mist. */
  color: Rgb;
  tint?: Rgb;
  /** Clip set of a humanoid monster. */
  style?: "zombie" | "caster" | "sword" | "brute";
  /** Key in `WEAPON_LOOKS`. */
  weapon?: string;
  weaponTint?: Rgb;
  weaponScale?: number;
  /** Opacity of a ghost's body, 0 to 1. */
  ghost?: number;
  skin?: { scales: SkinPart; membrane: SkinPart };
  /** Name of the node from which the monster breathes fire. */
  mouth?: string;
  rune?: RuneKind;
}

export interface SkinPart {
  albedo: Rgb;
  metallic: number;
  roughness: number;
  bump?: number;
  occlusion?: number;
  /** Factor for the strength of reflections. */
  env?: number;
  clearcoat?: number;
}

type Looks = Readonly<Record<string, MonsterLook>>;

/** Corrects the dragons' height, because models are measured with their horns. */
const DRAGON_HEIGHT_DIVISOR = 1.15;
const JAW_BONE = "ValveBipedBip01_Jaw";

const DRAGON_SKINS = {
  gold: {
    scales: { albedo: [4, 2.5, 0.6], metallic: 0.92, roughness: 0.3, bump: 2, occlusion: 0.85, clearcoat: 0.6 },
    membrane: { albedo: [3.4, 1.7, 0.42], metallic: 0.45, roughness: 0.55, bump: 1.2, occlusion: 0.4, env: 0.7 },
  },
  black: {
    scales: { albedo: [0.34, 0.31, 0.37], metallic: 0.35, roughness: 0.32, bump: 1.5, occlusion: 0.5 },
    membrane: { albedo: [0.3, 0.25, 0.28], metallic: 0, roughness: 0.85, bump: 1.2, env: 0.5 },
  },
  red: {
    scales: { albedo: [2.6, 0.24, 0.09], metallic: 0.1, roughness: 0.42, bump: 1.4, occlusion: 0.45 },
    membrane: { albedo: [2.3, 0.2, 0.1], metallic: 0, roughness: 0.85, bump: 1.2, env: 0.5 },
  },
  crimson: {
    scales: { albedo: [2, 0.12, 0.08], metallic: 0.12, roughness: 0.4, bump: 1.4, occlusion: 0.45 },
    membrane: { albedo: [1.8, 0.1, 0.07], metallic: 0, roughness: 0.85, bump: 1.2, env: 0.5 },
  },
  orange: {
    scales: { albedo: [3.6, 1.05, 0.2], metallic: 0.08, roughness: 0.45, bump: 1.3, occlusion: 0.4 },
    membrane: { albedo: [3.2, 0.95, 0.22], metallic: 0, roughness: 0.85, bump: 1.1, env: 0.5 },
  },
  void: {
    scales: { albedo: [0.22, 1.25, 1.5], metallic: 0.55, roughness: 0.28, bump: 1.6, occlusion: 0.55, clearcoat: 0.4 },
    membrane: { albedo: [0.55, 0.25, 1.1], metallic: 0, roughness: 0.8, bump: 1.2, env: 0.6 },
  },
} as const satisfies Record<string, MonsterLook["skin"]>;

const BASE: Looks = {
  wolf: { model: "cHound", height: 1, tint: [0.95, 1, 0.72], color: [0.55, 0.5, 0.42] },
  bear: { model: "cBeast", height: 2.4, tint: [1.15, 1.1, 1.05], color: [0.45, 0.42, 0.38] },
  shade: { model: "mxCh30", height: 1.95, style: "brute", tint: [1.15, 0.8, 0.8], color: [0.55, 0.1, 0.12] },
  stone: { model: "crystal", height: 3.5, color: [0.35, 0.75, 0.4], rune: "nature" },
  guardian: { model: "mxMaw", height: 4.4, style: "brute", tint: [0.75, 0.95, 0.65], color: [0.15, 0.1, 0.12] },
};

const VALLEY: Looks = {
  zombie: { model: "mxCh05", height: 1.85, style: "zombie", tint: [0.85, 0.95, 0.8], color: [0.45, 0.5, 0.42] },
  skel_er: {
    model: "mxSkeletonzombie",
    height: 1.95,
    style: "zombie",
    tint: [0.95, 0.93, 0.88],
    color: [0.8, 0.78, 0.7],
  },
  bone_guard: {
    model: "mxSkeletonzombie",
    height: 2.2,
    style: "zombie",
    tint: [0.7, 0.68, 0.8],
    color: [0.55, 0.52, 0.6],
  },
  valley_ghost: {
    model: "mxNightshade",
    height: 2,
    style: "caster",
    tint: [0.85, 0.85, 1.3],
    color: [0.6, 0.5, 0.85],
    ghost: 0.55,
  },
  stone_vadi: { model: "crystal", height: 2.6, color: [0.35, 0.25, 0.45], rune: "wisdom" },
  bone_lord: { model: "mxVampire", height: 4.6, style: "caster", tint: [0.75, 0.7, 0.95], color: [0.3, 0.25, 0.4] },
};

const DESERT: Looks = {
  sand_crab: { model: "cScorpion", height: 1.5, tint: [1.1, 0.92, 0.78], color: [0.55, 0.25, 0.15] },
  desert_snake: { model: "cSnake", height: 1.3, tint: [1.15, 1.08, 0.95], color: [0.75, 0.6, 0.3] },
  sand_bandit: {
    model: "mxGoblin",
    height: 1.75,
    style: "sword",
    tint: [1.15, 1, 0.8],
    color: [0.6, 0.45, 0.3],
    weapon: "sword_5",
  },
  black_spider: { model: "cSpider", height: 1.2, tint: [0.42, 0.38, 0.42], color: [0.2, 0.15, 0.15] },
  stone_col: { model: "crystal", height: 3.3, color: [0.95, 0.7, 0.25], rune: "fire" },
  sand_king: {
    model: "mxWarrok",
    height: 4.8,
    style: "sword",
    tint: [1.5, 1.25, 0.8],
    color: [0.8, 0.65, 0.3],
    weapon: "sword_4",
    weaponScale: 1.2,
  },
};

const ICE: Looks = {
  ice_wolf: { model: "cHound", height: 1.15, tint: [1.4, 2.1, 2.9], color: [0.75, 0.8, 0.9] },
  snow_beast: { model: "mxMutant", height: 2.2, style: "brute", tint: [1.1, 1.2, 1.4], color: [0.85, 0.88, 0.92] },
  ice_golem: { model: "mxPumpkinhulk", height: 2.5, style: "brute", tint: [0.6, 1, 1.9], color: [0.55, 0.75, 0.95] },
  white_yeti: { model: "mxMaw", height: 2.6, style: "brute", tint: [1.5, 1.55, 1.7], color: [0.9, 0.92, 0.95] },
  stone_buz: { model: "crystal", height: 3.2, color: [0.6, 0.85, 1], rune: "power" },
  frost_giant: {
    model: "mxWarrok",
    height: 5.4,
    style: "sword",
    tint: [0.8, 1, 1.45],
    color: [0.6, 0.75, 0.95],
    weapon: "sword_special",
    weaponTint: [0.7, 1, 1.5],
    weaponScale: 1.15,
  },
};

const FIRE: Looks = {
  fire_imp: { model: "mxCh30", height: 1.8, style: "brute", tint: [1.6, 0.85, 0.45], color: [0.8, 0.25, 0.15] },
  lava_golem: { model: "mxPumpkinhulk", height: 2.6, style: "brute", tint: [1.35, 0.8, 0.6], color: [0.9, 0.3, 0.08] },
  winged_demon: { model: "mxDemon", height: 2.3, style: "brute", tint: [1.5, 0.6, 0.5], color: [0.6, 0.15, 0.15] },
  dark_demon: {
    model: "mxDemon",
    height: 2.4,
    style: "sword",
    tint: [0.55, 0.42, 0.45],
    color: [0.3, 0.12, 0.12],
    weapon: "sword_7",
  },
  stone_ates: { model: "crystal", height: 3.3, color: [1, 0.35, 0.1], rune: "fire" },
  fire_dragon: {
    model: "cDragon",
    height: 6 / DRAGON_HEIGHT_DIVISOR,
    color: [0.7, 0.2, 0.1],
    skin: DRAGON_SKINS.red,
    mouth: JAW_BONE,
  },
};

const SHADOW: Looks = {
  shadow_guard: {
    model: "mxCh40",
    height: 2.1,
    style: "sword",
    tint: [0.8, 0.75, 0.95],
    color: [0.25, 0.2, 0.3],
    weapon: "sword_2",
    weaponTint: [0.6, 0.55, 0.8],
  },
  ghost_priest: {
    model: "mxNightshade",
    height: 2.1,
    style: "caster",
    tint: [0.9, 0.7, 1.4],
    color: [0.4, 0.3, 0.6],
    ghost: 0.62,
  },
  void_beast: { model: "mxCh50", height: 2.1, style: "brute", tint: [0.8, 0.7, 1.3], color: [0.2, 0.15, 0.3] },
  dark_knight: {
    model: "mxHeraklios",
    height: 2.2,
    style: "sword",
    tint: [0.7, 0.68, 0.8],
    color: [0.15, 0.12, 0.18],
    weapon: "sword_3",
  },
  stone_tapinak: { model: "crystal", height: 2.6, color: [0.25, 0.1, 0.4], rune: "wisdom" },
  shadow_lord: {
    model: "mxVampire",
    height: 5,
    style: "sword",
    tint: [0.6, 0.5, 0.85],
    color: [0.2, 0.1, 0.3],
    weapon: "sword_special",
    weaponTint: [0.75, 0.45, 1.3],
  },
};

const DUNGEON: Looks = {
  dz_crypt_zombie: {
    model: "mxSkeletonzombie",
    height: 1.9,
    style: "zombie",
    tint: [0.75, 0.9, 0.7],
    color: [0.4, 0.5, 0.38],
  },
  dz_crypt_skel: {
    model: "mxSkeletonzombie",
    height: 2,
    style: "zombie",
    tint: [0.85, 0.95, 0.8],
    color: [0.7, 0.72, 0.62],
  },
  stone_dz_crypt: { model: "crystal", height: 3.2, color: [0.4, 0.75, 0.5], rune: "power" },
  dz_crypt_warden: {
    model: "mxHeraklios",
    height: 3.6,
    style: "sword",
    tint: [0.7, 0.85, 0.65],
    color: [0.42, 0.46, 0.38],
    weapon: "sword_3",
    weaponTint: [0.75, 0.95, 0.7],
  },
  dz_crypt_king: { model: "mxVampire", height: 4.8, style: "caster", tint: [0.7, 0.95, 0.75], color: [0.3, 0.5, 0.35] },
  dz_ice_wolf: { model: "cHound", height: 1.25, tint: [0.55, 0.6, 0.72], color: [0.75, 0.82, 0.92] },
  dz_ice_djinn: {
    model: "mxCh50",
    height: 2.1,
    style: "caster",
    tint: [0.8, 1.1, 1.5],
    color: [0.5, 0.75, 1],
    ghost: 0.6,
  },
  stone_dz_ice: { model: "crystal", height: 3.2, color: [0.55, 0.9, 1], rune: "power" },
  dz_ice_guard: {
    model: "mxPumpkinhulk",
    height: 3.6,
    style: "brute",
    tint: [0.75, 1.15, 2],
    color: [0.55, 0.75, 0.95],
  },
  dz_ice_mother: {
    model: "mxNightshade",
    height: 5,
    style: "caster",
    tint: [1.2, 1.35, 1.7],
    color: [0.8, 0.88, 0.98],
  },
  dz_fire_lizard: { model: "cLizard", height: 0.83, color: [0.8, 0.35, 0.15], skin: DRAGON_SKINS.red },
  dz_fire_whelp: {
    model: "cDragon",
    height: 2.2 / DRAGON_HEIGHT_DIVISOR,
    color: [0.75, 0.35, 0.15],
    skin: DRAGON_SKINS.orange,
  },
  stone_dz_fire: { model: "crystal", height: 3.3, color: [1, 0.45, 0.12], rune: "fire" },
  dz_fire_warden: {
    model: "mxWarrok",
    height: 3.8,
    style: "sword",
    tint: [1.4, 0.65, 0.45],
    color: [0.7, 0.25, 0.1],
    weapon: "sword_4",
    weaponTint: [1.6, 0.7, 0.4],
  },
  dz_fire_dragon: {
    model: "cDragon",
    height: 7 / DRAGON_HEIGHT_DIVISOR,
    color: [0.6, 0.15, 0.1],
    skin: DRAGON_SKINS.crimson,
    mouth: JAW_BONE,
  },
};

const DRAGON: Looks = {
  black_dragon: {
    model: "cDragon",
    height: 8 / DRAGON_HEIGHT_DIVISOR,
    color: [0.12, 0.1, 0.12],
    skin: DRAGON_SKINS.black,
    mouth: JAW_BONE,
  },
  void_dragon: {
    model: "cDragon",
    height: 8.6 / DRAGON_HEIGHT_DIVISOR,
    color: [0.15, 0.6, 0.7],
    skin: DRAGON_SKINS.void,
    mouth: JAW_BONE,
  },
  gold_dragon: {
    model: "cDragon",
    height: 7.5 / DRAGON_HEIGHT_DIVISOR,
    color: [0.85, 0.65, 0.2],
    skin: DRAGON_SKINS.gold,
    mouth: JAW_BONE,
  },
};

const FIELD: Looks = {
  jackal: { model: "cHound", height: 0.9, tint: [1.2, 1, 0.7], color: [0.65, 0.52, 0.35] },
  stone_ova: { model: "crystal", height: 3, color: [0.55, 0.85, 0.45], rune: "nature" },
  old_claw: { model: "cBeast", height: 3.2, tint: [0.75, 0.68, 0.62], color: [0.3, 0.27, 0.24] },
  red_hound: { model: "cHound", height: 1.05, tint: [1.5, 0.75, 0.55], color: [0.6, 0.25, 0.15] },
  forest_bandit: {
    model: "mxGoblin",
    height: 1.6,
    style: "sword",
    tint: [0.85, 1, 0.7],
    color: [0.35, 0.4, 0.25],
    weapon: "dagger_1",
    weaponScale: 1.3,
  },
  red_brute: { model: "mxMutant", height: 2.1, style: "brute", tint: [1.3, 0.8, 0.7], color: [0.5, 0.2, 0.15] },
  frost_hound: { model: "cHound", height: 1.2, tint: [0.9, 1.3, 2], color: [0.5, 0.6, 0.8] },
  snow_wraith: {
    model: "mxNightshade",
    height: 2,
    style: "caster",
    tint: [1.3, 1.5, 1.9],
    color: [0.8, 0.88, 1],
    ghost: 0.6,
  },
  frozen_dead: { model: "mxCh05", height: 1.9, style: "zombie", tint: [0.8, 1.05, 1.45], color: [0.6, 0.7, 0.85] },
  ember_hound: { model: "cHound", height: 1.2, tint: [1.8, 0.75, 0.35], color: [0.8, 0.35, 0.1] },
  magma_brute: { model: "mxWarrok", height: 2.6, style: "brute", tint: [1.5, 0.6, 0.4], color: [0.7, 0.2, 0.08] },
  ash_lizard: { model: "cLizard", height: 0.83, color: [0.75, 0.4, 0.15], skin: DRAGON_SKINS.orange },
  void_watcher: {
    model: "mxCh50",
    height: 2.3,
    style: "caster",
    tint: [0.75, 0.55, 1.5],
    color: [0.3, 0.15, 0.45],
    ghost: 0.7,
  },
  shadow_executioner: {
    model: "mxHeraklios",
    height: 2.4,
    style: "sword",
    tint: [0.75, 0.5, 0.7],
    color: [0.25, 0.1, 0.2],
    weapon: "sword_4",
    weaponTint: [0.7, 0.4, 0.9],
  },
  stone_bosluk: { model: "crystal", height: 2.8, color: [0.45, 0.2, 0.7], rune: "power" },
  shadow_stalker: {
    model: "mxCh40",
    height: 2.2,
    style: "sword",
    tint: [0.6, 0.85, 1],
    color: [0.15, 0.3, 0.35],
    weapon: "sword_3",
    weaponTint: [0.5, 1, 1.2],
  },
  void_priest: {
    model: "mxNightshade",
    height: 2.35,
    style: "caster",
    tint: [0.6, 1.3, 1.5],
    color: [0.2, 0.5, 0.55],
    ghost: 0.7,
  },
  ancient_shade: {
    model: "mxHeraklios",
    height: 2.65,
    style: "sword",
    tint: [0.62, 0.72, 0.8],
    color: [0.2, 0.3, 0.35],
    weapon: "sword_special",
    weaponTint: [0.5, 1.15, 1.4],
  },
  void_walker: { model: "mxCh50", height: 2.9, style: "brute", tint: [0.5, 1.3, 1.55], color: [0.1, 0.45, 0.55] },
  void_sovereign: {
    model: "mxVampire",
    height: 5.6,
    style: "sword",
    tint: [0.55, 0.95, 1.1],
    color: [0.1, 0.35, 0.45],
    weapon: "sword_special",
    weaponTint: [0.5, 1.2, 1.45],
  },
};

const MONSTER_LOOKS = mergeLooks([BASE, VALLEY, DESERT, ICE, FIRE, SHADOW, DUNGEON, DRAGON, FIELD]);

const DEFAULT_MONSTER_LOOK: MonsterLook = { model: "minion", height: 1.7, color: [0.5, 0.5, 0.5] };

/** `model`: from the catalogue entry. Returns a default look for an unknown model. */
export function monsterLook(model: string): MonsterLook {
  return MONSTER_LOOKS.get(model) ?? DEFAULT_MONSTER_LOOK;
}

/** Keys of the models to load before the map is shown. For a dungeon, pass its monsters as `spawns`. */
export function mapMonsterModels(
  map: Pick<MapInfo, "monsters"> & { spawns: readonly { monsterId: string }[] },
): string[] {
  const models = new Set<string>();
  for (const { monsterId } of map.spawns) {
    const monster = Object.hasOwn(map.monsters, monsterId) ? map.monsters[monsterId] : undefined;
    const wave = monster?.wave && Object.hasOwn(map.monsters, monster.wave) ? map.monsters[monster.wave] : undefined;
    for (const def of [monster, wave]) if (def) models.add(monsterLook(def.model).model);
  }
  models.delete("crystal");
  return [...models];
}

export function mergeLooks(groups: readonly Looks[]): ReadonlyMap<string, MonsterLook> {
  const merged = new Map<string, MonsterLook>();
  for (const [id, look] of groups.flatMap((group) => Object.entries(group))) {
    if (merged.has(id)) throw new Error(`Aynı canavar görünüşü iki kez: ${id}`);
    merged.set(id, look);
  }
  return merged;
}
