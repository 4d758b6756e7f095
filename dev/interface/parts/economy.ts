import type { MarketListing } from "../../../src/shared/protocol/economy/market";
import { InventoryWindow } from "../../../src/ui/inventory/inventory-window";
import { type MarketTab, MarketWindow } from "../../../src/windows/market/market-window";
import { buildDisplay, type Display } from "../display";
import { BAG } from "../sample-items";
import type { Stage } from "../stage";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  "market-buy": (display, stage) => showMarket(display, stage, "buy"),
  "market-sell": (display, stage) => showMarket(display, stage, "sell"),
  "market-box": (display, stage) => showMarket(display, stage, "box"),
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  const display = buildDisplay(stage);
  showBag(display, stage);
  WAYS[way]?.(display, stage);
}

/** These windows open beside it. */
function showBag({ hud }: Display, { map, self, tooltip }: Stage): void {
  const nothing = (): void => {};
  const bulk = { add: nothing, remove: nothing, sell: nothing, destroy: nothing, clear: nothing };
  const handlers = {
    click: nothing,
    doubleClick: nothing,
    rightClick: nothing,
    menu: () => null,
    drop: nothing,
    storageDrop: nothing,
    destroy: nothing,
    sort: nothing,
    recipes: nothing,
    buyRow: nothing,
    bulk,
    close: nothing,
  };
  const bag = new InventoryWindow(hud.root, map, tooltip, handlers, () => null);
  bag.setView(self);
  bag.show(true);
}

const SELLERS = ["Bozkır_Kızı", "Demirpençe", "Alparslan", "Ulak Mete", "Şahmaran"];

function listings(count: number): MarketListing[] {
  return BAG.flatMap((item) => item ?? [])
    .slice(0, count)
    .map((item, id) => ({
      id,
      item,
      price: 900 + id ** 3 * 12_345,
      seller: SELLERS[id % SELLERS.length]!,
      leftMs: 40_000 + id * 9_000_000,
    }));
}

function showMarket({ hud }: Display, { map, self, tooltip, log }: Stage, tab: MarketTab): void {
  const window = new MarketWindow(hud.root, map, tooltip, {
    search: (query) => log("search", query),
    buy: (listing) => log("buy", listing),
    pick: (ref) => log("pick", ref),
    list: (item, quote) => log("list", item, quote),
    cancel: (listing) => log("cancel", listing),
    collect: (id) => log("collect", id),
    mine: () => log("mine"),
    close: () => window.show(false),
  });
  window.show(true);
  window.setView(self);
  window.onPage({ rows: listings(10), page: 1, pages: 4, total: 37 });
  const [first, second] = listings(2);
  const box = [
    { id: 1, text: "Büyük Can İksiri x20 satıldı", gold: 12_400 },
    { id: 2, text: "İlanın süresi doldu", item: first!.item, gold: 0 },
  ];
  window.onMine({ listings: [first!, second!], box, max: 10 });
  window.setTab(tab);
  if (tab !== "sell") return;
  window.pick(self.inventory[4] ?? null);
  const price = document.querySelector<HTMLInputElement>(".mk-price")!;
  price.value = "1.250.000";
  price.dispatchEvent(new Event("input"));
}
