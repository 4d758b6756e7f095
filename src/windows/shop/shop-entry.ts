import type { WindowEntry } from "#windows/window-entry";
import type { PremiumShopWindow } from "./premium-shop-window";

export const SHOP: WindowEntry<{ ui: { toggleShop(): void; windows: { shop: PremiumShopWindow } } }> = {
  name: "Mağaza",
  key: "KeyN",
  help: "Mağaza (Ejder Parası)",
  icon: "M7 4h10l4.5 5.5L12 20.8 2.5 9.5zM2.5 9.5h19M12 4L8.5 9.5l3.5 11.3 3.5-11.3z",
  toggle: ({ ui }) => ui.toggleShop(),
  close: ({ ui }) => ui.windows.shop.close(),
};
