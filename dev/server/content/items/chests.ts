import type { ChestContents, DropOdds, ItemDef } from "../../../../src/shared/protocol/items";
import type { Rarity } from "../../../../src/shared/protocol/words";
import { MONSTERS, potionSize, stepAt } from "../monsters";

const RARE_STEPS = [20, 30, 40, 50, 60, 70, 80, 90];

/** Where each boss is met. */
const HOMES: Record<string, string> = {
  old_claw: "Yeşilova",
  guardian: "Kızılyaprak Ormanı",
  bone_lord: "Fısıltı Vadisi",
  sand_king: "Altınkum Çölü",
  frost_giant: "Ayazdağ",
  fire_dragon: "Korkaya",
  shadow_lord: "Unutulmuş Tapınak",
  void_sovereign: "Unutulmuş Tapınak",
  dz_crypt_warden: "Kemik Mahzeni",
  dz_crypt_king: "Kemik Mahzeni",
  dz_ice_guard: "Buzul Mağarası",
  dz_ice_mother: "Buzul Mağarası",
  dz_fire_warden: "Ejder İni",
  dz_fire_dragon: "Ejder İni",
  gold_dragon: "Ejder Arenası",
  black_dragon: "Ejder Arenası",
  void_dragon: "Ejder Arenası",
};

export const CHESTS: Record<string, ItemDef> = {};

for (const [boss, { name, level, kind }] of Object.entries(MONSTERS)) {
  if (kind !== "boss") continue;
  CHESTS[`chest_${boss}`] = {
    name: `${name} Sandığı`,
    slot: "material",
    materialKind: "chest",
    cls: "any",
    levelReq: 1,
    price: 100 + level * 20,
    model: "chest",
    stackable: true,
    chest: contents(name, level, HOMES[boss] ?? ""),
  };
}

function contents(bossName: string, level: number, mapName: string): ChestContents {
  const step = stepAt(level);
  const gear = ["sword", "dagger", "staff", "armor", "cloak", "robe"].map((family) => `${family}_l${step}`);
  const rareStep = RARE_STEPS.findLast((rare) => rare <= level);
  const suffix = rareStep && rareStep % 20 === 0 ? "n" : "v";
  const rare = rareStep ? ["sword", "dagger", "staff", "ring"].map((family) => `${family}_l${rareStep}_${suffix}`) : [];
  const supplies = [`hp_${potionSize(level)}`, "u_iron", "enchant_add"];
  const finds = ["u_steel", "blessing", "protection", "rs_atak_1", "rs_can_1"];
  return {
    drops: [...supplies, ...gear, ...finds, ...rare],
    dropRarity: Object.fromEntries(gear.map((id): [string, Rarity] => [id, "epic"])),
    rare,
    odds: { ...odds(supplies, "kesin"), ...odds(gear, "sik"), ...odds(finds, "ara"), ...odds(rare, "seyrek") },
    bossName,
    mapName,
    goldMin: 80 + level * 30,
    goldMax: 200 + level * 80,
  };
}

function odds(ids: string[], word: DropOdds): Record<string, DropOdds> {
  return Object.fromEntries(ids.map((id) => [id, word]));
}
