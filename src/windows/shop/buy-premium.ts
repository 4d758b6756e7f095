import { cosmeticSlotOf } from "#shared/character/cosmetics";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import { confirmDialog, type DetailLine } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { productDurationText } from "./product-texts";

/** Asks first. */
export async function buyPremium(items: ItemContext, product: PremiumProduct): Promise<void> {
  const { question, lines } = purchaseQuestion(product);
  const warning: DetailLine[] = isOwned(items, product) ? [{ text: "Bu görünüm zaten sende var.", danger: true }] : [];
  if (await confirmDialog(items.host, question, [...lines, ...warning], "Satın Al"))
    items.request("premiumBuy", { productId: product.id });
}

/** Owned for good: a second one would do nothing, and can't be sold. */
function isOwned({ map, latest }: ItemContext, { itemId = "" }: PremiumProduct): boolean {
  if (!latest || !cosmeticSlotOf(ownEntry(map.items, itemId))) return false;
  const things = [...latest.inventory, ...Object.values(latest.costumes)];
  return things.some((item) => item?.itemId === itemId && item.expiresAt === undefined);
}

function purchaseQuestion(product: PremiumProduct): { question: string; lines: string[] } {
  const price = `Fiyat: ${formatCount(product.price)} Ejder Parası`;
  if (product.id === PREMIUM_PASS_ID) {
    return {
      question: "Premium Sezon Yolu açılsın mı?",
      lines: [
        price,
        "Bu sezonun premium sırasını açar; ulaştığın seviyelerin premium ödüllerini hemen alabilirsin.",
        "Seviye satın alınmaz. Ödüller hediyedir: satılamaz, takas edilemez.",
      ],
    };
  }
  return {
    question: `${product.name} satın alınsın mı?`,
    lines: [price, `Süre: ${productDurationText(product)}`, "Hediye olarak gelir: satılamaz, takas edilemez."],
  };
}
