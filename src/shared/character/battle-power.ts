/**
 * One number for how strong a character is, shown as "SG": the geometric mean of the damage it
 * deals and the damage it survives. Rankings are the server's; the client computes it for tooltips.
 */

import { clamp } from "#shared/clamp";
import { ownEntry } from "#shared/own-entry";
import type { PowerClassDef } from "#shared/protocol/catalogue/classes";
import type { ItemInstance } from "#shared/protocol/items";
import type { DerivedStats, PetPower } from "#shared/protocol/self-view";
import type { AttributeId, Bonus, EquipSlot } from "#shared/protocol/words";
import { type CombatData, type GameRules, isGameRules, toCombatData } from "./combat-data";
import { deriveStats, passiveBuffs, rankFactor } from "./derived-stats";

/** A blocked hit still deals this share. */
export const BLOCKED_DAMAGE_SHARE = 0.5;
/** Classes that shoot are hit less. */
const BOLT_EHP_FACTOR = 1.05;
const MAX_BLOCK_CHANCE = 30;
const MAX_MANA_SHIELD = 60;

export interface PowerSubject {
  cls: string;
  level: number;
  attrs: Record<AttributeId, number>;
  /** Worn pieces. */
  equipped: ItemInstance[];
  /** Learnt level by skill id. */
  skills: Record<string, number>;
  ranks?: Record<string, number>;
  /** Of the summoned pet. */
  pet: PetPower | null;
  /** Bonuses won for good. */
  extra?: Bonus[];
  /** The same pieces by slot, to compare one with what is worn in its place. */
  equippedBySlot?: Partial<Record<EquipSlot, ItemInstance | null>>;
}

export interface BattlePower {
  dps: number;
  ehp: number;
  sg: number;
}

export interface ItemPowerDelta {
  /** Against an empty slot. */
  own: number;
  /** Against what is worn now. */
  delta: number;
}

const share = (percent: number | undefined): number => (percent ?? 0) / 100;

/** Per cent. */
export function blockChance(value: number): number {
  return clamp(value, 0, MAX_BLOCK_CHANCE);
}

export function computeBattlePower(rules: CombatData | GameRules, subject: PowerSubject): BattlePower {
  const data = isGameRules(rules) ? toCombatData(rules) : rules;
  const base = ownEntry(data.classes, subject.cls);
  if (!base) return { dps: 0, ehp: 0, sg: 0 };

  const worn = subject.equipped.filter((item) => Object.hasOwn(data.items, item.itemId));
  const buffs = passiveBuffs(data, subject.cls, subject.skills, subject.ranks);
  const stats = deriveStats(data, subject.cls, subject.level, subject.attrs, worn, buffs, subject.extra);
  const dps = damagePower(data, base, stats, subject);
  const ehp = survivalPower(data, base, stats, subject);
  const sg = Math.round(10 * Math.sqrt(Math.max(0, dps) * Math.max(0, ehp)));
  return { dps, ehp, sg: Number.isFinite(sg) ? sg : 0 };
}

function damagePower(data: CombatData, base: PowerClassDef, stats: DerivedStats, subject: PowerSubject): number {
  const bonus = (id: string): number => share(ownEntry(stats.bonus, id));
  const critChance = Math.min(100, stats.critChance + (subject.pet?.critChance ?? 0));
  const crit = 1 + (critChance / 100) * (data.critMultiplier + share(stats.critDamagePct) - 1);
  const pierce = 1 + (Math.min(100, stats.pierceChance) / 100) * 0.25;
  const average = 1 + bonus("avg_damage") * 0.5;
  const attacksPerSecond = (1000 / base.attackIntervalMs) * (1 + share(stats.attackSpeedPct));
  const versus =
    1 +
    (bonus("att_vs_monster") +
      bonus("att_vs_boss") +
      bonus("att_vs_warrior") +
      bonus("att_vs_assassin") +
      bonus("att_vs_mage") +
      bonus("aoe_damage")) *
      0.2;
  const attack = stats.attack + (subject.pet?.attack ?? 0);
  return attack * crit * pierce * average * attacksPerSecond * (1 + skillShare(data, base, subject)) * versus;
}

/** Damage of all skills as a share of that of basic attacks, if each is used whenever it is ready. */
function skillShare(data: CombatData, base: PowerClassDef, subject: PowerSubject): number {
  let total = 0;
  for (const [id, level] of Object.entries(subject.skills)) {
    const skill = ownEntry(data.skills, id);
    if (!skill || level < 1 || skill.cls !== subject.cls || skill.cooldownMs <= 0) continue;
    if (skill.kind !== "damage" && skill.kind !== "dash") continue;
    const multiplier = skill.baseMultiplier + skill.multiplierPerLevel * (Math.min(level, skill.maxLevel) - 1);
    const strength = rankFactor(data, id, level, skill.maxLevel, subject.ranks);
    total += (multiplier * strength * (1 + share(skill.dotPct)) * base.attackIntervalMs) / skill.cooldownMs;
  }
  return total;
}

function survivalPower(data: CombatData, base: PowerClassDef, stats: DerivedStats, subject: PowerSubject): number {
  const bonus = (id: string): number => ownEntry(stats.bonus, id) ?? 0;
  const armour = 1 + (stats.defense * data.defenseFactor) / (10 + 5 * subject.level);
  const resistance =
    1 + (share(bonus("res_vs_warrior")) + share(bonus("res_vs_assassin")) + share(bonus("res_vs_mage"))) * 0.25;
  const block = 1 / (1 - (blockChance(bonus("block_chance")) / 100) * (1 - BLOCKED_DAMAGE_SHARE));
  const manaShield = 1 / (1 - clamp(stats.manaShieldPct ?? 0, 0, MAX_MANA_SHIELD) / 100);
  const bolt = (base.boltSpeed ?? 0) > 0 ? BOLT_EHP_FACTOR : 1;
  return (stats.maxHp + (subject.pet?.maxHp ?? 0)) * armour * resistance * block * manaShield * bolt;
}

export function battlePowerScore(rules: CombatData | GameRules, subject: PowerSubject): number {
  return computeBattlePower(rules, subject).sg;
}

/** Null for what can't be worn. */
export function computeItemPowerDelta(
  rules: CombatData | GameRules,
  subject: PowerSubject,
  item: ItemInstance,
): ItemPowerDelta | null {
  const slot = ownEntry(rules.items, item.itemId)?.slot;
  if (!slot || slot === "material") return null;
  const others = Object.entries(subject.equippedBySlot ?? {}).flatMap(([place, worn]) =>
    worn && place !== slot ? [worn] : [],
  );
  const wearing = (equipped: ItemInstance[]): number => battlePowerScore(rules, { ...subject, equipped });
  const withItem = wearing([...others, item]);
  return { own: withItem - wearing(others), delta: withItem - battlePowerScore(rules, subject) };
}
