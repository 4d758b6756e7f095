/** What a listing costs and brings, in the words of the market keeper. */
import { isValidPrice, listingFee, saleProceeds, saleTax } from "#shared/economy/market-rules";
import { formatCount, goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MarketRules } from "#shared/protocol/catalogue/map-rules";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";

const DEFAULT_RULES: MarketRules = { feePercent: 0, taxPercent: 0, hours: 48, maxListings: 10, maxPrice: 999_999_999 };

/** Gold. */
export interface ListingQuote {
  price: number;
  fee: number;
  tax: number;
  proceeds: number;
  blocker: string | null;
}

export function marketRulesOf(map: MapInfo): MarketRules {
  return map.rules.market ?? DEFAULT_RULES;
}

/** Dots and blanks may group the digits; null for anything that is no price. */
export function parsePrice(text: string, max: number): number | null {
  const digits = text.replace(/[.\s]/g, "");
  const price = /^\d{1,15}$/.test(digits) ? Number(digits) : 0;
  return isValidPrice(price, max) ? price : null;
}

export function listingQuote(price: number | null, rules: MarketRules, gold: number, listings: number): ListingQuote {
  if (price === null) {
    const blocker = `1 ile ${formatCount(rules.maxPrice)} arasında bir fiyat yaz`;
    return { price: 0, fee: 0, tax: 0, proceeds: 0, blocker };
  }
  const fee = listingFee(price, rules.feePercent);
  const isFull = listings >= rules.maxListings;
  return {
    price,
    fee,
    tax: saleTax(price, rules.taxPercent),
    proceeds: saleProceeds(price, rules.taxPercent),
    blocker: isFull
      ? `En çok ${rules.maxListings} ilanın olabilir`
      : gold < fee
        ? "İlan ücreti için yeterli altının yok"
        : null,
  };
}

export function listingConfirmLines(quote: Omit<ListingQuote, "blocker">, rules: MarketRules): string[] {
  const { price, fee, tax, proceeds } = quote;
  return [
    `Fiyat: ${goldAmountText(price)}`,
    `İlan ücreti (%${rules.feePercent}): ${goldAmountText(fee)} — şimdi ödenir, iade edilmez`,
    `Satılırsa eline geçecek: ${goldAmountText(proceeds)} (%${rules.taxPercent} satış vergisi: ${goldAmountText(tax)})`,
    `İlan ${rules.hours} saat kalır; satılmazsa eşya Pazar Kutusuna döner`,
  ];
}

/** "Bozkır Kılıcı +3", "Can İksiri x20". */
export function listingLabel({ itemId, plus, qty }: ItemInstance, items: Readonly<Record<string, ItemDef>>): string {
  const name = ownEntry(items, itemId)?.name ?? itemId;
  return `${name}${plus > 0 ? ` +${plus}` : ""}${qty > 1 ? ` x${qty}` : ""}`;
}
