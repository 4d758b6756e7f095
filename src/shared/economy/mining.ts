import type { SystemsSettings } from "#shared/protocol/catalogue/systems";

export interface MiningLevel {
  level: number;
  /** Experience within the level, and what it takes; both 0 at the top. */
  have: number;
  need: number;
}

/** Each level takes one step more than the one before. */
export function computeMiningLevel(
  settings: Pick<SystemsSettings, "mining_xp_per_level" | "mining_max_level">,
  xp: number,
): MiningLevel {
  const { mining_xp_per_level: stepXp, mining_max_level: maxLevel } = settings;
  let level = 1;
  let have = Math.max(0, xp);
  while (level < maxLevel && have >= stepXp * level) {
    have -= stepXp * level;
    level++;
  }
  return level < maxLevel ? { level, have, need: stepXp * level } : { level, have: 0, need: 0 };
}
