/** What a listing costs and brings, in the words of the market keeper. */
import { goldAmountText } from "../../shared/number-texts";
import { ownEntry } from "../../shared/own-entry";
import type { MarketRules } from "../../shared/protocol/catalogue/map-rules";
import type { ItemDef, ItemInstance } from "../../shared/protocol/items";

/** Gold. */
export interface ListingQuote {
  price: number;
  fee: number;
  tax: number;
  proceeds: number;
  blocker: string | null;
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
