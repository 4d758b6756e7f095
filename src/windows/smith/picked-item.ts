import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef, ItemSlot } from "#shared/protocol/items";
import { bonusAmountText, bonusName } from "#ui/items/item-texts";

/** An item of the catalogue at its place. */
export interface PickedItem {
  uid: string;
  ref: ItemRef;
  slot: ItemSlot;
  bonusCount: number;
  name: string;
  levelReq: number;
  plus: number;
  bonusLines: string[];
}

export function pickItem(map: MapInfo, ref: ItemRef, item: ItemInstance): PickedItem | null {
  const def = ownEntry(map.items, item.itemId);
  if (!def) return null;
  const { uid, plus, bonuses } = item;
  const { slot, name, levelReq } = def;
  const bonusLines = bonuses.map(
    ({ id, value, name: own }) => `${own ?? bonusName(map, id)} ${bonusAmountText(id, value)}`,
  );
  return { uid, ref, slot, bonusCount: bonuses.length, name, levelReq, plus, bonusLines };
}
