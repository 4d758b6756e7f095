import type { VipStatus } from "#shared/protocol/self-view";
import type { Account } from "./accounts";

/** Points at which each level begins, from VIP 1 on. */
const LEVEL_POINTS = [0, 100, 250, 500, 900, 1_500, 2_400, 3_600, 5_200, 7_500, 11_000];

export function vipOf(account: Account, now = Date.now()): VipStatus {
  const { vipUntil: until, vipPoints: points } = account;
  const active = until > now;
  const level = until === 0 ? 0 : LEVEL_POINTS.findLastIndex((from) => points >= from) + 1;
  return {
    level,
    active,
    until,
    points,
    nextPoints: LEVEL_POINTS[level] ?? null,
    xpPercent: level && 10 + level * 2,
    goldPercent: level && 10 + level * 2,
    dropPercent: level && 5 + level,
  };
}

const POINTS_PER_MONTH = 100;

/** Adds the VIP points that a player earns by giving VIP time to a friend. */
export function earnVipPoints(account: Account, days: number): void {
  account.vipPoints += Math.round((days * POINTS_PER_MONTH) / 30);
}

export function lengthenVip(account: Account, days: number, now = Date.now()): void {
  account.vipUntil = Math.max(now, account.vipUntil) + days * 86_400_000;
}
