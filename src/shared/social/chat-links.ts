/** Items in chat lines. A link is found again by its text, so writer and reader must form it alike. */

import type { ItemInstance } from "#shared/protocol/items";

export interface LinkSegment {
  text: string;
  /** Place in the message's list of links; null for plain text. */
  link: number | null;
}

export function itemLinkText(item: Pick<ItemInstance, "plus">, name: string): string {
  return item.plus > 0 ? `[${name} +${item.plus}]` : `[${name}]`;
}

/** Links that do not follow in order stay plain text. */
export function splitLinks(text: string, links: readonly string[]): LinkSegment[] {
  const segments: LinkSegment[] = [];
  let end = 0;
  links.forEach((label, link) => {
    const start = label ? text.indexOf(label, end) : -1;
    if (start < 0) return;
    if (start > end) segments.push({ text: text.slice(end, start), link: null });
    segments.push({ text: label, link });
    end = start + label.length;
  });
  if (end < text.length) segments.push({ text: text.slice(end), link: null });
  return segments;
}
