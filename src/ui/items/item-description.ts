/** Everything that the interface says about an item, so that all windows say the same. */

import { serverNow } from "#platform/server/server-clock";
import type { ItemPowerDelta } from "#shared/character/battle-power";
import { nameOfClass } from "#shared/character/classes";
import { COSMETIC_SLOT_LABELS, cosmeticSlotOf } from "#shared/character/cosmetics";
import { PET_GEAR_LABELS } from "#shared/character/pets";
import { FULL_BONUSES } from "#shared/items/bonus-text";
import {
  hasSpecialBonuses,
  PLAIN_ITEM_COLOR,
  RARE_TIER_LABELS,
  RARITY_LABELS,
  rareTierOf,
  rarityColor,
} from "#shared/items/item-colors";
import { GIFT_TAG_TEXT, isBound, isLocked } from "#shared/items/item-state";
import { shareText } from "#shared/number-endings";
import { formatDecimal } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import type { Bonus, ClassId, RareTier } from "#shared/protocol/words";
import { timeLeftText } from "#shared/time-texts";
import { bonusAmountText, bonusName, mitikLifeCount, mitikLivesText, powerNumberText, slotName } from "./item-texts";
import { materialDescription } from "./item-use-texts";
import { type ChestSummary, dropInfoText } from "./loot-rows";
import { type SoulStoneLine, soulStoneLines } from "./soul-stone-lines";

const LOCKED_TOOLTIP_LINE = "🔒 Kilitli – satılamaz, yok edilemez, takas edilemez";

export interface ItemViewer {
  level: number;
  cls: ClassId;
}

/** Null where a line is left out. */
export interface ItemDescription {
  name: string;
  /** The name with its upgrade level. */
  title: string;
  /** "#rrggbb". */
  color: string;
  special: boolean;
  tag: string | null;
  rareTier: RareTier | null;
  rareNote: string | null;
  mitikLives: { text: string; left: number; last: boolean } | null;
  plus: number;
  qty: number;
  rarityName: string | null;
  slotName: string;
  requirements: ItemRequirement[];
  stats: ItemStat[];
  fixedBonus: BonusLine | null;
  bonusHeader: string | null;
  bonuses: BonusLine[];
  fiveOfFive: boolean;
  specialHeader: string | null;
  specialBonuses: BonusLine[];
  socketHeader: string | null;
  sockets: SoulStoneLine[];
  description: string | null;
  chest: ChestSummary | null;
  gift: string | null;
  locked: string | null;
  timeLeft: string | null;
  power: string | null;
  powerDelta: { text: string; up: boolean } | null;
}

export interface BonusLine {
  name: string;
  value: string;
}

export interface ItemRequirement {
  text: string;
  ok: boolean;
}

export interface ItemStat {
  label: string;
  value: string;
  /** "" for none. */
  detail: string;
}

export interface DescribeOptions {
  /** The server's clock when absent. */
  now?: number;
  power?: ItemPowerDelta | null;
}

/** Without a viewer every requirement counts as met. */
export function describeItem(
  item: ItemInstance,
  map: MapInfo,
  viewer: ItemViewer | null,
  { now = serverNow(), power = null }: DescribeOptions = {},
): ItemDescription {
  const def = ownEntry(map.items, item.itemId);
  const gear = def && def.slot !== "material" ? def : null;
  const name = def?.name ?? item.itemId;
  const plus = gear ? item.plus : 0;
  const special = gear !== null && hasSpecialBonuses(gear);
  const rareTier = rareTierOf(gear);
  const chest = dropInfoText(def, map.items);
  const isLinked = item.uid === ""; // a link in the chat doesn't say which stones the item holds
  const sockets = gear && !isLinked ? soulStoneLines(item, map) : null;
  return {
    name,
    title: plus > 0 ? `${name} +${plus}` : name,
    color: gear || chest ? rarityColor(item.rarity, chest !== null, special, rareTier) : PLAIN_ITEM_COLOR,
    special,
    tag: rareTier ? RARE_TIER_LABELS[rareTier].toLocaleUpperCase("tr") : special ? "ÖZEL" : null,
    rareTier,
    rareNote: rareTier && gear?.rareMap ? `Yalnız ${gear.rareMap} haritasında düşer` : null,
    mitikLives: rareTier === "mitik" ? livesLeft(item, map) : null,
    plus,
    qty: item.qty,
    rarityName: gear ? (ownEntry(RARITY_LABELS, item.rarity ?? "common") ?? null) : null,
    slotName: kindName(item.itemId, def, map, chest !== null),
    requirements: requirementsOf(def, viewer),
    stats: gear ? gearStats(gear, plus, map) : potionStats(def, map),
    fixedBonus: gear?.fixedBonus ? bonusLine(gear.fixedBonus, bonusName(map, gear.fixedBonus.id)) : null,
    bonusHeader: gear ? `Efsunlar ${item.bonuses.length}/${FULL_BONUSES}` : null,
    bonuses: item.bonuses.map((bonus) => bonusLine(bonus, bonus.name ?? bonusName(map, bonus.id))),
    fiveOfFive: gear !== null && item.bonuses.length >= FULL_BONUSES,
    specialHeader: special ? "Özel efsunlar" : null,
    specialBonuses: special ? (item.special ?? []).map((bonus) => bonusLine(bonus, specialName(map, bonus))) : [],
    socketHeader: sockets?.header ?? null,
    sockets: sockets?.lines ?? [],
    description: def && !gear ? materialDescription(map, item.itemId, def) : null,
    chest,
    gift: isBound(item) ? GIFT_TAG_TEXT : null,
    locked: isLocked(item) ? LOCKED_TOOLTIP_LINE : null,
    timeLeft: item.expiresAt === undefined ? null : timeLeftText(item.expiresAt, now),
    power: gear && power ? `SG +${powerNumberText(power.own)}` : null,
    powerDelta: gear && power && Math.round(power.delta) !== 0 ? powerChange(power.delta) : null,
  };
}

