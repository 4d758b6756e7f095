/**
 * The file of each 3D model, by a short key. Paths are below "/assets/". The tables are maps and sets, because they are
 * also looked up by words from the server: a plain object would find a member for words such as "constructor".
 */

const WARRIOR_LEVELS = [1, 10, 20, 30, 50, 80];
const ASSASSIN_LEVELS = WARRIOR_LEVELS;
const MAGE_LEVELS = [1, 23, 34, 47, 61, 75, 90];

const PACK_MONSTERS = [
  "Zombie",
  "Skeleton",
  "Ghost",
  "GhostSkull",
  "Crab",
  "Snake",
  "Goblin",
  "Spider",
  "OrcA",
  "Husky",
  "YetiA",
  "YetiB",
  "YetiC",
  "Goleling",
  "GolelingEvolved",
  "DemonA",
  "DemonB",
  "DemonC",
  "DragonEvolved",
  "Alien",
  "BlueDemon",
  "WolfB",
];

const HUMANOID_MONSTERS = [
  "Ch05",
  "Ch30",
  "Ch34",
  "Ch40",
  "Ch50",
  "Demon",
  "Goblin",
  "Heraklios",
  "Maw",
  "Mutant",
  "Nightshade",
  "Pumpkinhulk",
  "Skeletonzombie",
  "Vampire",
  "Warrok",
];

const CREATURES = ["Scorpion", "Spider", "Snake", "Lizard", "Dragon", "Beast", "Hound"];
const PET_MODELS = ["pet_civciv", "pet_tavsan", "pet_tilki", "pet_kedi", "pet_baykus", "pet_ejder"];

const NPC_FILES: readonly (readonly [key: string, file: string])[] = [
  ["npcSmith", "meshy-npc/npc_smith.glb"],
  ["npcMerchant", "meshy-npc/npc_merchant.glb"],
  ["npcVendor", "meshy-npc/npc_vendor.glb"],
  ["npcGuard", "meshy-npc/npc_guard.glb"],
  ["npcTeleporter", "meshy-npc/npc_teleporter.glb"],
];

export const MODEL_FILES: ReadonlyMap<string, string> = new Map([
  ["warrior", "torvex-adventurers/Knight.glb"],
  ["assassin", "torvex-adventurers/Rogue_Hooded.glb"],
  ["npc", "torvex-adventurers/Barbarian.glb"],
  ["barbarianBody", "torvex-adventurers/Barbarian.glb"],
  ["rogueBody", "torvex-adventurers-extra/characters/Rogue.glb"],
  ["minion", "torvex-skeletons/Skeleton_Minion.glb"],
  ["skelWarrior", "torvex-skeletons/Skeleton_Warrior.glb"],
  ["skelRogue", "torvex-skeletons/Skeleton_Rogue.glb"],
  ["skelMage", "torvex-skeletons-extra/characters/Skeleton_Mage.glb"],
  ...PACK_MONSTERS.map((name) => [`o${name}`, `ostravine-monsters/${withUnderscores(name)}.glb`] as const),
  ["pScorpion", "procedural/scorpion.glb"],
  ["horse", "vip-horses/horse1.glb"],
  ["horse2", "vip-horses/horse2.glb"],
  ["horse3", "vip-horses/horse3.glb"],
  ...PET_MODELS.map((key) => [key, `pets/${key.replace("pet_", "")}.glb`] as const),
  ...WARRIOR_LEVELS.map(
    (level) => [`mwLvl${level}`, `meshy-warrior/warrior_lvl${level === 10 ? "10a" : level}.glb`] as const,
  ),
  ...ASSASSIN_LEVELS.map((level) => [`maLvl${level}`, `meshy-assassin/assassin_lvl${level}.glb`] as const),
  ...MAGE_LEVELS.map((level) => [`mgLvl${level}`, `meshy-mage/mage_lvl${level}.glb`] as const),
  ...NPC_FILES,
  ...HUMANOID_MONSTERS.map((name) => [`mx${name}`, `mixamo-monsters/${name.toLowerCase()}.glb`] as const),
  ...CREATURES.map((name) => [`c${name}`, `creatures/${name.toLowerCase()}.glb`] as const),
]);

