import { appendEl, makeElement } from "#platform/page/elements";
import { prizeItemId } from "#shared/economy/wheel-odds";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { WheelPrize } from "#shared/protocol/economy/wheel";
import type { ClassId } from "#shared/protocol/words";
import { makeItemIcon, SPECIAL_ICONS } from "#ui/items/item-icon";

export function makeCoin(): HTMLElement {
  return appendEl("span", "wh-coin", null, "EP");
}

export function makePrizeIcon(map: MapInfo, prize: WheelPrize, cls: ClassId): HTMLElement {
  const itemId = prizeItemId(prize, cls);
  if (itemId && ownEntry(map.items, itemId)) return makeItemIcon(map, itemId);
  if (prize.kind === "ep") return makeCoin();
  const src = prize.kind === "vip" ? SPECIAL_ICONS.vip : SPECIAL_ICONS.gold;
  return makeElement("img", { className: "slot-icon", alt: "", draggable: false, src });
}

/** How much of it, in the little space of a segment. */
export function prizeMark({ kind, qty }: WheelPrize): string {
  if (kind === "ep") return formatCount(qty);
  if (kind === "gold") return qty >= 1000 ? `${formatCount(qty / 1000)}B` : formatCount(qty);
  if (kind === "vip") return `${formatCount(qty)} gün`;
  return qty > 1 ? `×${formatCount(qty)}` : "";
}
