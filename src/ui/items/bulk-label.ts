import type { ItemDef, ItemInstance } from "#shared/protocol/items";

/** "Bozkır Kılıcı +3", "Can İksiri ×20". */
export function bulkLabel(item: ItemInstance, def: ItemDef | undefined): string {
  const plus = item.plus > 0 ? ` +${item.plus}` : "";
  const quantity = item.qty > 1 ? ` ×${item.qty}` : "";
  return (def?.name ?? item.itemId) + plus + quantity;
}
