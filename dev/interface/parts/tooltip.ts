import { WORN } from "../sample-items";
import type { Stage } from "../stage";

export const ways = ["sword_l90", "sword_l90_m", "sword_special_l80", "chest_void_dragon", "hp_x"];

/** The tooltip of the item with this id, compared with the equipped one. */
export async function show({ self, map, tooltip }: Stage, itemId: string): Promise<void> {
  const shown = self.inventory.find((item) => item?.itemId === itemId) ?? self.inventory[0];
  if (!shown) return;
  tooltip.power = () => ({ own: 9_840, delta: 1_206 });
  tooltip.compare = (item) => {
    const slot = map.items[item.itemId]?.slot;
    return slot === "weapon" || slot === "armor" ? WORN[slot] : null;
  };
  await Promise.all([...document.fonts].map((font) => font.load())); // the tooltip's size depends on its font
  const point = (): void => {
    const slot = document.querySelector(`[data-uid="${shown.uid}"]`)?.getBoundingClientRect();
    const [x, y] = slot ? [slot.left + 20, slot.top + 20] : [innerWidth / 2, innerHeight / 3];
    tooltip.show(shown, x, y, self, slot ? null : "Çift tıkla: kuşan");
  };
  point();
  for (const change of ["resize", "hashchange"]) addEventListener(change, point);
}
