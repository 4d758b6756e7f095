/** The players' market: how listings are sorted and filtered, and what a sale costs. */

import type { MarketCategory, MarketQuery, MarketSort } from "#shared/protocol/economy/market";

export const ITEM_CATEGORY_LABELS: Record<MarketCategory, string> = {
  weapon: "Silah",
  armor: "Zırh",
  necklace: "Kolye",
  helmet: "Kask",
  shield: "Kalkan",
  shoes: "Ayakkabı",
  earring: "Küpe",
  bracelet: "Bilezik",
  ring: "Yüzük",
  chest: "Sandık",
  material: "Malzeme",
  potion: "İksir",
};

export const ITEM_CATEGORIES = Object.keys(ITEM_CATEGORY_LABELS) as readonly MarketCategory[];

export const MARKET_SORT_LABELS: Record<MarketSort, string> = {
  newest: "En yeni",
  price_asc: "Fiyat: artan",
  price_desc: "Fiyat: azalan",
};

export const MARKET_SORTS = Object.keys(MARKET_SORT_LABELS) as readonly MarketSort[];

export const DEFAULT_MARKET_FILTER: Readonly<MarketQuery> = {
  text: "",
  category: "",
  cls: "",
  minLevel: 1,
  maxLevel: 999,
  sort: "newest",
  page: 0,
};

export function isValidPrice(price: unknown, max: number): price is number {
  return Number.isSafeInteger(price) && (price as number) >= 1 && (price as number) <= max;
}

/** Paid in advance; at least 1 gold where there is a fee. */
export function listingFee(price: number, feePercent: number): number {
  return feePercent <= 0 ? 0 : Math.max(1, Math.floor((price * feePercent) / 100));
}

/** Kept from the price when the item sells. */
export function saleTax(price: number, taxPercent: number): number {
  return Math.max(0, Math.floor((price * taxPercent) / 100));
}

export function saleProceeds(price: number, taxPercent: number): number {
  return price - saleTax(price, taxPercent);
}
