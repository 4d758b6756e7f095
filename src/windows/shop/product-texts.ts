import type { PremiumProduct } from "#shared/protocol/catalogue/shop";

export function productDurationText({ days }: Pick<PremiumProduct, "days">): string {
  return days ? `${days} gün` : "süresiz";
}