/** Attack or defence at an upgrade level. */
export function upgradedStat(base: number, plus: number, map: MapInfo, stat: "attack" | "defense"): number {
  return base * (1 + upgradePercent(plus, map, stat) / 100);
}

function upgradePercent(plus: number, map: MapInfo, stat: "attack" | "defense"): number {
  const step = map.upgrade[plus - 1];
  return (stat === "attack" ? step?.attackBonusPercent : step?.defenseBonusPercent) ?? 0;
}

function livesLeft(item: ItemInstance, map: MapInfo): ItemDescription["mitikLives"] {
  const lives = mitikLifeCount(map);
  const left = Math.max(0, lives - (item.fails ?? 0));
  return { text: mitikLivesText(lives, left), left, last: left <= 1 };
}

function kindName(itemId: string, def: ItemDef | undefined, map: MapInfo, isChest: boolean): string {
  if (isChest) return "Sandık";
  return petItemKindName(map, itemId) ?? cosmeticSlotLabel(def) ?? slotName(def?.slot ?? "material", def?.cls ?? "any");
}

function petItemKindName(map: MapInfo, itemId: string): string | null {
  const kind = map.pets && ownEntry(map.pets.items, itemId)?.kind;
  if (!kind) return null;
  return kind === "egg" ? "Pet Yumurtası" : kind === "food" ? "Pet Yemi" : PET_GEAR_LABELS[kind];
}

function cosmeticSlotLabel(def: ItemDef | undefined): string | null {
  const slot = cosmeticSlotOf(def);
  return slot && COSMETIC_SLOT_LABELS[slot];
}

function requirementsOf(def: ItemDef | undefined, viewer: ItemViewer | null): ItemRequirement[] {
  const requirements: ItemRequirement[] = [];
  if (!def || (def.slot === "material" && def.materialKind !== "potion")) return requirements;
  if (def.levelReq > 1) {
    requirements.push({ text: `Seviye ${def.levelReq}`, ok: !viewer || viewer.level >= def.levelReq });
  }
  if (def.slot !== "material" && def.cls !== "any") {
    const className = nameOfClass(def.cls);
    requirements.push({ text: `Sınıf: ${className}`, ok: !viewer || viewer.cls === def.cls });
  }
  return requirements;
}

function gearStats(gear: ItemDef, plus: number, map: MapInfo): ItemStat[] {
  const stats: ItemStat[] = [];
  const add = (label: string, base: number | undefined, stat: "attack" | "defense"): void => {
    if (!base || base <= 0) return;
    const value = String(Math.round(upgradedStat(base, plus, map, stat)));
    const detail = map.upgrade[plus - 1] ? `(${base} +%${upgradePercent(plus, map, stat)})` : "";
    stats.push({ label, value, detail });
  };
  add("Saldırı", gear.baseAttack, "attack");
  add("Savunma", gear.baseDefense, "defense");
  if (gear.baseHp && gear.baseHp > 0) stats.push({ label: "Can", value: `+${gear.baseHp}`, detail: "" });
  return stats;
}

function potionStats(def: ItemDef | undefined, map: MapInfo): ItemStat[] {
  if (def?.materialKind !== "potion") return [];
  const { healHp = 0, healMp = 0 } = def;
  const { potionCooldownMs, potionRules } = map.rules;
  const stats: ItemStat[] = [];
  if (healHp > 0) stats.push({ label: "Can", value: `+${healHp}`, detail: "" });
  if (healMp > 0) stats.push({ label: "Mana", value: `+${healMp}`, detail: "" });
  if (potionCooldownMs > 0) stats.push({ label: "Bekleme", value: secondsText(potionCooldownMs), detail: "" });
  if (!potionRules || healHp <= 0) return stats;
  if (potionRules.maxHealPercent < 100) {
    stats.push({ label: "En çok", value: `canının ${shareText(potionRules.maxHealPercent)}`, detail: "" });
  }
  stats.push({
    label: "PvP'de",
    value: `en çok %${potionRules.pvpMaxHealPercent}`,
    detail: `(bekleme ${secondsText(potionRules.pvpCooldownMs)})`,
  });
  return stats;
}

function secondsText(ms: number): string {
  return `${formatDecimal(Math.round(ms / 100) / 10)} sn`;
}

function specialName(map: MapInfo, bonus: Bonus): string {
  return bonus.name ?? ownEntry(map.specialBonuses, bonus.id) ?? bonus.id;
}

function bonusLine({ id, value }: Bonus, name: string): BonusLine {
  return { name, value: bonusAmountText(id, value) };
}

function powerChange(delta: number): { text: string; up: boolean } {
  const up = delta > 0;
  return { text: `Kuşanırsan: SG ${up ? "+" : "−"}${powerNumberText(delta)}`, up };
}
