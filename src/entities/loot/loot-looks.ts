/** Chooses the model and the light effects of an item that lies on the ground. */

import { ARMOR_LOOKS } from "#entities/gear/looks/body-looks";
import { parseGearName } from "#entities/gear/looks/gear-styles";
import { WEAPON_LOOKS } from "#entities/gear/looks/weapon-looks";
import type { ItemDef } from "#shared/protocol/items";
import type { RareTier, Rarity } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";

export type LootShape =
  | { kind: "chest" }
  | { kind: "weapon"; file: string; tint: Rgb | null; scale: number }
  | { kind: "ring"; file: string; tint: Rgb | null }
  /** `glow`: strength of the model's own glowing parts. */
  | { kind: "book" | "rune"; file: string; glow: number }
  | { kind: "satchel"; color: Rgb | null }
  | { kind: "pouch" | "ore" | "scroll" | "crystal" | "necklace"; color: Rgb }
  | { kind: "potion"; color: Rgb; size: number };

const POUCH_TINT: Rgb = [0.62, 0.45, 0.3];
const BOTTLE_LIQUID: Rgb = [0.25, 0.85, 0.3];
const GEM_COLOR: Rgb = [1, 0.42, 0.78];
const CRYSTAL_COLOR: Rgb = [0.5, 0.82, 1];
const HP_POTION_TINT: Rgb = [0.8, 0.06, 0.08];
const MP_POTION_TINT: Rgb = [0.08, 0.28, 0.95];
const MYTHIC_NECKLACE_COLOR: Rgb = [0.36, 1, 0.66];

const PLAIN_POUCH: LootShape = { kind: "pouch", color: POUCH_TINT };
const CHEST: LootShape = { kind: "chest" };

const pouch = (...color: Rgb): LootShape => ({ kind: "pouch", color });
const ore = (...color: Rgb): LootShape => ({ kind: "ore", color });
const scroll = (...color: Rgb): LootShape => ({ kind: "scroll", color });
const crystal = (...color: Rgb): LootShape => ({ kind: "crystal", color });
const necklace = (...color: Rgb): LootShape => ({ kind: "necklace", color });

const BOTTLE: LootShape = { kind: "potion", color: BOTTLE_LIQUID, size: 0.8 };
const PINK_GEM = crystal(...GEM_COLOR);

const POTION_SIZES: ReadonlyMap<string, number> = new Map([
  ["s", 0.62],
  ["m", 0.76],
  ["l", 0.9],
  ["x", 1],
]);

const RING_LOOKS: ReadonlyMap<string, { file: string; tint: Rgb | null }> = new Map([
  ["1", { file: "ring_09", tint: null }],
  ["10", { file: "ring_06", tint: [0.92, 0.98, 1.08] }],
  ["20", { file: "ring_02", tint: null }],
  ["30", { file: "ring_03", tint: [1.12, 1.05, 0.95] }],
  ["40", { file: "ring_10", tint: null }],
  ["50", { file: "ring_04", tint: null }],
  ["60", { file: "ring_02", tint: [1.35, 0.72, 0.38] }],
  ["70", { file: "ring_07", tint: null }],
  ["80", { file: "ring_08", tint: [1.5, 1.4, 1.6] }],
  ["90", { file: "ring_05", tint: [0.92, 0.8, 1.05] }],
  ["99", { file: "ring_01", tint: null }],
]);

const NECKLACE_COLORS: ReadonlyMap<string, Rgb> = new Map<string, Rgb>([
  ["necklace_l1", [0.9, 0.5, 0.2]],
  ["necklace_l10", [0.85, 0.92, 1]],
  ["necklace_l20", [0.95, 0.15, 0.15]],
  ["necklace_l30", [0.95, 0.92, 0.8]],
  ["necklace_l40", [0.45, 1, 0.25]],
  ["necklace_l50", [0.35, 0.85, 1]],
  ["necklace_l60", [1, 0.45, 0.15]],
  ["necklace_l70", [1, 0.2, 0.1]],
  ["necklace_l80", [0.7, 0.3, 1]],
  ["necklace_l90", [0.8, 0.2, 1]],
  ["necklace_l99", [0.25, 0.95, 1]],
]);

