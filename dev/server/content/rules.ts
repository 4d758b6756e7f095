import type { TitleStyle } from "#shared/protocol/catalogue/map-info";
import type { MapRules } from "#shared/protocol/catalogue/map-rules";
import { POWER_DATA } from "./classes";

export const RULES: Required<Omit<MapRules, "mountFight">> & Pick<MapRules, "mountFight"> = {
  npcRange: 4.5,
  pickupRange: 2.5,
  respawnSeconds: 5,
  attackSpeedCap: 100,
  critMultiplier: POWER_DATA.critMultiplier,
  potionCooldownMs: 1_500,
  // Has to stay 60: the client's text has the Turkish ending for that number ("%60'ı").
  potionRules: { maxHealPercent: 60, pvpMaxHealPercent: 25, pvpCooldownMs: 4_000 },
  sellDivisor: 5,
  blessingBonusPercent: 12,
  downgradeFrom: 7,
  mitikLives: 10,
  upgradeGold: { minFactor: 0.3, refLevel: 40, exponent: 1.3 },
  transferMaxLevelGap: 10,
  transferUndoSeconds: 60,
  skillResetGoldPerLevel: 100,
  statResetGoldPerLevel: 100,
  mountCoatGold: 500,
  mountFight: { mount_throw_range: 7, mount_melee_reach_bonus: 0.8 },
  market: { feePercent: 1, taxPercent: 5, hours: 48, maxListings: 10, maxPrice: 999_999_999 },
  chatLinkMax: 3,
  bonusCaps: { xp: 100, gold: 100, drop: 100 },
  feel: { pickupHoldMs: 200, lowHpPercent: 25 },
};

export const LEVEL_TITLES: TitleStyle[] = [
  { minLevel: 1, title: "Yolcu", color: "#cbb890" },
  { minLevel: 10, title: "Akıncı", color: "#9cc46a" },
  { minLevel: 25, title: "Alp", color: "#5fb9b0" },
  { minLevel: 45, title: "Alperen", color: "#74b2ff" },
  { minLevel: 65, title: "Bahadır", color: "#c06ae0" },
  { minLevel: 85, title: "Beylerbeyi", color: "#ff9a3a" },
  { minLevel: 99, title: "Kağan", color: "#ffd24a" },
];
