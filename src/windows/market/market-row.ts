import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { listingLabel } from "./market-model";

/** What all pages of the market share. */
export interface MarketDesk {
  root: HTMLElement;
  map: MapInfo;
  tooltip: ItemTooltip;
  /** The own character; null before the first news of it. */
  view: SelfView | null;
}

/**
 * A row with the item's picture in the colour of its rarity, and its tooltip. Without an item, it shows a gold coin.
 */
export function addMarketRow(
  list: HTMLElement,
  desk: MarketDesk,
  { id, item }: { id: number; item?: ItemInstance },
  className = "",
): { row: HTMLElement; icon: HTMLElement } {
  const row = appendEl("div", `shop-row mk-row${className}`, list);
  row.dataset.id = String(id);
  const icon = appendEl("div", "item-slot mk-icon", row);
  if (item) {
    renderItemSlot(icon, item, desk.map);
    desk.tooltip.attach(
      row,
      () => item,
      () => desk.view,
    );
  } else {
    icon.classList.add("mk-coin");
  }
  return { row, icon };
}

export function addListingName(parent: HTMLElement, icon: HTMLElement, item: ItemInstance, { map }: MarketDesk): void {
  const name = appendEl("div", "shop-name mk-name", parent, listingLabel(item, map.items));
  name.style.color = icon.style.getPropertyValue("--rarity");
}
