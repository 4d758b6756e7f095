import type { ItemDef, MaterialKind } from "#shared/protocol/items";

/** Name, kind, look and price of everything that is neither worn nor drunk. Sold as junk where the last word says so. */
const ROWS: Record<string, [name: string, kind: MaterialKind, model: string, price: number, junk?: "junk"]> = {
  // What animals and monsters leave behind
  wolf_pelt: ["Yaban Postu", "craft", "pelt", 8],
  wolf_fang: ["Kurt Dişi", "craft", "fang", 6],
  bear_claw: ["Ayı Pençesi", "craft", "claw", 14],
  bandit_scarf: ["Haydut Kuşağı", "none", "hide", 12, "junk"],
  old_bone: ["Çürük Kemik", "none", "bone", 10, "junk"],
  cursed_bone: ["Lanetli Kemik", "craft", "bone", 24],
  ghost_essence: ["Hayalet Özü", "craft", "essence", 30],
  scorpion_venom: ["Çöl Zehri", "craft", "venom", 36],
  spider_silk: ["Kara Örümcek İpeği", "craft", "pelt", 34],
  desert_sand: ["Fısıldayan Kum", "none", "sand", 18, "junk"],
  frost_core: ["Ayaz Çekirdeği", "craft", "ice crystal", 60],
  yeti_fur: ["Kar Kürkü", "craft", "fur", 55],
  ember_core: ["Sönmeyen Kor", "craft", "ember", 80],
  lizard_scale: ["Kül Pulu", "none", "hide", 40, "junk"],
  shadow_dust: ["Gölge Tozu", "craft", "shadow", 110],
  void_shard: ["Boşluk Kırığı", "craft", "crystal", 150],
  dragon_scale: ["Ejder Pulu", "craft", "hide", 400],

  // Ore from the veins
  iron_ore: ["Demir Cevheri", "craft", "ore", 10],
  silver_ore: ["Gümüş Cevheri", "craft", "ore", 35],
  gold_ore: ["Altın Cevheri", "craft", "ore", 90],
  pickaxe: ["Kazma", "none", "iron", 50],

  // For the smith
  u_iron: ["Dövme Demir", "upgrade", "u_iron", 30],
  u_steel: ["Su Verilmiş Çelik", "upgrade", "u_steel", 400],
  u_star: ["Yıldız Demiri", "upgrade", "u_star", 1_500],
  blessing: ["Hızır Duası", "blessing", "blessing", 400],
  protection: ["Koruma Tılsımı", "protection", "protection", 600],
  enchant_add: ["Efsun Mührü", "enchant_add", "enchant_add", 250],
  enchant_change: ["Efsun Kâğıdı", "enchant_change", "enchant_change", 150],
  transfer: ["Aktarım Taşı", "transfer", "transfer", 1_200],
  socket_open: ["Yuva Açma Keskisi", "none", "ore", 800],
  socket_remove: ["Taş Kerpeteni", "none", "iron", 500],

  // For skills
  book_warrior: ["Savaş Risalesi", "none", "book_warrior", 3_000],
  book_assassin: ["Gölge Risalesi", "none", "book_assassin", 3_000],
  book_mage: ["Büyü Risalesi", "none", "book_mage", 3_000],
  mastery_stone: ["Üstat Taşı", "none", "mastery_stone", 2_000],
  focus_sheet: ["Münzevi Tavsiyesi", "none", "focus_sheet", 700],

  // Used from the bag
  xp_scroll: ["Çifte Tecrübe Parşömeni", "xp_scroll", "xp_scroll", 500],
  town_scroll: ["Köye Dönüş Parşömeni", "none", "scroll", 60],
  memory_scroll: ["Hafıza Parşömeni", "none", "scroll", 200],
  tonic_wolf: ["Kurt Yüreği Şerbeti", "none", "flask", 180],
  tonic_oak: ["Meşe Kabuğu Şerbeti", "none", "flask", 180],
  tonic_wind: ["Yel Şerbeti", "none", "flask", 180],
  tonic_eagle: ["Kartal Gözü Şerbeti", "none", "flask", 220],
  stone_box: ["Mühürlü Taş Kutusu", "none", "ruh essence", 900],
  golden_apple: ["Kadim Elma", "none", "jewel", 0],
  season_pass: ["Yol Fermanı", "none", "scroll", 0],
  s_announce: ["Duyuru Parşömeni", "none", "announce", 150],
  s_wheel_ticket: ["Çark Bileti", "none", "paper", 250],
  recipe_dragon: ["Karanlık Ordu Yeleği Tarifi", "none", "scroll", 3_000],
  recipe_frost: ["Korkaya Asası Tarifi", "none", "scroll", 2_000],

  // Asked for by quests and by the scholar
  lost_letter: ["Islak Mektup", "none", "paper", 0],
  healing_herb: ["Lokman Otu", "craft", "wheat", 4],
  scored_fang: ["Çizikli Diş", "none", "fang", 0],
  ancient_tablet: ["Kırık Yazıt", "none", "ore", 0],
  ghost_lantern: ["Ölü Kandili", "none", "charm", 0],
  dragon_tear: ["Ejder Gözyaşı", "none", "gem", 0],
};

export const MATERIALS: Record<string, ItemDef> = {};

for (const [id, [name, materialKind, model, price, junk]] of Object.entries(ROWS)) {
  MATERIALS[id] = { name, slot: "material", materialKind, cls: "any", levelReq: 1, price, model, stackable: true };
  if (junk) MATERIALS[id].junk = true;
}
