/**
 * The tables that the character formulas read. The client gets them with the map, the server keeps
 * them in a form of its own; the formulas take both.
 */

import type { BonusScale, PowerClassDef } from "#shared/protocol/catalogue/classes";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { SystemsConfig } from "#shared/protocol/catalogue/systems";
import type { ItemDef, UpgradeStep } from "#shared/protocol/items";

type SkillNumbers = Pick<
  SkillDef,
  "kind" | "effects" | "maxLevel" | "baseMultiplier" | "multiplierPerLevel" | "cooldownMs" | "dotPct"
>;

export interface CombatSkill extends SkillNumbers {
  cls: string;
}

export interface CombatData {
  classes: Record<string, PowerClassDef>;
  items: Record<string, ItemDef>;
  upgrade: UpgradeStep[];
  skills: Record<string, CombatSkill>;
  critMultiplier: number;
  defenseFactor: number;
  systems?: SystemsConfig;
  bonusScale?: BonusScale;
}

/** The same tables in the form in which the server keeps them. */
export interface GameRules {
  classes: Record<string, PowerClassDef>;
  items: Record<string, ItemDef>;
  upgrade: UpgradeStep[];
  skills: Record<string, SkillNumbers & { id: string; class: string }>;
  config: BonusScale & { crit_multiplier: number; defense_factor: number };
  systems?: SystemsConfig;
}

export function isGameRules(rules: CombatData | GameRules): rules is GameRules {
  return "config" in rules;
}

const converted = new WeakMap<GameRules, CombatData>();

/** Cached by rules, because a tooltip asks three times. */
export function toCombatData(rules: GameRules): CombatData {
  let data = converted.get(rules);
  if (!data) {
    data = {
      classes: rules.classes,
      items: rules.items,
      upgrade: rules.upgrade,
      skills: Object.fromEntries(Object.values(rules.skills).map((skill) => [skill.id, toCombatSkill(skill)])),
      critMultiplier: rules.config.crit_multiplier,
      defenseFactor: rules.config.defense_factor,
      systems: rules.systems,
      bonusScale: rules.config,
    };
    converted.set(rules, data);
  }
  return data;
}

function toCombatSkill({ id: _, class: cls, dotPct, ...numbers }: GameRules["skills"][string]): CombatSkill {
  return dotPct && dotPct > 0 ? { ...numbers, cls, dotPct } : { ...numbers, cls };
}
