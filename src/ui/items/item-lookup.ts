import { EQUIP_SLOTS } from "#shared/items/equip-slots";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef, MaterialKind } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";

export interface FoundItem {
  ref: ItemRef;
  item: ItemInstance;
}

/** The bag first, then what is worn. */
export function findItemByUid(self: SelfView, uid: string): FoundItem | null {
  const invIndex = self.inventory.findIndex((item) => item?.uid === uid);
  const item = self.inventory[invIndex];
  if (item) return { ref: { invIndex }, item };
  for (const slot of EQUIP_SLOTS) {
    const worn = self.equipped[slot];
    if (worn?.uid === uid) return { ref: { slot }, item: worn };
  }
  return null;
}

/** Null when nothing lies there. */
export function itemAtRef(self: SelfView, ref: ItemRef): ItemInstance | null {
  return ("slot" in ref ? self.equipped[ref.slot] : self.inventory[ref.invIndex]) ?? null;
}

/** The first of the kind in the catalogue. */
export function materialItemId(map: MapInfo, kind: MaterialKind): string | null {
  const isOfKind = (id: string): boolean => {
    const def = ownEntry(map.items, id);
    return def?.slot === "material" && def.materialKind === kind;
  };
  return Object.keys(map.items).find(isOfKind) ?? null;
}

/** Size of the text "+7!" after an upgrade. */
export function plusScale(plus: number): number {
  if (plus >= 9) return 1.9;
  if (plus >= 8) return 1.6;
  return plus >= 7 ? 1.35 : 1;
}
