import { monsterLook } from "#entities/monsters/monster-looks";
import { clamp } from "#shared/clamp";
import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import type { StoneFamily } from "#shared/protocol/catalogue/systems";
import type { BossTheme } from "#shared/protocol/combat-messages";
import type { Rarity, StatusKind } from "#shared/protocol/words";

/** How a monster fights: known to the server only. */
export interface MonsterTraits {
  /** Metres a second. */
  speed: number;
  /** Metres beyond its own body. */
  reach: number;
  /** What its blows sometimes leave behind. */
  inflicts?: StatusKind | "stun";
  /** Of a boss: the colour and names of its attacks. */
  theme?: BossTheme;
  /** For crowds: how many times the health of another boss of its level. */
  crowdHealth?: number;
}

type Row = [name: string, level: number, hitRadius: number, own: string[], traits?: Partial<MonsterTraits>];

const CASTER = { speed: 3.6, reach: 9 };

/**
 * Metres a second for each metre of height, by model: all share a few running clips, and a step grows with the legs. At
 * this speed no foot slides. Monsters that float or creep may have any speed.
 */
const PACES = new Map([
  ["cHound", 4],
  ["cBeast", 1.63],
  ["cScorpion", 2.8],
  ["cSpider", 4.2],
  ["cLizard", 4.85],
  ["cDragon", 0.71],
  ["mxCh05", 1.34],
  ["mxCh30", 1.8],
  ["mxCh40", 1.9],
  ["mxCh50", 1.74],
  ["mxDemon", 1.87],
  ["mxGoblin", 1.93],
  ["mxHeraklios", 1.78],
  ["mxMaw", 1.14],
  ["mxMutant", 1.62],
  ["mxPumpkinhulk", 1.78],
  ["mxSkeletonzombie", 1.28],
  ["mxVampire", 0.88],
  ["mxWarrok", 1.01],
]);
/** Metres a second. Players can outrun even the fastest monster, and even the slowest one is a danger. */
export const SLOWEST = 2.4;
export const FASTEST = 5.2;

/** The id is the key of the look, too. The last list holds what only this monster drops. */
const BEASTS: Record<string, Row> = {
  // Başlangıç Ovası
  wolf: ["Bozkır Kurdu", 1, 0.6, ["wolf_pelt", "wolf_fang", "scored_fang"]],
  jackal: ["Sarı Çakal", 3, 0.5, ["wolf_fang", "healing_herb", "scored_fang"]],
  bear: ["Boz Ayı", 7, 1.1, ["bear_claw", "wolf_pelt", "pet_food"]],
  // Kızılyaprak
  red_hound: ["Kızıl Tazı", 10, 0.6, ["wolf_pelt", "wolf_fang", "pet_food", "scored_fang"]],
  forest_bandit: ["Orman Haydudu", 13, 0.5, ["bandit_scarf", "lost_letter"], { inflicts: "bleed" }],
  shade: ["Yaprak Gölgesi", 16, 0.6, ["bandit_scarf"]],
  red_brute: ["Kızıl Azman", 19, 0.8, ["bear_claw", "silver_ore"], { inflicts: "stun" }],
  // Fısıltı Vadisi
  zombie: ["Vadi Hortlağı", 20, 0.5, ["old_bone", "ghost_lantern"], { inflicts: "poison" }],
  skel_er: ["Kemik Er", 23, 0.5, ["old_bone", "cursed_bone"]],
  bone_guard: ["Kemik Muhafız", 27, 0.6, ["cursed_bone", "ghost_lantern"], { inflicts: "slow" }],
  valley_ghost: ["Vadi Hayaleti", 30, 0.5, ["ghost_essence"], { ...CASTER, inflicts: "silence" }],
  // Altınkum
  desert_snake: ["Çöl Engereği", 30, 0.6, ["scorpion_venom", "desert_sand"], { inflicts: "poison" }],
  sand_crab: ["Kum Akrebi", 33, 0.9, ["scorpion_venom"], { inflicts: "poison" }],
  black_spider: ["Kara Örümcek", 36, 0.8, ["spider_silk"], { inflicts: "slow" }],
  sand_bandit: ["Kervan Soyguncusu", 40, 0.5, ["desert_sand", "ancient_tablet"], { inflicts: "bleed" }],
  // Ayazdağ
  ice_wolf: ["Ayaz Kurdu", 45, 0.7, ["frost_core", "yeti_fur"]],
  frost_hound: ["Buz Tazısı", 47, 0.7, ["frost_core"], { inflicts: "slow" }],
  snow_beast: ["Kar Canavarı", 49, 0.8, ["yeti_fur"]],
  frozen_dead: ["Donmuş Yolcu", 51, 0.5, ["cursed_bone", "frost_core"]],
  white_yeti: ["Ak Yeti", 54, 1, ["yeti_fur"], { inflicts: "stun" }],
  snow_wraith: ["Tipi Ruhu", 56, 0.5, ["ghost_essence", "frost_core"], { ...CASTER, inflicts: "silence" }],
  ice_golem: ["Buz Azmanı", 58, 1, ["frost_core"]],
  // Korkaya
  ember_hound: ["Kor Tazısı", 60, 0.7, ["ember_core"], { inflicts: "burn" }],
  fire_imp: ["Ateş Cini", 62, 0.5, ["ember_core"], { inflicts: "burn" }],
  ash_lizard: ["Kül Kertenkelesi", 64, 0.8, ["lizard_scale"]],
  winged_demon: ["Kanatlı İfrit", 66, 0.7, ["ember_core"]],
  lava_golem: ["Lav Azmanı", 68, 1, ["ember_core", "gold_ore"], { inflicts: "burn" }],
  magma_brute: ["Magma Devi", 71, 1, ["ember_core", "gold_ore"], { inflicts: "stun" }],
  dark_demon: ["Kara İfrit", 74, 0.7, ["shadow_dust", "ember_core"]],
  // Unutulmuş Tapınak
  shadow_guard: ["Gölge Nöbetçi", 75, 0.6, ["shadow_dust"]],
  ghost_priest: ["Hayalet Rahip", 77, 0.6, ["ghost_essence", "shadow_dust"], { ...CASTER, inflicts: "silence" }],
  dark_knight: ["Kara Şövalye", 80, 0.6, ["shadow_dust"], { inflicts: "bleed" }],
  void_beast: ["Boşluk Canavarı", 82, 0.7, ["void_shard"]],
  void_watcher: ["Boşluk Gözcüsü", 85, 0.6, ["void_shard"], CASTER],
  shadow_executioner: ["Gölge Celladı", 88, 0.7, ["shadow_dust", "void_shard"], { inflicts: "bleed" }],
  shadow_stalker: ["Gölge Takipçisi", 91, 0.6, ["shadow_dust", "void_shard"]],
  void_priest: ["Boşluk Rahibi", 93, 0.6, ["void_shard"], { ...CASTER, inflicts: "silence" }],
  ancient_shade: ["Kadim Gölge", 95, 0.7, ["void_shard", "dragon_tear"]],
  void_walker: ["Boşluk Gezgini", 98, 0.8, ["void_shard", "dragon_tear"], { inflicts: "stun" }],
  // Dungeons
  dz_crypt_zombie: ["Mahzen Hortlağı", 25, 0.5, ["old_bone"], { inflicts: "poison" }],
  dz_crypt_skel: ["Mahzen Eri", 27, 0.5, ["cursed_bone"]],
  dz_ice_wolf: ["Buzul Kurdu", 50, 0.7, ["frost_core"]],
  dz_ice_djinn: ["Buz Cini", 53, 0.6, ["ghost_essence"], { ...CASTER, inflicts: "slow" }],
  dz_fire_lizard: ["İn Kertenkelesi", 72, 0.8, ["lizard_scale"], { inflicts: "burn" }],
  dz_fire_whelp: ["Yavru Ejder", 75, 0.9, ["dragon_scale"], { inflicts: "burn" }],
};

