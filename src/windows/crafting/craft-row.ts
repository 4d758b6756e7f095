import { appendEl } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { makeItemIcon } from "#ui/items/item-icon";
import type { CraftRow } from "./craft-model";

/** Picture, name and needs; the caller adds what can be done. */
export function addCraftRow(
  list: HTMLElement,
  map: MapInfo,
  { id, resultItem, name, qty, mats }: CraftRow,
  /** Joined with dots; "" is left out. */
  about: readonly string[],
  className = "craft-row",
): HTMLElement {
  const row = appendEl("div", className, list);
  row.dataset.recipe = id;
  appendEl("span", "shop-glyph", row).append(makeItemIcon(map, resultItem));
  const info = appendEl("div", "craft-info", row);
  appendEl("div", "craft-name", info, `${name} ×${qty}`);
  const materials = appendEl("div", "craft-mats", info);
  for (const { name: material, have, need, ok } of mats) {
    appendEl("span", ok ? "craft-mat" : "craft-mat short", materials, `${material} ${have}/${need}`);
  }
  appendEl("div", "craft-meta", info, about.filter((text) => text !== "").join(" · "));
  return row;
}
