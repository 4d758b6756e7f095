import { countItem } from "#shared/items/bag";
import { isBound } from "#shared/items/item-state";
import { goldAmountText } from "#shared/number-texts";
import { ITEMS } from "../content/items/catalogue";
import { type Pieces, takeFromBag } from "./bag";
import type { Character } from "./character";

export interface Cost {
  materials?: readonly Pieces[];
  gold?: number;
}

const GIFT_TEXT = "Yalnız hediye malzemen kaldı; kullanırsan sonuç da hediye olur. Önce onaylamalısın.";

/**
 * Takes all of it, or nothing and answers why not. Gifts go last, and make a gift of what they are spent on: the
 * player must have agreed to that.
 */
export function pay(
  character: Character,
  { materials = [], gold = 0 }: Cost,
  agreed: boolean,
): { refusal: string } | { refusal?: undefined; withGifts: boolean } {
  const { bag } = character;
  const missing = materials.find(({ itemId, qty }) => countItem(bag, itemId) < qty);
  if (missing) return { refusal: `Yeterli malzemen yok: ${ITEMS[missing.itemId]?.name ?? missing.itemId}` };
  if (character.gold < gold) return { refusal: `Yeterli altının yok (${goldAmountText(gold)} gerekir)` };
  const withGifts = needsGifts(character, materials);
  if (withGifts && !agreed) return { refusal: GIFT_TEXT };
  character.gold -= gold;
  for (const { itemId, qty } of materials) takeFromBag(character, itemId, qty);
  return { withGifts };
}

export function needsGifts({ bag }: Character, materials: readonly Pieces[]): boolean {
  const free = bag.filter((item) => item && !isBound(item));
  return materials.some(({ itemId, qty }) => countItem(free, itemId) < qty);
}