type StoneRow = [name: string, level: number, wave: string, mistColor: string, deathFx: StoneFamily];

const STONES: Record<string, StoneRow> = {
  stone_ova: ["Bahar Metin Taşı", 5, "wolf", "#8fd06a", "toz"],
  stone: ["Güz Metin Taşı", 15, "red_hound", "#d08a4a", "toz"],
  stone_vadi: ["Yas Metin Taşı", 26, "skel_er", "#8f7ab8", "ruh"],
  stone_col: ["Kum Metin Taşı", 37, "desert_snake", "#e8b860", "kum"],
  stone_buz: ["Ayaz Metin Taşı", 52, "ice_wolf", "#9adcff", "buz"],
  stone_ates: ["Kor Metin Taşı", 67, "fire_imp", "#ff6a2a", "kor"],
  stone_tapinak: ["Gölge Metin Taşı", 80, "shadow_guard", "#6a3aa8", "golge"],
  stone_bosluk: ["Boşluk Metin Taşı", 92, "void_beast", "#7a4ae0", "golge"],
  stone_dz_crypt: ["Mahzen Taşı", 28, "dz_crypt_skel", "#7ac890", "ruh"],
  stone_dz_ice: ["Buzul Taşı", 54, "dz_ice_wolf", "#8ce0ff", "buz"],
  stone_dz_fire: ["İn Taşı", 76, "dz_fire_lizard", "#ff7a30", "kor"],
};

type BossRow = [name: string, level: number, hitRadius: number, theme: BossTheme, wave: string, crowdHealth?: number];

