/** What the character panel says about attributes: their worth, what they add up to, and the price of a reset. */
import { ATTRIBUTE_IDS } from "#shared/character/derived-stats";
import { computeMiningLevel } from "#shared/economy/mining";
import { bonusValueText } from "#shared/items/bonus-text";
import { formatCount, formatDecimal } from "#shared/number-texts";
import type { PowerClassDef } from "#shared/protocol/catalogue/classes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MapRules } from "#shared/protocol/catalogue/map-rules";
import type { SelfView } from "#shared/protocol/self-view";
import type { AttributeId, Bonus } from "#shared/protocol/words";
import { FLAT_BONUS_STATS } from "#ui/items/item-texts";

export const STAT_ROWS: readonly { key: AttributeId; label: string; hint: string }[] = [
  { key: "str", label: "Güç", hint: "Saldırı gücü" },
  { key: "dex", label: "Çeviklik", hint: "Saldırı ve kritik şansı" },
  { key: "vit", label: "Dayanıklılık", hint: "Can" },
  { key: "int", label: "Zeka", hint: "Mana" },
];

/** Hint for classes that fight with intelligence. */
export const INT_STAT_HINT = "Büyü gücü, kritik şansı ve mana";

export interface ResetQuote {
  /** Points that come back. */
  refund: number;
  /** Gold. */
  cost: number;
  blocked: "nothing" | "gold" | "";
}

export function resetQuote(refund: number, { gold, level }: SelfView, goldPerLevel: number): ResetQuote {
  const cost = Math.round(goldPerLevel * level);
  return { refund, cost, blocked: refund < 1 ? "nothing" : gold < cost ? "gold" : "" };
}

/** Without a known class there is nothing to go back to. */
export function statResetQuote(start: PowerClassDef | undefined, view: SelfView, goldPerLevel: number): ResetQuote {
  const first = start && { str: start.startStr, dex: start.startDex, vit: start.startVit, int: start.startInt };
  const refund = first ? ATTRIBUTE_IDS.reduce((sum, id) => sum + Math.max(0, view.attrs[id] - first[id]), 0) : 0;
  return resetQuote(refund, view, goldPerLevel);
}

export type StatLine = [label: string, value: string];

export function combatLines(view: SelfView, rules: MapRules, map: MapInfo): StatLine[] {
  const { power, stats, sys } = view;
  const { bonus } = stats;
  const capped = (value: number | undefined, cap: number | undefined) => value && Math.min(value, cap ?? value);
  const lines: (StatLine | false | 0 | undefined)[] = [
    typeof power === "number" && ["Savaş Gücü", formatCount(power)],
    ["Saldırı", String(Math.round(stats.attack))],
    ["Savunma", String(Math.round(stats.defense))],
    ["Can", String(Math.round(stats.maxHp))],
    ["Mana", String(Math.round(stats.maxMp))],
    ["Kritik", `%${formatDecimal(Math.round(stats.critChance * 10) / 10)}`],
    ["Kritik hasarı", `×${formatDecimal(rules.critMultiplier + (stats.critDamagePct ?? 0) / 100)}`],
    ["Saldırı hızı", `+%${formatDecimal(stats.attackSpeedPct ?? 0)}`],
    ["Hareket hızı", formatDecimal(stats.moveSpeed)],
    stats.damageReductionPct && ["Hasar azaltma", `%${formatDecimal(stats.damageReductionPct)}`],
    miningLine(map, sys?.miningXp ?? 0),
    bonus.hp_regen && ["Can yenileme", `+${formatDecimal(bonus.hp_regen)}/sn`],
    bonus.mp_regen && ["Mana yenileme", `+${formatDecimal(bonus.mp_regen)}/sn`],
    ...GAINS.map(([label, id, cap]): StatLine | 0 | undefined => {
      const percent = capped(bonus[id], rules.bonusCaps?.[cap]);
      return percent && [label, `+%${formatDecimal(percent)}`];
    }),
  ];
  return lines.filter((line): line is StatLine => Array.isArray(line));
}

const GAINS = [
  ["Tecrübe kazancı", "xp_bonus", "xp"],
  ["Altın kazancı", "gold_bonus", "gold"],
  ["Eşya düşürme", "drop_bonus", "drop"],
] as const;

function miningLine({ systems }: MapInfo, xp: number): StatLine | undefined {
  if (!systems || xp <= 0) return undefined;
  const { level, have, need } = computeMiningLevel(systems.config, xp);
  return ["Madencilik", need > 0 ? `Sv. ${level} (${have}/${need})` : `Sv. ${level}`];
}

/** Bonuses that the scholar's research has won for good. */
export function permanentText(bonuses: readonly Bonus[], research: MapInfo["research"]): string {
  const texts = bonuses.map((bonus) => {
    const name = research.find((entry) => entry.bonus.id === bonus.id)?.bonus.name ?? bonus.id;
    return `${name} ${bonusValueText(bonus, (id) => FLAT_BONUS_STATS.has(id))}`;
  });
  return `Bilgin: ${texts.join(" · ")}`;
}