const MONSTER_CLIPS = "mixamo-monsters/monster_anims.glb";

/** For bodies without clips: the file whose clips they use. */
export const CLIP_FILES: ReadonlyMap<string, string> = new Map([
  ...WARRIOR_LEVELS.map((level) => [`mwLvl${level}`, "meshy-warrior/warrior_anims.glb"] as const),
  ...ASSASSIN_LEVELS.map((level) => [`maLvl${level}`, "meshy-assassin/assassin_anims.glb"] as const),
  ...MAGE_LEVELS.map((level) => [`mgLvl${level}`, "meshy-mage/mage_anims.glb"] as const),
  ...HUMANOID_MONSTERS.map((name) => [`mx${name}`, MONSTER_CLIPS] as const),
]);

/** The monsters' clip file holds one set of clips for each fighting style. */
export function usesMonsterClips(key: string): boolean {
  return CLIP_FILES.get(key) === MONSTER_CLIPS;
}

const NPC_MODELS: ReadonlySet<string> = new Set(NPC_FILES.map(([key]) => key));

export function isNpcModel(key: string): boolean {
  return NPC_MODELS.has(key);
}

const RIG_HEIGHT = 1.7;
export const NPC_HEIGHT = 1.75;

/** `ownTex`: the coat that is part of the model file. */
export const HORSE_MODELS: ReadonlyMap<string, { height: number; ownTex: string }> = new Map([
  ["horse", { height: 2.211, ownTex: "horse1_c1" }],
  ["horse2", { height: 2.211, ownTex: "horse2_c1" }],
  ["horse3", { height: 2.224, ownTex: "horse3_c1" }],
]);

/** The model's height at scale 1, metres; null if it has to be measured. */
export function nativeHeight(key: string): number | null {
  if (CLIP_FILES.has(key)) return RIG_HEIGHT;
  if (isNpcModel(key)) return NPC_HEIGHT;
  return HORSE_MODELS.get(key)?.height ?? null;
}

const LOW_MODEL_KEYS: ReadonlySet<string> = new Set([...HORSE_MODELS.keys(), ...CREATURES.map((name) => `c${name}`)]);

export function lowFilePath(path: string): string {
  return path.replace(/\.glb$/, "_low.glb");
}

/** File of a model key; null for keys without one. */
export function modelPath(key: string, lowDetail: boolean): string | null {
  const path = MODEL_FILES.get(key);
  if (!path) return null;
  const hasLow = CLIP_FILES.has(key) || isNpcModel(key) || LOW_MODEL_KEYS.has(key);
  return lowDetail && hasLow ? lowFilePath(path) : path;
}

export function hasLowGearFile(path: string): boolean {
  return /^(vip-knives|mage-staffs|fantasy-props)\//.test(path);
}

const BARBARIAN_EXTRAS = ["1H_Axe_Offhand", "Barbarian_Round_Shield", "2H_Axe", "Mug"];
const ROGUE_EXTRAS = ["1H_Crossbow", "2H_Crossbow", "Throwable"];

/** Meshes of a body that have to be hidden. */
export const ACCESSORY_MESHES: ReadonlyMap<string, readonly string[]> = new Map([
  ["warrior", ["1H_Sword_Offhand", "Badge_Shield", "Rectangle_Shield", "Spike_Shield", "1H_Sword"]],
  ["assassin", ROGUE_EXTRAS],
  ["npc", BARBARIAN_EXTRAS],
  ["barbarianBody", BARBARIAN_EXTRAS],
  ["rogueBody", ROGUE_EXTRAS],
]);

/** Loaded for every map. All other models are loaded when they are first needed. */
export const PRELOAD_MODELS: readonly string[] = ["mwLvl1", "maLvl1", "mgLvl1", ...NPC_MODELS];

function withUnderscores(name: string): string {
  return name.replace(/(?!^)([A-Z])/g, "_$1");
}
