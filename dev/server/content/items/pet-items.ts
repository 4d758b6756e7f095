import type { PetCatalogue, PetItemDef } from "#shared/protocol/catalogue/pets";
import type { ItemDef, MaterialKind } from "#shared/protocol/items";

const SPECIES: PetCatalogue["species"] = {
  civciv: { name: "Civciv", height: 0.3 },
  tavsan: { name: "Tavşan", height: 0.35 },
  tilki: { name: "Tilki", height: 0.42 },
  kedi: { name: "Tekir", height: 0.36 },
  baykus: { name: "Baykuş", height: 0.42 },
  ejder: { name: "Yavru Ejder", height: 0.5 },
  kor_tilki: { name: "Kor Tilki", height: 0.46, model: "tilki", tint: "#ff9a5a" },
};

const GRADES = [
  { word: "Bakır", level: 1, attackPct: 1, hpPct: 1, crit: 0.5 },
  { word: "Gümüş", level: 20, attackPct: 2, hpPct: 2, crit: 1 },
  { word: "Altın", level: 45, attackPct: 3.5, hpPct: 3.5, crit: 2 },
];
const GEAR = { weapon: "Pet Pençesi", armor: "Pet Yeleği", helmet: "Pet Külahı" } as const;

export const PET_ITEMS: Record<string, ItemDef> = {};
const uses: Record<string, PetItemDef> = {};

function add(id: string, name: string, materialKind: MaterialKind, price: number, use: PetItemDef, levelReq = 1): void {
  PET_ITEMS[id] = { name, slot: "material", materialKind, cls: "any", levelReq, price, model: id };
  uses[id] = use;
}

for (const [species, { name }] of Object.entries(SPECIES))
  add(`egg_${species}`, `${name} Yumurtası`, "pet_egg", 1_000, { kind: "egg", species });
add("pet_food", "Pet Yemi", "pet_food", 60, { kind: "food", xp: 100 });
add("pet_food_big", "Ballı Pet Yemi", "pet_food", 300, { kind: "food", xp: 600 });
PET_ITEMS.pet_food!.stackable = true;
PET_ITEMS.pet_food_big!.stackable = true;
for (const [kind, name] of Object.entries(GEAR) as [keyof typeof GEAR, string][])
  GRADES.forEach(({ word, level, attackPct, hpPct, crit }, index) => {
    const gains = { weapon: { attackPct }, armor: { hpPct }, helmet: { crit } }[kind];
    add(`pet_${kind}_${index + 1}`, `${word} ${name}`, "pet_gear", 300 * (index + 1) ** 2, { kind, ...gains }, level);
  });

export const PETS: PetCatalogue = {
  maxOwned: 6,
  followDistance: 1.5,
  species: SPECIES,
  levels: Array.from({ length: 30 }, (_, index) => ({
    attackPct: Math.round((1 + index * 0.25) * 100) / 100,
    hpPct: Math.round((1 + index * 0.25) * 100) / 100,
    crit: Math.round(index * 0.1 * 100) / 100,
    xpToNext: index === 29 ? 0 : 40 + index * 30,
  })),
  items: uses,
};
