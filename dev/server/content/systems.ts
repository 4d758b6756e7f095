import { SYSTEMS_DEFAULTS } from "#shared/items/systems";
import type { SkillRankStep, SystemsConfig, UsableDef } from "#shared/protocol/catalogue/systems";
import { SOUL_STONES } from "./items/soul-stones";

const USABLES: UsableDef[] = [
  { item: "tonic_wolf", use: "buff", group: "", stat: "attack_pct", value: 10, minutes: 20 },
  { item: "tonic_oak", use: "buff", group: "", stat: "defense_pct", value: 15, minutes: 20 },
  { item: "tonic_wind", use: "buff", group: "", stat: "move_speed_pct", value: 10, minutes: 20 },
  { item: "tonic_eagle", use: "buff", group: "", stat: "crit_chance", value: 6, minutes: 20 },
  { item: "town_scroll", use: "town_return", group: "" },
  { item: "memory_scroll", use: "memory", group: "" },
  { item: "stone_box", use: "stone_box", group: "" },
  { item: "recipe_dragon", use: "recipe", group: "dragon_cloak" },
  { item: "recipe_frost", use: "recipe", group: "frost_staff" },
  { item: "golden_apple", use: "apple_vip", group: "" },
  { item: "season_pass", use: "season_pass", group: "" },
  { item: "socket_open", use: "socket_open", group: "" },
  { item: "socket_remove", use: "socket_remove", group: "" },
  { item: "book_warrior", use: "skill_book", group: "warrior" },
  { item: "book_assassin", use: "skill_book", group: "assassin" },
  { item: "book_mage", use: "skill_book", group: "mage" },
  { item: "mastery_stone", use: "skill_stone", group: "" },
  { item: "focus_sheet", use: "read_boost", group: "" },
  { item: "pickaxe", use: "pickaxe", group: "" },
];

const MASTER_RANKS = 10;
const GRAND_RANKS = 10;

const RANKS: SkillRankStep[] = [
  ...Array.from(
    { length: MASTER_RANKS },
    (_, index): SkillRankStep => ({
      name: `M${index + 1}`,
      itemKind: "book",
      qty: 1 + Math.floor(index / 4),
      chance: 70 - index * 3,
      powerPercent: (index + 1) * 2,
    }),
  ),
  ...Array.from(
    { length: GRAND_RANKS },
    (_, index): SkillRankStep => ({
      name: `G${index + 1}`,
      itemKind: "stone",
      qty: 1,
      chance: 40 - index * 2,
      powerPercent: 20 + (index + 1) * 3,
    }),
  ),
  { name: "P", itemKind: "stone", qty: 3, chance: 15, powerPercent: 60 },
];

export const SYSTEMS: SystemsConfig = {
  // Quicker than in the real game, so that everything can be tried.
  config: { ...SYSTEMS_DEFAULTS, hidden_apple_chance: 20, skill_read_cooldown_minutes: 2, memory_cooldown_minutes: 2 },
  stones: SOUL_STONES,
  usables: Object.fromEntries(USABLES.map((usable) => [usable.item, usable])),
  ranks: RANKS,
  extraDrops: [],
  veins: [],
};
