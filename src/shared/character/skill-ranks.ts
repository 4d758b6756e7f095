/** Mastery above a skill's last level, learnt from books and stones. Ranks count from 1; 0 is none. */

import { ownEntry } from "#shared/own-entry";
import type { SkillRankStep, SystemsConfig } from "#shared/protocol/catalogue/systems";

export const SKILL_RANK_REFUSAL_TEXTS = {
  class: "Bu beceriyi geliştiremezsin",
  not_max: "Önce becerinin bütün puanlarını vermelisin",
  top: "Beceri zaten Kusursuz",
  cooldown: "Bu beceriyi yeniden çalışmak için beklemelisin (Münzevi Tavsiyesi beklemeyi kaldırır)",
  items: "Gerekli kitap ya da taş yok",
  boost: "Münzevi Tavsiyesi yok",
} as const;

export type SkillRankRefusal = keyof typeof SKILL_RANK_REFUSAL_TEXTS;

export interface SkillRankAttempt {
  cls: string;
  /** Of the skill. */
  level: number;
  rank: number;
  /** The attempt spends a boost, which also skips the wait. */
  boost: boolean;
  boosts: number;
  readyAt: number;
  now: number;
  books: number;
  stones: number;
}

/** The step that led to the rank; ranks above the list have its last one. */
function reachedStep(ranks: readonly SkillRankStep[], rank: number): SkillRankStep | undefined {
  return rank < 1 ? undefined : ranks[Math.min(rank, ranks.length) - 1];
}

export function rankPowerPercent(ranks: readonly SkillRankStep[], rank: number): number {
  return reachedStep(ranks, rank)?.powerPercent ?? 0;
}

export function rankName(ranks: readonly SkillRankStep[], rank: number): string {
  return reachedStep(ranks, rank)?.name ?? "";
}

export function rankTitle(name: string): string {
  if (name.startsWith("M")) return "Usta";
  if (name.startsWith("G")) return "Büyük Usta";
  return name ? "Kusursuz" : "";
}

/** A rank has no effect while the skill is below its last level, for example after a reset. */
export function skillRank(
  skill: { id: string; maxLevel: number },
  skillLevel: number,
  ranks: Readonly<Record<string, number>> | null | undefined,
): number {
  if (!ranks || skillLevel < skill.maxLevel) return 0;
  return Math.max(0, ownEntry(ranks, skill.id) ?? 0);
}

export function rankMultiplier(systems: SystemsConfig, rank: number, againstPlayers = false): number {
  const share = againstPlayers ? systems.config.skill_rank_pvp_percent / 100 : 1;
  return 1 + (rankPowerPercent(systems.ranks, rank) * share) / 100;
}

/** The next one to attempt; null at the top. */
export function rankStep(systems: SystemsConfig, rank: number): SkillRankStep | null {
  return systems.ranks[Math.max(0, rank)] ?? null;
}

/** "" when the attempt may be made. */
export function skillRankRefusal(
  systems: SystemsConfig,
  skill: { class: string; maxLevel: number } | null | undefined,
  attempt: SkillRankAttempt,
): SkillRankRefusal | "" {
  if (skill?.class !== attempt.cls) return "class";
  if (attempt.level < skill.maxLevel) return "not_max";
  const step = rankStep(systems, attempt.rank);
  if (!step) return "top";
  if (attempt.boost && attempt.boosts < 1) return "boost";
  if (!attempt.boost && attempt.now < attempt.readyAt) return "cooldown";
  return (step.itemKind === "book" ? attempt.books : attempt.stones) < step.qty ? "items" : "";
}

/** Per cent. */
export function rankChance(systems: SystemsConfig, step: SkillRankStep, boosted: boolean): number {
  return Math.min(100, step.chance + (boosted ? systems.config.skill_read_boost_percent : 0));
}
