/** What lies in the box for selling and destroying in bulk, and what is asked before it goes. */

import {
  BULK_BOX_FULL_TEXT,
  bulkBoxRefusal,
  isPreciousItem,
  isValuableItem,
  sellPrice,
} from "#shared/items/item-disposal";
import { isBound, isLocked, itemActionRefusal } from "#shared/items/item-state";
import { raritySortKey } from "#shared/items/rarity-order";
import { goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { BagSlot, ItemDef, ItemInstance } from "#shared/protocol/items";
import type { DetailLine } from "#ui/frame/dialogs";
import { bulkLabel } from "#ui/items/bulk-label";

export const BULK_BOX_SIZE = 20;
const NAMED_ITEMS = 4;

export interface BulkEntry {
  uid: string;
  item: ItemInstance;
  /** Place in the bag. */
  index: number;
  /** Gold for the stack; null cannot be sold. */
  value: number | null;
  precious: boolean;
  valuable: boolean;
  label: string;
}

export interface BulkState {
  entries: BulkEntry[];
  /** The merchant's window is open. */
  canSell: boolean;
  busy: boolean;
}

export interface BulkTotals {
  count: number;
  sellable: number;
  gold: number;
  unsellable: number;
}

type Items = Readonly<Record<string, ItemDef>>;

export function bulkEntries(
  uids: readonly string[],
  bag: readonly BagSlot[],
  items: Items,
  sellDivisor: number,
): BulkEntry[] {
  return uids.flatMap((uid) => {
    const index = bag.findIndex((item) => item?.uid === uid);
    const item = bag[index];
    if (!item) return [];
    const def = ownEntry(items, item.itemId);
    const canSell = def !== undefined && def.price > 0 && itemActionRefusal(item, "sell") === null;
    return {
      uid,
      item,
      index,
      value: canSell ? sellPrice(def.price, sellDivisor) * item.qty : null,
      precious: isPreciousItem(item, def),
      valuable: isValuableItem(item, def),
      label: bulkLabel(item, def),
    };
  });
}

/** Without those that left the bag or were locked. */
export function liveBulkUids(uids: readonly string[], bag: readonly BagSlot[]): string[] {
  return uids.filter((uid) => bag.some((item) => item?.uid === uid && !isLocked(item)));
}

export function bulkAddCheck(
  uids: readonly string[],
  item: ItemInstance,
  questItems: ReadonlySet<string>,
): { ok: true; uids: string[] } | { ok: false; message: string } {
  if (uids.includes(item.uid)) return { ok: true, uids: [...uids] };
  const refusal = bulkBoxRefusal(item, questItems) ?? (uids.length >= BULK_BOX_SIZE ? BULK_BOX_FULL_TEXT : null);
  return refusal ? { ok: false, message: refusal } : { ok: true, uids: [...uids, item.uid] };
}

export function bulkTotals(entries: readonly BulkEntry[]): BulkTotals {
  const sellable = entries.filter(({ value }) => value !== null);
  return {
    count: entries.length,
    sellable: sellable.length,
    gold: totalValue(sellable),
    unsellable: entries.length - sellable.length,
  };
}

export function bulkTotalText({ count, gold, unsellable }: BulkTotals): string {
  if (count === 0) return "Satmak ya da silmek istediğin eşyaları buraya sürükle.";
  const rest = unsellable > 0 ? ` · ${unsellable} eşya satılamaz` : "";
  return `${count}/${BULK_BOX_SIZE} eşya · Toplam satış değeri: ${goldAmountText(gold)}${rest}`;
}

/** `confirm` goes to the server as it is. */
export function destroyConfirmText(
  entries: readonly BulkEntry[],
  items: Items,
): { title: string; lines: DetailLine[]; confirm: boolean } {
  const warning = "Eşyalar sonsuza dek yok olur; geri alınamaz, karşılığında bir şey verilmez.";
  const lines: DetailLine[] = [{ text: warning, danger: true }];
  const best = mostValuable(entries, items);
  if (best) lines.push(`En değerlisi: ${best.label}`);
  const precious = entries.filter((entry) => entry.precious);
  if (precious.length > 0) {
    const names = precious.map(({ item, label }) => (isBound(item) ? `${label} (hediye)` : label));
    const kinds = "(nadir ve üstü, +7 ve üstü, özel ya da hediye)";
    const text = `DİKKAT: ${precious.length} değerli eşya da silinecek ${kinds}: ${firstNames(names)}`;
    lines.push({ text, danger: true });
  }
  return { title: `${entries.length} eşya silinsin mi?`, lines, confirm: entries.some(({ valuable }) => valuable) };
}

/** Null when nothing needs to be asked. */
export function bulkSellConfirmText(entries: readonly BulkEntry[]): { title: string; lines: DetailLine[] } | null {
  const sold = entries.filter(({ value }) => value !== null);
  const dear = sold.filter(({ valuable, precious }) => valuable || precious);
  if (dear.length === 0) return null;
  const names = firstNames(dear.map(({ label }) => label));
  return {
    title: `${sold.length} eşya satılsın mı?`,
    lines: [
      `Karşılığı: ${goldAmountText(totalValue(sold))}`,
      { text: `Aralarında değerli eşya var: ${names}`, danger: true },
    ],
  };
}

function totalValue(entries: readonly BulkEntry[]): number {
  return entries.reduce((sum, { value }) => sum + (value ?? 0), 0);
}

function firstNames(names: readonly string[]): string {
  const rest = names.length - NAMED_ITEMS;
  const shown = names.slice(0, NAMED_ITEMS).join(", ");
  return rest > 0 ? `${shown} ve ${rest} eşya daha` : shown;
}

/** The first one on a tie. */
function mostValuable(entries: readonly BulkEntry[], items: Items): BulkEntry | null {
  let best: BulkEntry | null = null;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (const entry of entries) {
    const score = bulkValueScore(entry, items);
    if (score <= bestScore) continue;
    best = entry;
    bestScore = score;
  }
  return best;
}

/** What is precious comes first, then what is rarer, upgraded higher, dearer. */
function bulkValueScore({ item, precious }: BulkEntry, items: Items): number {
  const def = ownEntry(items, item.itemId);
  const price = (def?.price ?? 0) * item.qty;
  return (precious ? 1e12 : 0) + raritySortKey(item, def) * 1e10 + item.plus * 1e8 + price;
}
