import { cosmeticSlotOf } from "#shared/character/cosmetics";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import { seasonTimeText, timeLeftText } from "#shared/time-texts";
import { confirmDialog, type DetailLine } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { productDurationText } from "./product-texts";

/** Buys the product after a question. */
export async function buyPremium(items: ItemContext, product: PremiumProduct): Promise<void> {
  const { question, lines } = purchaseQuestion(product, items);
  const warnings = ownedLines(items, product);
  if (await confirmDialog(items.host, question, [...lines, ...warnings], "Satın Al"))
    items.request("premiumBuy", { productId: product.id });
}

/**
 * Warns of a look that the player already has: a second one is useless while the first one lasts, and can't be sold.
 */
function ownedLines({ map, latest, serverNow }: ItemContext, { itemId = "" }: PremiumProduct): DetailLine[] {
  if (!latest || !cosmeticSlotOf(ownEntry(map.items, itemId))) return [];
  const things = [...latest.inventory, ...Object.values(latest.costumes)];
  const ends = things.flatMap((item) => (item?.itemId === itemId ? (item.expiresAt ?? Number.POSITIVE_INFINITY) : []));
  if (ends.length === 0) return [];
  const end = Math.max(...ends);
  const time = Number.isFinite(end) ? ` ${timeLeftText(end, serverNow())}.` : "";
  return [{ text: `Bu görünüm zaten sende var.${time}`, danger: true }];
}

function purchaseQuestion(
  product: PremiumProduct,
  { seasonEndsAt }: ItemContext,
): { question: string; lines: string[] } {
  const price = `Fiyat: ${formatCount(product.price)} Ejder Parası`;
  if (product.id === PREMIUM_PASS_ID) {
    return {
      question: "Premium Sezon Yolu açılsın mı?",
      lines: [
        price,
        ...(seasonEndsAt === null
          ? []
          : [`Sezonun bitimine ${seasonTimeText(seasonEndsAt - performance.now())} kaldı.`]),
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
