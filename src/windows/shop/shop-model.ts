/** What the premium shop says about its goods and about the player's VIP time. */
import { COSMETIC_SHOP_CATEGORIES } from "#shared/character/cosmetics";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { formatCount, formatDecimal } from "#shared/number-texts";
import type { PremiumProduct, ShopCategory } from "#shared/protocol/catalogue/shop";
import type { VipStatus } from "#shared/protocol/self-view";
import { productDurationText } from "./product-texts";

export const VIP_PRODUCT_ID = "vip_30";
const DAY_MS = 86_400_000;

export const categoryOf = ({ category }: PremiumProduct): ShopCategory => category ?? "diger";

/** In their fixed order, without the empty ones. */
export function shopCategoriesPresent(products: readonly PremiumProduct[]): ShopCategory[] {
  return COSMETIC_SHOP_CATEGORIES.filter((category) => products.some((product) => categoryOf(product) === category));
}

export function isProductComingSoon({ id, itemId, status }: PremiumProduct): boolean {
  return status !== "satista" || (!itemId && id !== VIP_PRODUCT_ID && id !== PREMIUM_PASS_ID);
}

/** Why it can't be bought; null when it can. */
export function productBlocker(product: PremiumProduct, balance: number): string | null {
  if (isProductComingSoon(product)) return "Yakında";
  return balance < product.price ? "Yetersiz Ejder Parası" : null;
}

export function productAbout(product: PremiumProduct): string {
  const { id, description } = product;
  const when = isProductComingSoon(product)
    ? "Yakında"
    : id === PREMIUM_PASS_ID
      ? "Bu sezon"
      : productDurationText(product);
  return `${when} · ${description}`;
}

export function vipStatusText(status: VipStatus | undefined, now: number): string {
  if (!status || status.level === 0) {
    return (
      'VIP değilsin. "VIP 30 Gün" ile VIP 1 başlar; arkadaşına VIP hediye ederek ve VIP Boss\'unda puan toplayarak ' +
      "seviye atlarsın (11'e kadar)."
    );
  }
  const { level, active, until, points, nextPoints, xpPercent, goldPercent, dropPercent } = status;
  const days = Math.max(1, Math.ceil((until - now) / DAY_MS));
  return [
    `VIP ${level}`,
    active ? `${days} gün kaldı` : "süresi bitti (avantajlar kapalı)",
    `+%${formatDecimal(xpPercent)} tecrübe, +%${formatDecimal(goldPercent)} altın, +%${formatDecimal(dropPercent)} düşme`,
    nextPoints === null ? "en yüksek seviye" : `${formatCount(points)} / ${formatCount(nextPoints)} puan`,
  ].join(" · ");
}