const BOSSES: Record<string, BossRow> = {
  old_claw: ["Koca Pençe", 10, 1.6, "nature", "wolf"],
  guardian: ["Güz Bekçisi", 22, 1.6, "nature", "red_hound"],
  bone_lord: ["Kemik Bey", 34, 1.5, "bone", "skel_er"],
  sand_king: ["Kum Hakanı", 44, 1.6, "sand", "desert_snake"],
  frost_giant: ["Ayaz Ata", 60, 1.8, "ice", "ice_wolf"],
  fire_dragon: ["Alaz Ejder", 75, 2.6, "fire", "fire_imp"],
  shadow_lord: ["Gölgeler Beyi", 88, 1.6, "shadow", "shadow_guard"],
  void_sovereign: ["Boşluk Hükümdarı", 99, 1.8, "shadow", "void_beast"],
  // Dungeons
  dz_crypt_warden: ["Mahzen Zindancısı", 29, 1.3, "bone", "dz_crypt_zombie"],
  dz_crypt_king: ["Mezar Sultanı", 31, 1.5, "bone", "dz_crypt_skel"],
  dz_ice_guard: ["Buzul Kapıcısı", 55, 1.4, "ice", "dz_ice_wolf"],
  dz_ice_mother: ["Buz Ana", 57, 1.6, "ice", "dz_ice_djinn"],
  dz_fire_warden: ["İn Bekçisi", 77, 1.4, "fire", "dz_fire_lizard"],
  dz_fire_dragon: ["Kızıl Azdaha", 80, 2.8, "fire", "dz_fire_whelp"],
  // World bosses
  gold_dragon: ["Altın Ejder", 40, 2.8, "fire", "jackal", 3],
  black_dragon: ["Karanlık Ejder", 70, 3, "shadow", "shade", 3],
  void_dragon: ["Boşluk Ejderi", 95, 3.2, "shadow", "void_beast", 3],
};

const STEPS = [1, 10, 20, 30, 40, 50, 60, 70, 80, 90, 99];
const PIECES = ["sword", "dagger", "staff", "armor", "cloak", "robe", "shield", "bracer", "helmet", "hood", "boots"];
const JEWELS = ["necklace", "earring", "bracelet", "ring"];

export const MONSTERS: Record<string, MonsterDef> = {};
export const MONSTER_TRAITS: Record<string, MonsterTraits> = {};

let turn = 0;
for (const [id, [name, level, hitRadius, own, traits]] of Object.entries(BEASTS)) {
  const step = stepAt(level);
  // Neighbours drop different pieces, so that nobody has to hunt one monster only.
  const pieces = [0, 1, 2].map((k) => `${PIECES[(turn * 3 + k) % PIECES.length]}_l${step}`);
  const jewel = `${JEWELS[turn % JEWELS.length]}_l${step}`;
  turn += 1;
  MONSTERS[id] = {
    name,
    level,
    kind: "normal",
    model: id,
    hitRadius,
    drops: [...own, `hp_${potionSize(level)}`, `mp_${potionSize(level)}`, ...pieces, jewel],
    dropRarity: rarities([...pieces, jewel], "rare"),
  };
  MONSTER_TRAITS[id] = { speed: paceOf(id) ?? 4.2, reach: 1.4, ...traits };
}

for (const [id, [name, level, wave, mistColor, deathFx]] of Object.entries(STONES)) {
  const step = stepAt(level);
  const gear = [`sword_l${step}`, `dagger_l${step}`, `staff_l${step}`, `ring_l${step}`];
  MONSTERS[id] = {
    name,
    level,
    kind: "stone",
    model: id,
    hitRadius: 1.1,
    mistColor,
    deathFx,
    wave,
    drops: [`${stoneOf(deathFx)}_1`, `${stoneOf(deathFx)}_2`, "stone_box", "enchant_add", "enchant_change", ...gear],
    dropRarity: rarities(gear, "epic"),
  };
  MONSTER_TRAITS[id] = { speed: 0, reach: 0 };
}

for (const [id, [name, level, hitRadius, theme, wave, crowdHealth]] of Object.entries(BOSSES)) {
  MONSTERS[id] = { name, level, kind: "boss", model: id, hitRadius, wave, drops: [`chest_${id}`] };
  MONSTER_TRAITS[id] = { speed: paceOf(id) ?? 4.4, reach: 2, theme, crowdHealth };
}

function paceOf(id: string): number | null {
  const { model, style, height } = monsterLook(id);
  const pace = style === "caster" ? undefined : PACES.get(model);
  return pace === undefined ? null : clamp(pace * height, SLOWEST, FASTEST);
}

/** Ids of the monsters that drop the item. */
export function droppedBy(itemId: string): string[] {
  return Object.entries(MONSTERS)
    .filter(([, { drops }]) => drops?.includes(itemId))
    .map(([id]) => id);
}

/** The highest step of equipment that a character of the level can wear. */
export function stepAt(level: number): number {
  return STEPS.findLast((step) => step <= level) ?? 1;
}

export function potionSize(level: number): "s" | "m" | "l" | "x" {
  if (level < 10) return "s";
  if (level < 35) return "m";
  return level < 60 ? "l" : "x";
}

function stoneOf(family: StoneFamily): string {
  return {
    toz: "rs_savunma",
    ruh: "rs_can",
    kor: "rs_atak",
    buz: "rs_kritik",
    golge: "rs_delici",
    kum: "rs_blok",
  }[family];
}

function rarities(ids: string[], rarity: Rarity): Record<string, Rarity> {
  return Object.fromEntries(ids.map((id) => [id, rarity]));
}
