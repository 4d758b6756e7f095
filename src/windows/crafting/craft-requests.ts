import { giftConsent } from "#windows/gift-consent";
import type { ItemContext } from "#windows/item-context";

/** What is made of materials: at the crafter's, or far from him. */
export function craftRequests(items: ItemContext) {
  const consentTo = (recipeId: string, count: number) => {
    const recipe = items.map.recipes.find(({ id }) => id === recipeId);
    const materials = (recipe?.materials ?? []).map(({ itemId, qty }) => ({ itemId, qty: qty * count }));
    return giftConsent(items, materials, null);
  };
  return {
    async craft(recipeId: string): Promise<void> {
      const consent = await consentTo(recipeId, 1);
      if (consent) items.request("craft", { recipeId, ...consent });
    },
    async fieldCraft(recipeId: string, count: number): Promise<void> {
      const consent = await consentTo(recipeId, count);
      if (consent) items.request("fieldCraft", { recipeId, count, ...consent });
    },
  };
}
