import { mailExpiryText, mailPostage, mailRefusal } from "#shared/economy/mail-rules";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { MailEntry, MailView } from "#shared/protocol/social/mail";
import { dateText, timeOfDayText } from "#shared/time-texts";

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
  return `${dateText(at)} ${timeOfDayText(at)}`;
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
