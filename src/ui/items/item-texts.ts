/** Names and figures of items, as every window writes them. */

import type { PetStatBonus } from "#shared/character/pets";
import { buffText, DEFAULT_SYSTEMS, USABLE_KINDS, usableById } from "#shared/items/systems";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { BonusScale } from "#shared/protocol/catalogue/classes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SystemsConfig, UsableUse } from "#shared/protocol/catalogue/systems";
import type { ItemSlot } from "#shared/protocol/items";
import type { ClassId } from "#shared/protocol/words";

const SLOT_LABELS: Record<ItemSlot, string> = {
  weapon: "Silah",
  armor: "Zırh",
  necklace: "Kolye",
  helmet: "Kask",
  shield: "Kalkan",
  shoes: "Ayakkabı",
  earring: "Küpe",
  bracelet: "Bilezik",
  ring: "Yüzük",
  material: "Malzeme",
};

/** Bonuses shown as "+5" instead of "+%5". */
export const FLAT_BONUS_STATS: ReadonlySet<string> = new Set([
  "str",
  "dex",
  "vit",
  "int",
  "max_hp",
  "hp_regen",
  "mp_regen",
]);

const DEFAULT_MITIK_LIVES = 10;

/** The shield of assassins and mages has a name of its own. */
export function slotName(slot: ItemSlot, cls: ClassId | "any"): string {
  return slot === "shield" && (cls === "assassin" || cls === "mage") ? "Kolluk" : SLOT_LABELS[slot];
}

export function bonusName(map: MapInfo, bonusId: string): string {
  return map.bonuses.find(({ id }) => id === bonusId)?.name ?? bonusId;
}

export function bonusAmountText(bonusId: string, value: number): string {
  return FLAT_BONUS_STATS.has(bonusId) ? `+${value}` : `+%${value}`;
}

export function systemsOf(map: MapInfo): SystemsConfig {
  return map.systems ?? DEFAULT_SYSTEMS;
}

export function bonusScaleOf(map: MapInfo): BonusScale | undefined {
  return map.powerData?.bonusScale;
}

/** Failures that an item of tier `mitik` survives. */
export function mitikLifeCount(map: MapInfo): number {
  return map.rules.mitikLives ?? DEFAULT_MITIK_LIVES;
}

export function mitikLivesText(lives: number, left: number): string {
  return `Bu Mistik eşya ${lives} başarısızlıkta yok olur — kalan hak: ${left}`;
}

/** Without its sign. */
export function powerNumberText(power: number): string {
  return formatCount(Math.round(Math.abs(power)));
}

/** What a double click on the item does; null when it can't be used that way. */
export function materialUse(map: MapInfo, itemId: string): UsableUse | null {
  const use = usableById(systemsOf(map), itemId)?.use;
  return use && USABLE_KINDS.includes(use) ? use : null;
}

/** Titles of the buff bar. */
export function materialUseText(map: MapInfo, itemId: string): string | null {
  const usable = usableById(systemsOf(map), itemId);
  return usable && `${ownEntry(map.items, itemId)?.name ?? itemId} — ${buffText(usable)}`;
}

/** "" without a bonus. */
export function petBonusText({ attackPct, hpPct, crit }: PetStatBonus): string {
  const parts: [label: string, value: number][] = [
    ["Saldırı +%", attackPct],
    ["Can +%", hpPct],
    ["Kritik +", crit],
  ];
  return parts
    .filter(([, value]) => value !== 0)
    .map(([label, value]) => label + value.toLocaleString("tr-TR", { maximumFractionDigits: 2 }))
    .join(" · ");
}

/** The question before an upgrade of an item of tier `mitik`. */
export function upgradeConfirmText(
  name: string,
  lives: number,
  left: number,
  chance: number,
  protection: boolean,
): { title: string; lines: string[]; ok: string } {
  const isLast = left <= 1;
  const lines = [
    mitikLivesText(lives, left),
    `Başarı şansı: %${chance}. Her başarısız deneme bir hak götürür.`,
    protection ? "Koruma Tılsımı yalnız seviyeyi korur, hakkı korumaz." : "",
    isLast ? `SON DENEME: başarısız olursa ${name} sonsuza dek yok olur!` : "",
  ];
  return {
    title: isLast ? `${name}: son hak! Yine de denensin mi?` : `${name} yükseltilsin mi?`,
    lines: lines.filter((line) => line !== ""),
    ok: isLast ? "Evet, son kez dene" : "Evet, dene",
  };
}
