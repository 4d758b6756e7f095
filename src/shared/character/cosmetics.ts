/** Looks without strength: their slots, their shop, and the text in which the server tells who wears what. */

import type { ShopCategory } from "#shared/protocol/catalogue/shop";
import type { ItemDef, MaterialKind } from "#shared/protocol/items";
import type { CosmeticSlot } from "#shared/protocol/words";

export const COSMETIC_SLOT_LABELS: Record<CosmeticSlot, string> = {
  costume: "Kostüm",
  weaponLook: "Silah Görünüşü",
  mountLook: "At Görünüşü",
  nameFrame: "İsim Çerçevesi",
  footRing: "Ayak Altı Halkası",
  weaponGlow: "Silah Parlaması",
  armorGlow: "Zırh Parlaması",
  skillFx: "Skill Efekti",
  title: "Ünvan",
};

export const COSMETIC_SLOTS = Object.keys(COSMETIC_SLOT_LABELS) as readonly CosmeticSlot[];

const MATERIAL_KIND_SLOTS: ReadonlyMap<MaterialKind, CosmeticSlot> = new Map([
  ["costume", "costume"],
  ["weapon_look", "weaponLook"],
  ["mount_look", "mountLook"],
  ["name_frame", "nameFrame"],
  ["foot_ring", "footRing"],
  ["weapon_glow", "weaponGlow"],
  ["armor_glow", "armorGlow"],
  ["skill_fx", "skillFx"],
  ["title", "title"],
]);

export const COSMETIC_SHOP_CATEGORIES: readonly ShopCategory[] = [
  "halka",
  "silah_parlamasi",
  "zirh_parlamasi",
  "skill",
  "isim",
  "unvan",
  "diger",
];

export const COSMETIC_SHOP_CATEGORY_LABELS: Record<ShopCategory, string> = {
  halka: "Ayak Altı Halkası",
  silah_parlamasi: "Silah Parlaması",
  zirh_parlamasi: "Zırh Parlaması",
  skill: "Skill Efektleri",
  isim: "İsim Etiketi",
  unvan: "Ünvan",
  diger: "Diğer",
};

export function cosmeticSlotOf(def: Pick<ItemDef, "slot" | "materialKind"> | null | undefined): CosmeticSlot | null {
  if (def?.slot !== "material" || !def.materialKind) return null;
  return MATERIAL_KIND_SLOTS.get(def.materialKind) ?? null;
}

/** Cosmetic ids, "" for none. Shared by all who ask: never change it. */
export interface CosmeticLook {
  readonly ring: string;
  readonly weaponGlow: string;
  readonly armorGlow: string;
  readonly skillFx: string;
  readonly title: string;
}

const NO_LOOK: CosmeticLook = { ring: "", weaponGlow: "", armorGlow: "", skillFx: "", title: "" };
const MAX_CACHED = 512;
const looks = new Map<string, CosmeticLook>();

export function isCosmeticId(text: string): boolean {
  return /^[a-z0-9_]+$/.test(text);
}

/** @frame Reads "ring|weaponGlow|armorGlow|skillFx|title", for every player, hence the cache. */
export function parseLook(text: string | null | undefined): CosmeticLook {
  if (!text) return NO_LOOK;
  const known = looks.get(text);
  if (known) return known;
  const [ring = "", weaponGlow = "", armorGlow = "", skillFx = "", title = ""] = text
    .split("|")
    .map((part) => (isCosmeticId(part) ? part : ""));
  const look = { ring, weaponGlow, armorGlow, skillFx, title };
  if (looks.size > MAX_CACHED) looks.clear();
  looks.set(text, look);
  return look;
}
