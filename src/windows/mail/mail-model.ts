import { mailExpiryText, mailPostage, mailRefusal } from "../../shared/economy/mail-rules";
import type { BagSlot, ItemInstance } from "../../shared/protocol/items";
import type { MailEntry, MailView } from "../../shared/protocol/social/mail";

export const POSTBOX_NEEDED_TEXT = "Bunun için bir Posta Kutusuna git (her şehirde Pazarcının yanında).";

export function hasAttachments({ gold, items }: Pick<MailEntry, "gold" | "items">): boolean {
  return gold > 0 || items.length > 0;
}

export function mailSenderText({ from, kind }: Pick<MailEntry, "from" | "kind">): string {
  return kind === "returned" ? `${from} (iade)` : from;
}

export function mailTimeLeftText({ leftMs }: Pick<MailEntry, "leftMs">): string {
  return `${mailExpiryText(leftMs)} kaldı`;
}

export function mailDateText(time: number): string {
  const at = new Date(time);
  const [day, month, hour, minute] = [at.getDate(), at.getMonth() + 1, at.getHours(), at.getMinutes()].map((part) =>
    String(part).padStart(2, "0"),
  );
  return `${day}.${month}.${at.getFullYear()} ${hour}:${minute}`;
}

/** What of the bag may still go into the letter. */
export function attachableItems(
  bag: readonly BagSlot[],
  attached: readonly string[],
): { item: ItemInstance; index: number }[] {
  return bag.flatMap((item, index) =>
    item && mailRefusal(item) === null && !attached.includes(item.uid) ? [{ item, index }] : [],
  );
}

export function postageFor({ postageGold, postageItemGold }: MailView, items: number): number {
  return mailPostage({ mail_postage_gold: postageGold, mail_postage_item_gold: postageItemGold }, items);
}
