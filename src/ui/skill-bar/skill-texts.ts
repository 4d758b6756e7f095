/** What a skill does, in one line. */
import { type ActionId, keyBindings } from "#control/input/key-bindings";
import { locativeSuffix, shareText } from "#shared/number-endings";
import { formatDecimal } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { BuffStat, SkillDef, SkillSpell } from "#shared/protocol/catalogue/skills";

const SKILL_EFFECT_TEXTS: Readonly<Record<BuffStat, (value: string) => string>> = {
  attack_pct: (value) => `Saldırı +%${value}`,
  damage_reduction_pct: (value) => `Alınan hasar −%${value}`,
  crit_chance: (value) => `Kritik şansı +%${value}`,
  crit_damage_pct: (value) => `Kritik hasarı +%${value}`,
  max_hp_pct: (value) => `Can +%${value}`,
  defense_pct: (value) => `Savunma +%${value}`,
  attack_speed: (value) => `Saldırı hızı +%${value}`,
  move_speed_pct: (value) => `Hareket hızı +%${value}`,
  pierce_chance: (value) => `Delici vuruş şansı +%${value}`,
  mana_shield_pct: (value) => `Alınan hasarın ${shareText(value)} manadan`,
};

function skillSecondsText(ms: number): string {
  return `${formatDecimal(ms / 1000)} sn`;
}

/** How it is used. */
export function skillHint({ kind, keySlot, mpCost, cooldownMs }: SkillDef): string {
  if (kind === "passive") return "Pasif · her zaman etkin";
  const key = keySlot ? `Tuş ${keyBindings().label(`skill${keySlot}` as ActionId)} · ` : "";
  return `${key}${mpCost} MP · ${skillSecondsText(cooldownMs)}`;
}

/** A skill that is not learnt is described at its first level. */
export function skillEffectText(skill: SkillDef, rank: number, multiplier = 1): string {
  const steps = Math.max(1, rank) - 1;
  const parts: string[] = [];
  if (skill.kind === "damage" || skill.kind === "dash") {
    const factor = skill.baseMultiplier + skill.multiplierPerLevel * steps;
    parts.push(`Hasar ×${formatDecimal(factor * multiplier)}`);
  }
  for (const { stat, base, perLevel } of skill.effects) {
    const text = ownEntry(SKILL_EFFECT_TEXTS, stat);
    if (text) parts.push(text(formatDecimal((base + perLevel * steps) * multiplier)));
  }
  if (skill.durationMs) parts.push(skillSecondsText(skill.durationMs));
  if (skill.spell) parts.push(...spellEffectLines(skill.spell));
  return parts.join(" · ");
}

function spellEffectLines(spell: SkillSpell): string[] {
  const { targetRange, chainCount, chainFalloffPct = 0, dotPct, dotMs, slowPct, slowMs } = spell;
  const { freezeMs, hpCostPct, lifestealPct } = spell;
  const lines: string[] = [];
  if (targetRange) lines.push(`Menzil ${formatDecimal(targetRange)} m`);
  if (chainCount) {
    lines.push(`Zincir: ${chainCount} hedefe daha, her sıçrama −%${formatDecimal(chainFalloffPct)}`);
  }
  if (dotPct && dotMs) lines.push(`Yanma: vuruşun ${shareText(formatDecimal(dotPct))}, ${skillSecondsText(dotMs)}`);
  if (slowPct && slowMs) lines.push(`Yavaşlatma %${formatDecimal(slowPct)}, ${skillSecondsText(slowMs)}`);
  if (freezeMs) lines.push(`En yakını ${skillSecondsText(freezeMs)} dondurur`);
  if (hpCostPct) lines.push(`Bedel: canın ${shareText(formatDecimal(hpCostPct))}`);
  if (lifestealPct) lines.push(`Verdiği hasarın ${shareText(formatDecimal(lifestealPct))} can olarak döner`);
  return lines;
}

/** "" at the last level. */
export function nextLevelText(skill: SkillDef, rank: number): string {
  return rank >= skill.maxLevel ? "" : `Sonraki seviye: ${skillEffectText(skill, rank + 1)}`;
}

/** "" once it is open. */
export function unlockLevelText({ minLevel = 0 }: SkillDef, level: number): string {
  return level >= minLevel ? "" : `Sv. ${minLevel}'${locativeSuffix(minLevel)} açılır`;
}
