/** What a thing from the bag is good for, in a sentence or two. */

import { PET_GEAR_LABELS } from "#shared/character/pets";
import { stoneById, stoneEffectText } from "#shared/items/sockets";
import { buffText, usableById } from "#shared/items/systems";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { StoneDef, SystemsSettings, UsableDef, UsableUse } from "#shared/protocol/catalogue/systems";
import type { ItemDef, MaterialKind } from "#shared/protocol/items";
import { petBonusText, systemsOf } from "./item-texts";

/** Null for whatever needs no explanation. Keys stand in it as `withKeyNames` knows them. */
export function materialDescription(map: MapInfo, itemId: string, def: ItemDef): string | null {
  return petItemText(map, itemId) ?? itemUseText(map, itemId) ?? kindText(map, def.materialKind);
}

function petItemText(map: MapInfo, itemId: string): string | null {
  const item = map.pets && ownEntry(map.pets.items, itemId);
  if (!map.pets || !item) return null;
  if (item.kind === "egg") {
    const species = item.species ?? "";
    const name = ownEntry(map.pets.species, species)?.name ?? species;
    const life = item.petDays ? ` ${item.petDays} gün yaşar.` : "";
    return `Çift tıkla: yumurtadan bir ${name} çıkar.${life} Bütün petler eşit güçtedir; görünüşleri farklıdır.`;
  }
  if (item.kind === "food") return `Çift tıkla: çağrılı petine +${formatCount(item.xp ?? 0)} tecrübe.`;
  const { attackPct = 0, hpPct = 0, crit = 0 } = item;
  const bonus = petBonusText({ attackPct, hpPct, crit });
  return `${PET_GEAR_LABELS[item.kind]}: ${bonus}. Çift tıkla (çağrılı pete takılır) ya da Pet penceresindeki yuvaya sürükle.`;
}

function itemUseText(map: MapInfo, itemId: string): string | null {
  const systems = systemsOf(map);
  const stone = stoneById(systems, itemId);
  if (stone) return stoneText(stone, systems.config);
  const usable = usableById(systems, itemId);
  return usable && (ownEntry(USE_TEXTS, usable.use)?.(systems.config, usable) ?? null);
}

const SLOT_DATIVE_WORDS = { weapon: "silaha", armor: "zırha" };

function stoneText(stone: StoneDef, config: SystemsSettings): string {
  const targets = stone.slots.map((slot) => ownEntry(SLOT_DATIVE_WORDS, slot) ?? slot).join(" ya da ");
  const scaling = config.socket_level_scaling ? " (en yüksek seviyeli eşyada; düşük seviyeli eşyada daha az)" : "";
  const combining =
    stone.combineChance > 0
      ? ` ${config.stone_combine_count} tanesi Demircide birleşir (%${stone.combineChance}).`
      : "";
  return (
    `Demircide ${targets} takılır: ${stoneEffectText(stone, stone.value)}${scaling}. ` +
    `Takma şansı %${stone.addChance}; başarısız olursa taş kırılır.${combining}`
  );
}

const USE_TEXTS: Record<UsableUse, (config: SystemsSettings, usable: UsableDef) => string> = {
  buff: (_, usable) => `Çift tıkla: ${buffText(usable)}. Aynı türden iki etki üst üste binmez; ölünce silinmez.`,
  town_return: () => "Çift tıkla: kısa bir hazırlıktan sonra bulunduğun haritanın köyüne döner. Savaşta kullanılamaz.",
  memory: (config) =>
    "Çift tıkla: bulunduğun yeri hatırlar; sonra yine kullanınca oraya döner " +
    `(dönüşte parşömen harcanır, ${config.memory_cooldown_minutes} dk bekleme). Savaşta kullanılamaz.`,
  socket_open: (config) => `Demircide silah ya da zırha bir Ruh Taşı yuvası daha açar (en çok ${config.socket_max}).`,
  socket_remove: () => "Demircide bir yuvadaki taşı (ya da kırık taşı) söker; yuva boşalır.",
  skill_book: () =>
    "Bütün puanları verilmiş bir beceriyi Usta kademelerinde (M1–M10) geliştirir. Beceriler ({skills}) penceresinden okunur.",
  skill_stone: () =>
    "M10 olmuş bir beceriyi Büyük Usta (G) ve Kusursuz (P) kademelerine taşır. Beceriler ({skills}) penceresinden kullanılır.",
  read_boost: (config) =>
    `Beceri çalışırken kullanılır: bekleme süresini yok sayar ve şansı %${config.skill_read_boost_percent} artırır.`,
  pickaxe: () => "Çantandayken maden damarlarını kazabilirsin (damara tıkla ya da yanında {interact}).",
  stone_box: () => "Çift tıkla: içinden rastgele bir Ruh Taşı çıkar.",
  apple_vip: (config) =>
    "Diyarın ücra köşelerinde, altın ışıltının altında saklı kadim bir elma. " +
    `${config.hidden_vip_apples} tane toplayınca çift tıkla: ${config.hidden_vip_days} gün VIP kazanırsın ` +
    "(VIP'in varsa süresine eklenir).",
  season_pass: () =>
    "Çift tıkla: bu sezonun premium Sezon Yolu açılır (Mağaza'daki Premium Sezon Yolu ile aynı). " +
    "Yalnız sezon sürerken ve premium yol kapalıyken kullanılır.",
  recipe: () =>
    "Çift tıkla: tarifi kalıcı olarak öğrenirsin. " +
    "Sonra Tarifler penceresinden ({recipes}) Minik'e gitmeden, elindeki malzemelerle her yerde üretebilirsin.",
};

