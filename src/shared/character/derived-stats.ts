/**
 * From class, level, attributes, gear and buffs to the numbers that fights are fought with.
 * The server computes them too: keep the order of the steps, it decides the last digit.
 */

import { socketBonuses } from "#shared/items/sockets";
import { DEFAULT_SYSTEMS } from "#shared/items/systems";
import { ownEntry } from "#shared/own-entry";
import type { BuffStat } from "#shared/protocol/catalogue/skills";
import type { ItemInstance } from "#shared/protocol/items";
import type { DerivedStats } from "#shared/protocol/self-view";
import type { AttributeId, Bonus } from "#shared/protocol/words";
import { type CombatData, type GameRules, isGameRules, toCombatData } from "./combat-data";
import { rankMultiplier, skillRank } from "./skill-ranks";

export const ATTRIBUTE_IDS: readonly AttributeId[] = ["str", "dex", "vit", "int"];

/** Per cent by stat. */
export type Buffs = Partial<Record<BuffStat, number>>;

const MAX_GEAR_MOVE_SPEED = 20;
const MAX_DAMAGE_REDUCTION = 80;
/** Gear alone may give more attack speed, buffs may not. */
const MAX_BUFFED_ATTACK_SPEED = 75;

const factor = (percent: number | undefined): number => 1 + (percent ?? 0) / 100;

/** Throws for a class or a worn item that the rules don't know. */
export function deriveStats(
  rules: CombatData | GameRules,
  cls: string,
  level: number,
  attrs: Record<AttributeId, number>,
  worn: readonly ItemInstance[],
  buffs: Buffs = {},
  extra: readonly Bonus[] = [],
): DerivedStats {
  const data = isGameRules(rules) ? toCombatData(rules) : rules;
  const base = ownEntry(data.classes, cls);
  if (!base) throw new Error(`Bilinmeyen sınıf: ${cls}`);

  const sums = sumBonuses(data, worn, extra);
  const sum = (id: string): number => sums.get(id) ?? 0;
  const str = attrs.str + sum("str");
  const dex = attrs.dex + sum("dex");
  const vit = attrs.vit + sum("vit");
  const int = attrs.int + sum("int");
  for (const id of ATTRIBUTE_IDS) sums.delete(id);

  const gear = sumGear(data, worn);
  const hp = base.baseHp + base.hpPerLevel * (level - 1) + base.hpPerVit * vit + gear.hp + sum("max_hp");
  const attack =
    gear.attack + sum("flat_attack") + base.atkPerStr * str + base.atkPerDex * dex + (base.atkPerInt ?? 0) * int;
  const gearSpeed = sum("attack_speed");
  const gearMoveSpeed = Math.min(MAX_GEAR_MOVE_SPEED, Math.max(0, sum("move_speed")));

  const stats: DerivedStats = {
    maxHp: buffs.max_hp_pct ? Math.round(hp * factor(buffs.max_hp_pct)) : hp,
    maxMp: base.baseMp + base.mpPerInt * int,
    attack: attack * factor(sum("attack_power")) * factor(buffs.attack_pct),
    defense: (gear.defense * factor(sum("defense_power")) + sum("flat_defense")) * factor(buffs.defense_pct),
    critChance:
      base.baseCrit +
      base.critPerDex * dex +
      (base.critPerInt ?? 0) * int +
      sum("crit_chance") +
      (buffs.crit_chance ?? 0),
    pierceChance: sum("pierce_chance") + (buffs.pierce_chance ?? 0),
    attackSpeedPct: buffs.attack_speed
      ? Math.min(Math.max(gearSpeed, MAX_BUFFED_ATTACK_SPEED), gearSpeed + buffs.attack_speed)
      : gearSpeed,
    moveSpeed: base.moveSpeed * factor(gearMoveSpeed + (buffs.move_speed_pct ?? 0)),
    bonus: Object.fromEntries(sums),
  };
  if (buffs.damage_reduction_pct) {
    stats.damageReductionPct = Math.min(MAX_DAMAGE_REDUCTION, buffs.damage_reduction_pct);
  }
  if (buffs.crit_damage_pct) stats.critDamagePct = buffs.crit_damage_pct;
  if (buffs.mana_shield_pct) stats.manaShieldPct = buffs.mana_shield_pct;
  return stats;
}

function sumBonuses(data: CombatData, worn: readonly ItemInstance[], extra: readonly Bonus[]): Map<string, number> {
  const sums = new Map<string, number>();
  const add = (bonuses: readonly Bonus[]): void => {
    for (const { id, value } of bonuses) sums.set(id, (sums.get(id) ?? 0) + value);
  };
  for (const item of worn) {
    const def = ownEntry(data.items, item.itemId);
    add(item.bonuses);
    if (item.special) add(item.special);
    if (def?.fixedBonus) add([def.fixedBonus]);
    if (data.systems) add(socketBonuses(data.systems, data.bonusScale, def, item));
  }
  add(extra);
  return sums;
}

function sumGear(data: CombatData, worn: readonly ItemInstance[]): { attack: number; defense: number; hp: number } {
  const gear = { attack: 0, defense: 0, hp: 0 };
  for (const item of worn) {
    const def = ownEntry(data.items, item.itemId);
    if (!def) throw new Error(`Bilinmeyen eşya: ${item.itemId}`);
    const upgrade = data.upgrade[item.plus - 1];
    gear.attack += (def.baseAttack ?? 0) * factor(upgrade?.attackBonusPercent);
    gear.defense += (def.baseDefense ?? 0) * factor(upgrade?.defenseBonusPercent);
    gear.hp += def.baseHp ?? 0;
  }
  return gear;
}

/** How much a rank strengthens a skill. */
export function rankFactor(
  data: Pick<CombatData, "systems">,
  skillId: string,
  skillLevel: number,
  maxLevel: number,
  ranks?: Readonly<Record<string, number>>,
): number {
  return rankMultiplier(data.systems ?? DEFAULT_SYSTEMS, skillRank({ id: skillId, maxLevel }, skillLevel, ranks));
}

/** What the learnt passive skills of the class add up to. */
export function passiveBuffs(
  data: CombatData,
  cls: string,
  skills: Readonly<Record<string, number>>,
  ranks?: Readonly<Record<string, number>>,
): Buffs {
  const buffs: Buffs = {};
  for (const [id, level] of Object.entries(skills)) {
    const skill = ownEntry(data.skills, id);
    if (level < 1 || skill?.kind !== "passive" || skill.cls !== cls) continue;
    const strength = rankFactor(data, id, level, skill.maxLevel, ranks);
    for (const { stat, base, perLevel } of skill.effects) {
      const value = (base + perLevel * (Math.min(level, skill.maxLevel) - 1)) * strength;
      buffs[stat] = (buffs[stat] ?? 0) + value;
    }
  }
  return buffs;
}
