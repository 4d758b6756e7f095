import type { RecipeDef } from "#shared/protocol/catalogue/recipes";
import type { BagSlot, ItemDef } from "#shared/protocol/items";
import { countItem, firstFreeSlot, stackSlot } from "./bag";
import { isBound } from "./item-state";

export type CraftBlocker = "level" | "materials" | "gold" | "space";

export const CRAFT_BLOCKER_TEXTS: Record<CraftBlocker, string> = {
  level: "Seviyen yetersiz",
  materials: "Yeterli malzemen yok",
  gold: "Yeterli altının yok",
  space: "Envanterin dolu",
};

/** The first reason why the recipe can't be made now. */
export function craftBlocker(
  catalogue: { items: Readonly<Record<string, ItemDef>> },
  view: { level: number; gold: number; inventory: readonly BagSlot[] },
  recipe: Pick<RecipeDef, "levelReq" | "materials" | "gold" | "resultItem">,
  bagSize: number,
): CraftBlocker | null {
  const bag = view.inventory;
  if (view.level < recipe.levelReq) return "level";
  if (recipe.materials.some(({ itemId, qty }) => countItem(bag, itemId) < qty)) return "materials";
  if (view.gold < recipe.gold) return "gold";

  if (catalogue.items[recipe.resultItem]?.stackable === true) {
    // Gift materials are spent last, but once one of them is, the result is a gift too.
    const free = bag.filter((item) => item && !isBound(item));
    const bound = recipe.materials.some(({ itemId, qty }) => countItem(free, itemId) < qty);
    if (stackSlot(bag, bagSize, { itemId: recipe.resultItem, bound }) >= 0) return null;
  }
  return firstFreeSlot(bag, bagSize) >= 0 ? null : "space";
}
