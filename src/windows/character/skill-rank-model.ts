/** The mastery of a skill, as the character panel shows it. */

import {
  rankChance,
  rankName,
  rankPowerPercent,
  rankStep,
  rankTitle,
  SKILL_RANK_REFUSAL_TEXTS,
  skillRank,
  skillRankRefusal,
} from "#shared/character/skill-ranks";
import { countItem } from "#shared/items/bag";
import { findUsable } from "#shared/items/systems";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { UsableUse } from "#shared/protocol/catalogue/systems";
import type { SelfView } from "#shared/protocol/self-view";
import { systemsOf } from "#ui/items/item-texts";

export interface SkillRankInfo {
  /** "" without a rank. */
  name: string;
  title: string;
  /** Power of the rank in effect, per cent. */
  percent: number;
  /** There is a rank, but the skill is below its last level. */
  asleep: boolean;
  next: SkillRankOffer | null;
  waitMs: number;
  /** Items that lift the wait. */
  boosts: number;
  /** Why the next attempt can't be made; "" when it can. */
  blocker: string;
  /** The same with a boost. */
  blockerBoosted: string;
}

export interface SkillRankOffer {
  name: string;
  /** Name of the item that it takes. */
  needs: string;
  have: number;
  qty: number;
  /** Per cent. */
  chance: number;
  /** Per cent. */
  chanceBoosted: number;
  /** Per cent. */
  percent: number;
}

/** Null on maps without masteries, and for unknown skills. */
export function skillRankInfo(self: SelfView, skillId: string, map: MapInfo, now: number): SkillRankInfo | null {
  const systems = systemsOf(map);
  const def = ownEntry(map.skills, skillId);
  if (!def || systems.ranks.length === 0) return null;

  const { ranks = {}, readAt = {} } = self.sys ?? {};
  const level = self.skills[skillId] ?? 0;
  const rank = ownEntry(ranks, skillId) ?? 0;
  const rankInEffect = skillRank({ id: skillId, maxLevel: def.maxLevel }, level, ranks);
  const readyAt = ownEntry(readAt, skillId) ?? 0;
  const held = (use: UsableUse, group: string | null): { name: string | undefined; count: number } => {
    const itemId = findUsable(systems, use, group)?.item;
    if (!itemId) return { name: undefined, count: 0 };
    return { name: ownEntry(map.items, itemId)?.name, count: countItem(self.inventory, itemId) };
  };
  const books = held("skill_book", self.cls);
  const stones = held("skill_stone", null);
  const boosts = held("read_boost", null).count;

  const refusal = (boost: boolean): string => {
    const attempt = {
      cls: self.cls,
      level,
      rank,
      readyAt,
      now,
      books: books.count,
      stones: stones.count,
      boosts,
      boost,
    };
    const code = skillRankRefusal(systems, { class: def.cls, maxLevel: def.maxLevel }, attempt);
    return code && SKILL_RANK_REFUSAL_TEXTS[code];
  };
  const step = level >= def.maxLevel ? rankStep(systems, rank) : null;
  const [material, materialName] = step?.itemKind === "stone" ? [stones, "Ustalık Taşı"] : [books, "Beceri Kitabı"];
  const name = rankName(systems.ranks, rank);
  return {
    name,
    title: rankTitle(name),
    percent: rankPowerPercent(systems.ranks, rankInEffect),
    asleep: rank > 0 && rankInEffect === 0,
    next: step && {
      name: step.name,
      needs: material.name ?? materialName,
      have: material.count,
      qty: step.qty,
      chance: rankChance(systems, step, false),
      chanceBoosted: rankChance(systems, step, true),
      percent: step.powerPercent,
    },
    waitMs: Math.max(0, readyAt - now),
    boosts,
    blocker: refusal(false),
    blockerBoosted: refusal(true),
  };
}

/** Damage by skill id, for the skills whose rank is in effect. */
export function skillRankMultipliers(self: SelfView, map: MapInfo): Record<string, number> {
  const { ranks } = systemsOf(map);
  const multipliers: Record<string, number> = {};
  for (const id of Object.keys(self.sys?.ranks ?? {})) {
    const def = ownEntry(map.skills, id);
    const rank = def && skillRank({ id, maxLevel: def.maxLevel }, self.skills[id] ?? 0, self.sys?.ranks);
    if (rank) multipliers[id] = 1 + rankPowerPercent(ranks, rank) / 100;
  }
  return multipliers;
}
