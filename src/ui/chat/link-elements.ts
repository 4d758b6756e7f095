/** Items in the lines of others: their name in colour, their tooltip under the pointer. */
import { appendEl } from "#platform/page/elements";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { ChatItemLink } from "#shared/protocol/social/chat";
import type { Bonus, Rarity } from "#shared/protocol/words";
import { itemLinkText, splitLinks } from "#shared/social/chat-links";
import { describeItem, type ItemViewer } from "#ui/items/item-description";
import type { ItemTooltip } from "#ui/items/item-tooltip";

/** Fills the element with text and item links; false when there is no valid link. */
export type ChatLinkRenderer = (target: HTMLElement, text: string, links: readonly ChatItemLink[]) => boolean;

const RARITIES: readonly unknown[] = ["common", "rare", "epic", "legendary"] satisfies Rarity[];
const MAX_BONUSES = 8;
const MAX_PLUS = 20;

/** Null for what names no item. Players write these records, so each field is checked. */
export function parseItemLink(map: Pick<MapInfo, "items">, raw: unknown): ItemInstance | null {
  if (typeof raw !== "object" || raw === null) return null;
  const { itemId, plus, rarity, bonuses, special, bound, fails } = raw as Record<keyof ChatItemLink, unknown>;
  if (typeof itemId !== "string" || !ownEntry(map.items, itemId)) return null;
  const isPlus = Number.isInteger(plus) && (plus as number) >= 0 && (plus as number) <= MAX_PLUS;
  const specials = parseBonuses(special);
  return {
    uid: "",
    itemId,
    qty: 1,
    plus: isPlus ? (plus as number) : 0,
    rarity: RARITIES.includes(rarity) ? (rarity as Rarity) : null,
    bonuses: parseBonuses(bonuses) ?? [],
    ...(specials && { special: specials }),
    ...(bound === true && { bound }),
    ...(typeof fails === "number" && { fails }),
  };
}

function parseBonuses(raw: unknown): Bonus[] | null {
  if (!Array.isArray(raw) || raw.length > MAX_BONUSES) return null;
  const isBonus = (bonus: unknown): bonus is Bonus => {
    const { id, value } = (bonus ?? {}) as Record<keyof Bonus, unknown>;
    return typeof id === "string" && Number.isFinite(value);
  };
  return raw.every(isBonus) ? raw.map(({ id, value }) => ({ id, value })) : null;
}

export function makeChatLinkRenderer(
  map: MapInfo,
  tooltip: ItemTooltip,
  viewer: () => ItemViewer | null,
): ChatLinkRenderer {
  return (target, text, links) => {
    const pieces = splitLinkedText(text, links, map, map.rules.chatLinkMax);
    if (!pieces.some(({ item }) => item)) return false;
    target.replaceChildren(
      ...pieces.map((piece) => (piece.item ? linkElement(map, tooltip, viewer, piece.item, piece.text) : piece.text)),
    );
    return true;
  };
}

/** In the order of the text; plain pieces have no item. */
function splitLinkedText(
  text: string,
  links: readonly ChatItemLink[],
  map: MapInfo,
  max = 3,
): { text: string; item: ItemInstance | undefined }[] {
  const items = links
    .slice(0, max)
    .map((link) => parseItemLink(map, link))
    .filter((item) => item !== null);
  const labels = items.map((item) => itemLinkText(item, map.items[item.itemId]!.name));
  return splitLinks(text, labels).map((piece) => ({
    text: piece.text,
    item: piece.link === null ? undefined : items[piece.link],
  }));
}

function linkElement(
  map: MapInfo,
  tooltip: ItemTooltip,
  viewer: () => ItemViewer | null,
  item: ItemInstance,
  text: string,
): HTMLElement {
  const link = appendEl("span", "chat-link", null, text);
  link.style.color = describeItem(item, map, viewer()).color;
  tooltip.attach(link, () => item, viewer);
  link.onclick = ({ clientX, clientY }) => {
    tooltip.show(item, clientX, clientY, viewer());
    // After this click: else it would close the tooltip at once.
    setTimeout(() => addEventListener("pointerdown", () => tooltip.hide(), { once: true, capture: true }));
  };
  return link;
}