const BOOK_MODELS: ReadonlyMap<string, string> = new Map([
  ["book_warrior", "book_03"],
  ["book_assassin", "book_02"],
  ["book_mage", "book_05"],
  ["focus_sheet", "book_01"],
  ["scripture_dark", "book_04"],
]);

const RUNE_MODELS: ReadonlyMap<string, string> = new Map([
  ["rs_atak", "rune_07"],
  ["rs_kritik", "rune_04"],
  ["rs_delici", "rune_06"],
  ["rs_canavar", "rune_03"],
  ["rs_savunma", "rune_01"],
  ["rs_can", "rune_02"],
  ["rs_blok", "rune_09_grey"],
  ["rs_direnc_s", "rune_05"],
  ["rs_direnc_n", "rune_08"],
  ["rs_direnc_b", "rune_10"],
  ["mastery_stone", "rune_09_gold"],
]);
const MASTERY_GRADE = 3;
const RUNE_GLOW_LEVELS = [0.35, 0.7, 1.1, 1.65, 2.4];

const MATERIAL_LOOKS: ReadonlyMap<string, LootShape> = new Map([
  ["chest", CHEST],
  ["upgrade", ore(0.35, 0.7, 1)],
  ["enchant_change", scroll(0.25, 0.6, 1)],
  ["enchant_add", scroll(0.7, 0.3, 1)],
  ["blessing", scroll(1, 0.8, 0.25)],
  ["protection", crystal(0.3, 0.9, 0.85)],
  ["transfer", PINK_GEM],
  ["xp_scroll", scroll(0.45, 1, 0.45)],
  ["name_frame", crystal(1, 0.78, 0.3)],
  ["mount_look", pouch(0.95, 0.42, 0.2)],
  ["foot_ring", crystal(0.5, 0.75, 1)],
  ["weapon_glow", crystal(1, 0.6, 0.2)],
  ["armor_glow", crystal(0.7, 0.45, 1)],
  ["skill_fx", crystal(1, 0.35, 0.3)],
  ["title", scroll(1, 0.8, 0.3)],
]);

const PLAIN_EGG: Rgb = [0.9, 0.85, 0.72];
const EGG_COLORS: ReadonlyMap<string, Rgb> = new Map<string, Rgb>([
  ["egg_civciv", [0.95, 0.85, 0.55]],
  ["egg_tavsan", [0.8, 0.75, 0.7]],
  ["egg_tilki", [0.9, 0.6, 0.4]],
  ["egg_kedi", [0.85, 0.7, 0.5]],
  ["egg_baykus", [0.7, 0.6, 0.48]],
  ["egg_ejder", [0.75, 0.35, 0.3]],
  ["egg_kor_tilki", [1, 0.45, 0.18]],
]);

/** Colours by grade, which starts at 1. */
const PET_GEAR_COLORS: readonly Rgb[] = [
  [0.55, 0.53, 0.5],
  [0.78, 0.82, 0.88],
  [0.95, 0.78, 0.35],
];

