/** The pages of the bag. The third one opens row by row for gold, or as a whole with VIP. */

import { goldAmountText } from "#shared/number-texts";
import type { SelfView } from "#shared/protocol/self-view";

export const BAG_PAGE_LABELS = ["I", "II", "III"];
export const PAGE_SIZE = 40;
/** The page that opens row by row. */
export const ROWS_PAGE = 2;
const ROWS = 5;

/** `takeOnly`: the row is closed again, but this slot still holds an item. */
export type BagSlotState = "open" | "takeOnly" | "locked";

type Bag = Pick<SelfView, "inventory" | "bag" | "gold">;

export function placeableSlots({ bag, inventory }: Bag): number {
  return bag?.placeable ?? inventory.length;
}

export function bagRowState(view: Bag, index: number): BagSlotState {
  if (index < placeableSlots(view)) return "open";
  return view.inventory[index] ? "takeOnly" : "locked";
}

export function bagPageOf(index: number): number {
  return Math.floor(index / PAGE_SIZE);
}

export interface RowOffer {
  /** 1 to 5; null when none is left to buy. */
  row: number | null;
  price: number;
  text: string;
  button: string;
  affordable: boolean;
}

export function bagRowOffer(view: Bag): RowOffer {
  const { bag, gold, inventory } = view;
  if (!bag) return { row: null, price: 0, text: "", button: "", affordable: false };
  const row = bag.goldRows < ROWS ? bag.goldRows + 1 : null;
  const price = row === null ? 0 : (bag.prices[row - 1] ?? 0);
  const isStuck = inventory.some((item, index) => item && index >= bag.placeable);
  const stuckText = " Kilitli satırlardaki eşyaları yalnız alabilirsin, içine eşya konamaz.";
  return {
    row,
    price,
    text: rowsText(bag.vip, bag.goldRows) + (isStuck ? stuckText : ""),
    button: row ? `${row}. satırı aç: ${goldAmountText(price)}` : "",
    affordable: row !== null && gold >= price,
  };
}

function rowsText(vip: boolean, bought: number): string {
  const areAllBought = bought >= ROWS;
  if (vip) {
    return areAllBought
      ? "VIP: 3. sayfa açık. Bütün satırlar zaten altınla açık."
      : `VIP: 3. sayfa açık. Altınla açtığın satırlar (${bought}/${ROWS}) VIP bitince de senin kalır.`;
  }
  return areAllBought
    ? "Bütün satırlar açık."
    : `Satır satır altınla açılır; açılan satır kalıcıdır (${bought}/${ROWS}). VIP'te bütün sayfa açıktır.`;
}
