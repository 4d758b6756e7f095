import type { BagSlot } from "#shared/protocol/items";
import type { Account } from "./accounts";

export const SLOTS_PER_PAGE = 45;
export const MOST_PAGES = 5;
/** Prices of the third page and the ones after it. */
const PAGE_PRICES = [25_000, 100_000, 300_000];

/** What the characters of an account keep at the storage keeper's. */
export interface Depot {
  slots: BagSlot[];
  pages: number;
  /** When the last page was bought. */
  pageAt: number;
  gold: number;
}

export class Depots {
  private readonly byAccount = new WeakMap<Account, Depot>();

  of(account: Account): Depot {
    let depot = this.byAccount.get(account);
    if (!depot) {
      const slots = Array.from({ length: MOST_PAGES * SLOTS_PER_PAGE }, () => null);
      depot = { slots, pages: MOST_PAGES - PAGE_PRICES.length, pageAt: 0, gold: 0 };
      this.byAccount.set(account, depot);
    }
    return depot;
  }
}

/** Null when all pages are open. */
export function nextPagePrice({ pages }: Depot): number | null {
  return PAGE_PRICES[pages - MOST_PAGES + PAGE_PRICES.length] ?? null;
}
