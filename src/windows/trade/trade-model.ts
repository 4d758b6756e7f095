/** What can be offered to whom, and when an offer can be confirmed. */
import { OFFER_CHANGED_TEXT, tradeRefusalText } from "#shared/economy/trade-rules";
import { itemActionRefusal } from "#shared/items/item-state";
import type { TradeView } from "#shared/protocol/economy/trade";
import type { ItemInstance } from "#shared/protocol/items";

export const TRADE_SLOTS = 12;
/** Metres. */
const TRADE_RANGE = 6;

export const EQUIPPED_TEXT = "Kuşanılmış eşya teklif edilemez; önce çıkar";
const FULL_TEXT = `Bir teklife en fazla ${TRADE_SLOTS} eşya konabilir`;

export interface ConfirmState {
  label: string;
  disabled: boolean;
  notice: string;
  /** The offers have just changed. */
  warn: boolean;
}

/** `lockMs`: infinite while something covers a change. */
export function tradeConfirmState({ mine, theirs, partnerName }: TradeView, lockMs: number): ConfirmState {
  if (lockMs === Number.POSITIVE_INFINITY) {
    const notice = `${OFFER_CHANGED_TEXT}! Üstü kapalıyken onaylanamaz.`;
    return { label: "Onayla", disabled: true, notice, warn: true };
  }
  if (lockMs > 0) {
    const seconds = Math.ceil(lockMs / 1000);
    const notice = `${OFFER_CHANGED_TEXT}! Yeniden kontrol et — ${seconds} sn sonra onaylayabilirsin.`;
    return { label: `Onayla (${seconds})`, disabled: true, notice, warn: true };
  }
  if (mine.confirmed) {
    const notice = `${partnerName} adlı oyuncunun onayı bekleniyor…`;
    return { label: "Onayladın", disabled: true, notice, warn: false };
  }
  const notice = theirs.confirmed ? `${partnerName} onayladı. Teklifi kontrol et, uygunsa sen de onayla.` : "";
  return { label: "Onayla", disabled: false, notice, warn: false };
}

/** Uids of the own offer. */
export function offeredItemIds({ mine }: TradeView): ReadonlySet<string> {
  return new Set(mine.items.map(({ uid }) => uid));
}

export function tradeAddBlocker(view: TradeView, uid: string): string | null {
  if (offeredItemIds(view).has(uid)) return "Bu eşya zaten teklifte";
  return view.mine.items.length >= TRADE_SLOTS ? FULL_TEXT : null;
}

export function tradeItemHint(view: TradeView, uid: string): string {
  return offeredItemIds(view).has(uid)
    ? "Teklifte (çıkarmak için teklifteki eşyaya tıkla)"
    : "Çift tık / sağ tık / sürükle: teklife ekle";
}

/** Items dropped on a player, who has still to agree to a trade. */
export interface QueuedDrop {
  name: string;
  /** In the order of the drops. */
  uids: readonly string[];
}

export interface DroppedItem {
  item: ItemInstance | null;
  equipped: boolean;
  /** The other player, and the metres to him. */
  name: string;
  distance: number;
}

/** A refusal may be silent. */
export type DropOutcome = { kind: "refuse"; text: string } | { kind: "offer" | "queue" | "request" };

export function tradeOfferCheck(
  { item, equipped, name, distance }: DroppedItem,
  view: TradeView | null,
  queued: QueuedDrop | null,
): DropOutcome {
  const refuse = (text: string): DropOutcome => ({ kind: "refuse", text });
  if (!item) return refuse("");
  if (equipped) return refuse(EQUIPPED_TEXT);
  const refusal = itemActionRefusal(item, "trade");
  if (refusal) return refuse(refusal);
  if (view) return view.partnerName === name ? { kind: "offer" } : refuse(tradeRefusalText("busy", name));
  if (distance > TRADE_RANGE) return refuse(tradeRefusalText("far", name));
  if (queued?.name !== name) return { kind: "request" };
  return queued.uids.length >= TRADE_SLOTS ? refuse(FULL_TEXT) : { kind: "queue" };
}
