import type { AutoHuntSettings, LootFilterLevel } from "#shared/protocol/world/auto-hunt";

export const LOOT_FILTER_LABELS: Record<LootFilterLevel, string> = {
  none: "Hiçbiri",
  all: "Hepsi",
  rare: "Nadir ve üstü",
  epic: "Destansı ve üstü",
  legendary: "Efsanevi",
};

export const LOOT_FILTER_LEVELS = Object.keys(LOOT_FILTER_LABELS) as readonly LootFilterLevel[];

export interface AutoHuntConfig {
  /** Metres. */
  defaultRadius: number;
  /** Levels that prey may be above the hunter. */
  maxLevelAbove: number;
  hpPercent: number;
  mpPercent: number;
  dungeons: boolean;
  /** Metres. */
  defendRange: number;
  /** A day, without VIP. */
  freeHours: number;
}

export const AUTO_HUNT_DEFAULTS: Readonly<AutoHuntConfig> = {
  defaultRadius: 25,
  maxLevelAbove: 5,
  hpPercent: 40,
  mpPercent: 25,
  dungeons: false,
  defendRange: 12,
  freeHours: 4,
};

export function defaultAutoHuntSettings(
  config: Pick<AutoHuntConfig, "defaultRadius" | "hpPercent" | "mpPercent"> = AUTO_HUNT_DEFAULTS,
): AutoHuntSettings {
  return {
    radius: config.defaultRadius,
    gold: true,
    potions: true,
    materials: true,
    chests: true,
    equip: "all",
    hpPct: config.hpPercent,
    mpPct: config.mpPercent,
    skills: true,
    skillsOff: [],
    bosses: false,
    stopWhenFull: false,
  };
}
