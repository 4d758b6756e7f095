/** Settings of the later game systems, and the items that are used from the bag. */

import { ownEntry } from "#shared/own-entry";
import type { BuffStat } from "#shared/protocol/catalogue/skills";
import type { SystemsConfig, SystemsSettings, UsableDef, UsableUse } from "#shared/protocol/catalogue/systems";

export const SYSTEMS_DEFAULTS: Readonly<SystemsSettings> = {
  socket_max: 3,
  socket_level_first: 1,
  socket_level_second: 30,
  socket_legendary_bonus: 1,
  socket_fail_breaks: 1,
  socket_remove_keeps_stone: 0,
  socket_level_scaling: 1,
  stone_combine_count: 2,
  stone_combine_fail_keeps: 1,
  skill_read_cooldown_minutes: 60,
  skill_read_boost_percent: 15,
  skill_rank_pvp_percent: 50,
  town_return_cast_seconds: 3,
  memory_cast_seconds: 5,
  memory_cooldown_minutes: 10,
  mining_seconds: 6,
  mining_speed_percent_per_level: 3,
  mining_min_percent: 40,
  mining_xp_per_vein: 10,
  mining_xp_per_level: 100,
  mining_max_level: 20,
  mining_range: 3,
  hidden_apple_chance: 1.25,
  hidden_search_range: 3,
  hidden_reveal_range: 25,
  hidden_vip_apples: 10,
  hidden_vip_days: 30,
};

/** For maps that come without systems. */
export const DEFAULT_SYSTEMS: Readonly<SystemsConfig> = {
  config: SYSTEMS_DEFAULTS,
  stones: {},
  usables: {},
  ranks: [],
  extraDrops: [],
  veins: [],
};

/** Used by a double click in the bag; the smith, the skill window and the mines take the others. */
export const USABLE_KINDS: readonly UsableUse[] = [
  "buff",
  "town_return",
  "memory",
  "stone_box",
  "recipe",
  "apple_vip",
  "season_pass",
];

/** What items can raise for a while. */
const BUFF_STAT_LABELS: Record<BuffStat, string> = {
  attack_pct: "Saldırı",
  damage_reduction_pct: "Hasar azaltma",
  crit_chance: "Kritik şansı",
  crit_damage_pct: "Kritik hasarı",
  max_hp_pct: "Maksimum can",
  defense_pct: "Savunma",
  attack_speed: "Saldırı hızı",
  move_speed_pct: "Hareket hızı",
  pierce_chance: "Delici vuruş şansı",
  mana_shield_pct: "Mana kalkanı",
};

const BUFF_STATS: readonly string[] = Object.keys(BUFF_STAT_LABELS);

export function isBuffStat(id: string): id is BuffStat {
  return BUFF_STATS.includes(id);
}

export function usableById(systems: SystemsConfig, itemId: string): UsableDef | null {
  return ownEntry(systems.usables, itemId) ?? null;
}

/** The first item that serves the use, and the group when one is asked for. */
export function findUsable(systems: SystemsConfig, use: UsableUse, group?: string | null): UsableDef | null {
  const serves = (usable: UsableDef): boolean =>
    usable.use === use && (!group || usable.group === group || usable.group === "");
  return Object.values(systems.usables).find(serves) ?? null;
}

/** "" for whatever is no buff. */
export function buffText(usable: UsableDef): string {
  if (usable.use !== "buff" || !usable.stat || !isBuffStat(usable.stat)) return "";
  return `${BUFF_STAT_LABELS[usable.stat]} +%${usable.value} · ${usable.minutes} dk`;
}
