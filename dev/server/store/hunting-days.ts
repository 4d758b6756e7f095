import type { Account } from "./accounts";
import { dayOf } from "./turkish-days";
import { vipOf } from "./vip";

const HOUR_MS = 3_600_000;
const HOURS_BY_VIP = [4, 5, 5, 6, 6, 7, 7, 8, 8, 10, 10, 12];

export const HUNTING_HOURS = HOURS_BY_VIP.map((hours, level) => ({ level, hours }));

/** Time of automatic hunting that each account has used today: all its characters share it. */
export class HuntingDays {
  private readonly used = new WeakMap<Account, { day: number; ms: number }>();

  usedMs(account: Account, now: number): number {
    const used = this.used.get(account);
    return used?.day === dayOf(now) ? used.ms : 0;
  }

  spend(account: Account, ms: number, now: number): void {
    this.used.set(account, { day: dayOf(now), ms: this.usedMs(account, now) + ms });
  }

  budgetMs(account: Account): number {
    const { level, active } = vipOf(account);
    return HOURS_BY_VIP[active ? level : 0]! * HOUR_MS;
  }

  isUsedUp(account: Account, now: number): boolean {
    return this.usedMs(account, now) >= this.budgetMs(account);
  }
}