/** For items without a known kind: the first row with a word that the item's name contains. */
const LOOT_KEYWORDS: readonly (readonly [words: string, shape: LootShape])[] = [
  ["skull kafatasi bone bones kemik", PLAIN_POUCH],
  ["crystal kristal", crystal(...CRYSTAL_COLOR)],
  ["gem jewel mucevher", PINK_GEM],
  ["ore cevher iron metal", ore(0.75, 0.55, 0.35)],
  ["scroll parsomen paper", scroll(0.8, 0.7, 0.5)],
  ["charm tilsim amulet", crystal(0.9, 0.75, 0.3)],
  ["pelt fur hide deri kurk feather tuy", pouch(0.62, 0.42, 0.26)],
  ["claw fang tooth pence dis", pouch(0.92, 0.9, 0.8)],
  ["venom zehir poison", pouch(0.4, 0.95, 0.25)],
  ["sap ozu resin slime ichor", pouch(1, 0.65, 0.15)],
  ["sand kum dust toz", pouch(0.95, 0.82, 0.5)],
  ["oat yulaf grain wheat", pouch(0.8, 0.66, 0.3)],
  ["food yem", pouch(0.85, 0.55, 0.3)],
  ["announce duyuru", scroll(1, 0.55, 0.3)],
  ["essence ruh soul ozut ember kor ice buz frost shadow golge", crystal(0.6, 0.5, 1)],
];
const SHAPES_BY_WORD: ReadonlyMap<string, { rank: number; shape: LootShape }> = new Map(
  LOOT_KEYWORDS.flatMap(([words, shape], rank) => words.split(" ").map((word) => [word, { rank, shape }] as const)),
);

export function lootShape(itemId: string, item: ItemDef | undefined): LootShape {
  if (!item) return PLAIN_POUCH;
  return (item.slot === "material" ? materialShape(itemId, item) : gearShape(item)) ?? slotFallbackLook(item);
}

function slotFallbackLook({ slot }: ItemDef): LootShape {
  switch (slot) {
    case "weapon":
      return pouch(0.75, 0.8, 0.9);
    case "armor":
      return pouch(0.55, 0.45, 0.4);
    case "shoes":
      return pouch(0.55, 0.38, 0.24);
    case "necklace":
    case "earring":
    case "bracelet":
    case "ring":
      return necklace(0.9, 0.7, 0.3);
    case "helmet":
    case "shield":
      return crystal(0.7, 0.72, 0.78);
    default:
      return crystal(0.8, 0.8, 0.85);
  }
}

function gearShape({ slot, model }: ItemDef): LootShape | null {
  if (slot === "weapon") return weaponShape(model);
  if (slot === "armor") return clothesShape(model);
  if (slot === "necklace") {
    const color = model.endsWith("_m") ? MYTHIC_NECKLACE_COLOR : NECKLACE_COLORS.get(model.replace(/_[nv]$/, ""));
    return color ? necklace(...color) : null;
  }
  if (slot === "ring") return ringLook(model);
  const gear = parseGearName(model);
  if (!gear) return null;
  switch (gear.family) {
    case "shield":
      return PLAIN_POUCH;
    case "earring":
    case "bracelet":
      return necklace(...gear.style.accent);
    case "helmet":
      return crystal(...gear.style.accent);
    default:
      return pouch(...gear.style.leather);
  }
}

function ringLook(model: string): LootShape | null {
  const look = RING_LOOKS.get(/^ring_l(\d+)(?:_[nv])?$/.exec(model)?.[1] ?? "");
  return look ? { kind: "ring", file: `rings/${look.file}.glb`, tint: look.tint } : null;
}

/** Look of books and rune stones; null for other items. */
function modelLootLook(itemId: string, model: string): LootShape | null {
  const book = BOOK_MODELS.get(model);
  if (book) return { kind: "book", file: `fantasy-items/${book}.glb`, glow: 1 };
  const rune = RUNE_MODELS.get(model);
  return rune ? { kind: "rune", file: `fantasy-items/${rune}.glb`, glow: runeGlow(itemId, model) } : null;
}

function materialShape(itemId: string, item: ItemDef): LootShape | null {
  const { model, materialKind = "none" } = item;
  const look = modelLootLook(itemId, model);
  if (look) return look;
  if (materialKind === "potion") return potionShape(item);
  if (materialKind === "costume") return clothesShape(`${model}_warrior`);
  if (materialKind === "weapon_look") return weaponShape(`${model}_warrior`) ?? weaponShape(`${model}_assassin`);
  if (model === "flask") return BOTTLE;
  const shape = MATERIAL_LOOKS.get(materialKind);
  if (shape) return shape;
  if (materialKind === "pet_egg") return crystal(...(EGG_COLORS.get(model) ?? PLAIN_EGG));
  if (materialKind === "pet_food") return model.endsWith("big") ? pouch(0.95, 0.75, 0.35) : pouch(0.8, 0.62, 0.32);
  if (materialKind === "pet_gear") return petGearShape(model);
  return craftShape(`${model} ${itemId}`);
}