function kindText(map: MapInfo, kind: MaterialKind = "none"): string | null {
  if (kind === "blessing") return `Artı basma şansını %${map.rules.blessingBonusPercent} artırır.`;
  if (kind === "protection") return `+${map.rules.downgradeFrom} ve üstünde başarısız olursa seviye düşmesini önler.`;
  return MATERIAL_DESCRIPTIONS.get(kind) ?? null;
}

const wearText = (slot: string, effect: string): string =>
  `Çift tıkla ya da Envanterdeki ${slot} yuvasına sürükle. ${effect}`;

const MATERIAL_DESCRIPTIONS: ReadonlyMap<MaterialKind, string> = new Map([
  ["upgrade", "Demircide artı basmak için kullanılır."],
  ["enchant_change", "Eşyanın efsunlarını yeniden çeker (efsun sayısı aynı kalır)."],
  ["enchant_add", "Eşyaya bir efsun eklemeyi dener. Efsun sayısı arttıkça şans düşer."],
  ["transfer", "Efsunları aynı türdeki başka bir eşyaya aktarır. Artı seviyesi aktarılmaz."],
  ["potion", "Çift tıklayınca içilir. Hızlı yuvaya sürükle: {potionHp} can, {potionMp} mana iksiri içer."],
  ["craft", "Eşya yapımında kullanılan malzeme."],
  [
    "chest",
    "Envanterde tıkla: sandığı aç. İçindekiler açınca belli olur. Satılabilir, takas edilebilir, pazara konabilir.",
  ],
  ["xp_scroll", "Çift tıkla: canavarlardan gelen tecrübe 1 saat 2 katı olur. Süre üst üste eklenir."],
  ["costume", wearText("Kostüm", "Yalnız görünüşü değiştirir, güç vermez.")],
  ["weapon_look", wearText("Silah Görünüşü", "Silahın görünüşü değişir; güç ve artı parlaması aynı kalır.")],
  [
    "mount_look",
    wearText(
      "At Görünüşü",
      "Takılıyken Seyis boyasının yerine bu görünür; çıkarınca boyalı rengin geri gelir. Hız ve güç aynı kalır.",
    ),
  ],
  ["name_frame", wearText("İsim Çerçevesi", "İsminin çevresinde çerçeve çıkar (etikette ve sohbette); güç vermez.")],
  [
    "foot_ring",
    wearText(
      "Halka",
      "Ayaklarının altında dönen bir büyü çemberi çıkar; herkes görür. Yuvadan çıkarınca kapanır. Güç vermez.",
    ),
  ],
  ["weapon_glow", wearText("Silah Parlaması", "Silahın bu renkte parlar (artı seviyesi ne olursa olsun). Güç vermez.")],
  ["armor_glow", wearText("Zırh Parlaması", "Zırhın bu renkte parlar (artı seviyesi ne olursa olsun). Güç vermez.")],
  [
    "skill_fx",
    wearText(
      "Skill Efekti",
      "Becerilerinin patlamaları ve izleri bu renkte görünür; hasar, menzil ve süre aynı kalır.",
    ),
  ],
  ["title", wearText("Ünvan", "İsminin üstünde bu ünvan yazar (seviye ünvanının yerine). Güç vermez.")],
]);
