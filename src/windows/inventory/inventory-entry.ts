import type { WindowEntry } from "#windows/window-entry";
import type { InventoryWindow } from "./inventory-window";

export const INVENTORY: WindowEntry<{ ui: { toggleInventory(): void; windows: { inventory: InventoryWindow } } }> = {
  name: "Envanter",
  key: "KeyI",
  help: "Envanter",
  icon: "M6.3 8.5h11.4l2 12H4.3zM8.8 8.5V7a3.2 3.2 0 0 1 6.4 0v1.5M9 12.5c.3 3.3 5.7 3.3 6 0",
  toggle: ({ ui }) => ui.toggleInventory(),
  close: ({ ui }) => ui.windows.inventory.close(),
};