function weaponShape(model: string): LootShape | null {
  const look = WEAPON_LOOKS.get(model);
  return look ? { kind: "weapon", file: look.file, tint: look.tint, scale: look.scale } : null;
}

function clothesShape(model: string): LootShape | null {
  const look = ARMOR_LOOKS.get(model);
  return look ? { kind: "satchel", color: look.tint } : null;
}

function runeGlow(itemId: string, model: string): number {
  const grade = model === "mastery_stone" ? MASTERY_GRADE : Number(/_(\d)$/.exec(itemId)?.[1] ?? 0);
  return RUNE_GLOW_LEVELS[Math.min(grade, RUNE_GLOW_LEVELS.length - 1)]!;
}

/** The model's name may end with size and strength, such as "_l2". */
function potionShape({ model, healMp = 0 }: ItemDef): LootShape {
  const [, letter = "m", digit = "1"] = /_([smlx])(\d)?$/.exec(model) ?? [];
  const strength = Number(digit);
  const size = strength > 2 ? 1.08 : strength > 1 ? 1 : POTION_SIZES.get(letter)!;
  return { kind: "potion", color: healMp > 0 ? MP_POTION_TINT : HP_POTION_TINT, size };
}

function petGearShape(model: string): LootShape {
  const [, part, grade = "1"] = /^pet_(weapon|armor|helmet)_([1-3])$/.exec(model) ?? [];
  const color = PET_GEAR_COLORS[Number(grade) - 1]!;
  return part === "weapon" || part === "armor" ? pouch(...color) : crystal(...color);
}

function craftShape(name: string): LootShape | null {
  let best: { rank: number; shape: LootShape } | undefined;
  for (const word of name.toLowerCase().split(/[^a-z]+/)) {
    const found = SHAPES_BY_WORD.get(word);
    if (found && (!best || found.rank < best.rank)) best = found;
  }
  return best?.shape ?? null;
}

export interface LootFx {
  beam: { height: number; width: number; alpha: number } | null;
  ring: { size: number; alpha: number } | null;
  /** Number of sparks when it lands. */
  sparkle: number;
}

const NO_FX: LootFx = { beam: null, ring: null, sparkle: 0 };
const RARE_FX: LootFx = {
  beam: { height: 2, width: 0.42, alpha: 0.45 },
  ring: { size: 0.95, alpha: 0.4 },
  sparkle: 10,
};
const EPIC_FX: LootFx = {
  beam: { height: 2.8, width: 0.5, alpha: 0.55 },
  ring: { size: 1.1, alpha: 0.48 },
  sparkle: 16,
};
const LEGENDARY_FX: LootFx = {
  beam: { height: 3.8, width: 0.6, alpha: 0.65 },
  ring: { size: 1.25, alpha: 0.55 },
  sparkle: 26,
};
const MYTHIC_FX: LootFx = {
  beam: { height: 6.5, width: 0.9, alpha: 0.8 },
  ring: { size: 1.7, alpha: 0.7 },
  sparkle: 48,
};

export function lootFx(drop: {
  rarity: Rarity | "";
  gold: number;
  isChest: boolean;
  special: boolean;
  rareTier: RareTier | null;
}): LootFx {
  if (drop.gold > 0) return NO_FX;
  if (drop.rareTier === "mitik") return MYTHIC_FX;
  if (drop.isChest) return EPIC_FX;
  if (drop.rareTier || drop.special || drop.rarity === "legendary") return LEGENDARY_FX;
  if (drop.rarity === "epic") return EPIC_FX;
  return drop.rarity === "rare" ? RARE_FX : NO_FX;
}
