import type { ChestContents, DropOdds, ItemDef } from "#shared/protocol/items";
import type { Rarity } from "#shared/protocol/words";
import { MONSTERS, potionSize, stepAt } from "../monsters";
import { EQUIPMENT } from "./equipment";

/** Where each boss is met. */
const HOMES: Record<string, string> = {
  old_claw: "Başlangıç Ovası",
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
  black_dragon: "Karanlık Arena",
  void_dragon: "VIP Arenası",
};

/** What only one boss keeps. */
const TROPHIES: Record<string, string[]> = {
  old_claw: ["egg_tavsan"],
  guardian: ["egg_tilki", "look_korpence", "bracelet_l20"],
  bone_lord: ["egg_kedi", "ring_blood"],
  sand_king: ["mount_gumus", "wglow_altin"],
  frost_giant: ["egg_baykus", "ring_frost", "sfx_w_buz", "sfx_a_ayaz"],
  fire_dragon: ["egg_kor_tilki", "mount_kizil_kara", "aglow_kor"],
  shadow_lord: ["mount_altin_yagiz", "aglow_golge", "sfx_w_hiclik", "sfx_m_hiclik"],
  void_sovereign: [
    ...["mount_altin", "ring_arcane", "title_ejder", "shield_l99", "bracer_l99", "helmet_l99", "hood_l99"],
    ...["boots_l99", "necklace_l99", "earring_l99", "bracelet_l99", "ring_l99"],
  ],
  dz_crypt_warden: ["wglow_zehir", "sfx_a_zehir"],
  dz_crypt_king: ["costume_mahzen", "look_mahzen"],
  dz_ice_guard: ["aglow_zehir", "sfx_m_zumrut"],
  dz_ice_mother: ["costume_buzul", "look_buzul"],
  dz_fire_warden: ["mount_kizil_ak"],
  dz_fire_dragon: ["costume_azdaha", "look_azdaha"],
  gold_dragon: ["costume_sampiyon", "look_alev"],
  black_dragon: ["costume_ejder", "look_ejderkiran"],
  void_dragon: ["costume_vip_altin", "look_vip_altin"],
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
    chest: contents(name, level, HOMES[boss] ?? "", TROPHIES[boss] ?? []),
  };
}

function contents(bossName: string, level: number, mapName: string, trophies: string[]): ChestContents {
  const step = stepAt(level);
  const gear = ["sword", "dagger", "staff", "armor", "cloak", "robe"].map((family) => `${family}_l${step}`);
  const rare = [...highest(/_l\d+_[nv]$/, level), ...highest(/_l\d+_m$/, level), ...highest(/_special_l\d+$/, level)];
  const supplies = [`hp_${potionSize(level)}`, "u_iron", "enchant_add"];
  const grade = level < 30 ? 1 : level < 60 ? 2 : 3;
  const finds = [
    ...["u_steel", "blessing", "protection", "transfer", "socket_open", "socket_remove"],
    ...["book_warrior", "book_assassin", "book_mage", `rs_atak_${grade}`, `rs_can_${grade}`],
    ...["weapon", "armor", "helmet"].map((kind) => `pet_${kind}_${grade}`),
    ...trophies,
  ];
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

/** The equipment of a kind that is made for the highest level up to this one. */
function highest(kind: RegExp, level: number): string[] {
  const pieces = Object.entries(EQUIPMENT).filter(([id, { levelReq }]) => kind.test(id) && levelReq <= level);
  const best = Math.max(...pieces.map(([, { levelReq }]) => levelReq));
  return pieces.filter(([, { levelReq }]) => levelReq === best).map(([id]) => id);
}

function odds(ids: string[], word: DropOdds): Record<string, DropOdds> {
  return Object.fromEntries(ids.map((id) => [id, word]));
}
