import "./items.css";
import { appendEl } from "#platform/page/elements";
import { isLocked } from "#shared/items/item-state";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import type { RareTier } from "#shared/protocol/words";
import { describeItem, type ItemDescription } from "./item-description";
import { makeItemIcon } from "./item-icon";

const TIER_CLASSES: Record<RareTier, string> = { nadir: "r-nadir", cok_nadir: "r-cok-nadir", mitik: "r-mitik" };
const RARITY_CLASSES = [
  "r-common",
  "r-rare",
  "r-epic",
  "r-legendary",
  "r-special",
  "r-material",
  ...Object.values(TIER_CLASSES),
];

/** Upgrade level from which the figure stands out. */
const HIGH_PLUS = 7;

/** On an element of the class `item-slot`; costs one comparison when nothing changed. */
export function renderItemSlot(slot: HTMLElement, item: BagSlot, map: MapInfo): void {
  const key = item ? itemKey(item) : "";
  if (slot.dataset.key === key) return;
  slot.dataset.key = key;
  slot.replaceChildren();
  const description = item && describeItem(item, map, null);
  slot.classList.toggle("filled", description !== null);
  slot.classList.toggle("special", description?.special === true);
  slot.classList.toggle("five", description?.fiveOfFive === true && !description.special);
  setRarityClass(slot, item && description && rarityClass(item, description));
  slot.style.removeProperty("--rarity");
  if (!item || !description) return;

  slot.style.setProperty("--rarity", description.color);
  slot.append(makeItemIcon(map, item.itemId));
  if (description.plus > 0) {
    appendEl("span", description.plus >= HIGH_PLUS ? "slot-plus high" : "slot-plus", slot, `+${description.plus}`);
  }
  if (item.qty > 1) appendEl("span", "slot-qty", slot, String(item.qty));
  if (isLocked(item)) appendEl("span", "slot-lock", slot, "🔒");
}

/** All that a slot shows. */
function itemKey({ itemId, plus, qty, rarity, bonuses, locked }: ItemInstance): string {
  return `${itemId}|${plus}|${qty}|${rarity}|${bonuses.length}|${locked ? 1 : 0}`;
}

export function rarityClass(item: ItemInstance, { rareTier, special, rarityName }: ItemDescription): string {
  if (rareTier) return TIER_CLASSES[rareTier];
  if (special) return "r-special";
  return rarityName ? `r-${item.rarity ?? "common"}` : "r-material";
}

/** Null takes the class away. */
export function setRarityClass(el: HTMLElement, wanted: string | null): void {
  for (const name of RARITY_CLASSES) el.classList.toggle(name, name === wanted);
}
