import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { formatCount } from "#shared/number-texts";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import { confirmDialog } from "#ui/frame/dialogs";
import type { ItemContext } from "#windows/item-context";
import { productDurationText } from "./product-texts";

/** Asks first. */
export async function buyPremium({ host, request }: ItemContext, product: PremiumProduct): Promise<void> {
  const { question, lines } = purchaseQuestion(product);
  if (await confirmDialog(host, question, lines, "Satın Al")) request("premiumBuy", { productId: product.id });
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
