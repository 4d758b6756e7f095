import { testRequests } from "#platform/server/test-requests";
import type { MarketListing } from "#shared/protocol/economy/market";
import { CraftingWindow } from "#windows/crafting/crafting-window";
import { RecipeWindow } from "#windows/crafting/recipe-window";
import { InventoryWindow } from "#windows/inventory/inventory-window";
import type { ItemContext } from "#windows/item-context";
import { type MarketTab, MarketWindow } from "#windows/market/market-window";
import { PetWindow } from "#windows/pets/pet-window";
import { ResearchWindow } from "#windows/research/research-window";
import { PremiumShopWindow } from "#windows/shop/premium-shop-window";
import { transferRequests } from "#windows/smith/transfer-requests";
import { buildRequestStack, RequestCards } from "#windows/social/request-cards";
import { StorageWindow } from "#windows/storage/storage-window";
import { TradeController } from "#windows/trade/trade-controller";
import { WheelController } from "#windows/wheel/wheel-controller";
import { buildDisplay, type Display, showAnswers } from "../display";
import { BAG, item } from "../sample-items";
import type { Stage } from "../stage";
import { showMerchant, showSmith } from "./services";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  "smith-upgrade": (display, stage) => showSmith(display, stage, "upgrade"),
  "smith-enchant": (display, stage) => showSmith(display, stage, "enchant"),
  "smith-stones": (display, stage) => showSmith(display, stage, "stones"),
  "smith-undo"(display, stage) {
    showSmith(display, stage, "stones");
    offerUndo(display, stage);
  },
  "merchant-buy": (display, stage) => showMerchant(display, stage, "buy"),
  "merchant-sell": (display, stage) => showMerchant(display, stage, "sell"),
  "market-buy": (display, stage) => showMarket(display, stage, "buy"),
  "market-sell": (display, stage) => showMarket(display, stage, "sell"),
  "market-box": (display, stage) => showMarket(display, stage, "box"),
  storage: showStorage,
  crafting: showCrafting,
  recipes: showRecipes,
  research: showResearch,
  pets: showPets,
  trade: showTrade,
  wheel: (display, stage) => showWheel(display, stage),
  "wheel-won": (display, stage) => showWheel(display, stage, ["ep"]),
  "wheel-ten": (display, stage) =>
    showWheel(
      display,
      stage,
      (stage.map.wheel?.prizes ?? []).map(({ id }) => id),
    ),
  "wheel-odds"(display, stage) {
    showWheel(display, stage);
    document.querySelector<HTMLElement>(".wh-btn.odds")?.click();
  },
  "shop-halka": (display, stage) => showShop(display, stage, "halka"),
  "shop-skill": (display, stage) => showShop(display, stage, "skill"),
  "shop-silah": (display, stage) => showShop(display, stage, "silah_parlamasi"),
  "shop-diger": (display, stage) => showShop(display, stage, "diger"),
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  const display = buildDisplay(stage);
  if (!/^(shop|wheel)/.test(way)) showBag(display, stage);
  WAYS[way]?.(display, stage);
  showAnswers(display.hud);
}

/** Opens the bag; the other windows open beside it. */
function showBag({ hud }: Display, { map, self, tooltip }: Stage): void {
  const nothing = (): void => {};
  const bulk = { add: nothing, remove: nothing, sell: nothing, destroy: nothing, clear: nothing };
  const handlers = {
    click: nothing,
    doubleClick: nothing,
    rightClick: nothing,
    isSingleClick: () => false,
    menu: () => null,
    drop: nothing,
    storageDrop: nothing,
    destroy: nothing,
    sort: nothing,
    recipes: nothing,
    buyRow: nothing,
    bulk,
  };
  const bag = new InventoryWindow(hud.root, map, tooltip, handlers, () => null);
  bag.setView(self);
  bag.show(true);
}

/** Shows the button that undoes a transfer of enchantments. */
export function offerUndo({ hud }: Display, { map, log }: Stage): void {
  const items = { map, host: hud.root, request: log, notice: log } as unknown as ItemContext;
  transferRequests(items, { prompt: () => {}, filled: () => {} }).done({}, null);
}

/** The highest price that the market accepts. */
const HIGHEST_PRICE = 999_999_999;
const SELLERS = ["Bozkırlarınkızı1", "Demirpençe", "Alparslanbeyoğlu", "UlakMetehanoğlu1", "Şahmaran"];

function listings(count: number): MarketListing[] {
  return BAG.flatMap((item) => item ?? [])
    .slice(0, count)
    .map((item, id) => ({
      id,
      item,
      price: id % 2 ? 900 : HIGHEST_PRICE,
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
  });
  window.show(true);
  window.setView(self);
  window.onPage({ rows: listings(10), page: 1, pages: 4, total: 37 });
  const [first, second] = listings(2);
  const box = [
    { id: 1, text: "Büyük Can İksiri x20 satıldı", gold: HIGHEST_PRICE },
    { id: 2, text: "İlanın süresi doldu", item: first!.item, gold: 0 },
  ];
  window.onMine({ listings: [first!, second!], box, max: 10 });
  window.setTab(tab);
  if (tab !== "sell") return;
  window.pick(self.inventory[4] ?? null);
  const price = document.querySelector<HTMLInputElement>(".mk-price")!;
  price.value = "999.999.999";
  price.dispatchEvent(new Event("input"));
}

function showStorage({ hud }: Display, { map, self, tooltip, log }: Stage): void {
  const window = new StorageWindow(hud.root, map, tooltip, {
    ask() {},
    put: (index, slot) => log("put", index, slot),
    take: (slot) => log("take", slot),
    move: (from, to) => log("move", from, to),
    gold: (payload) => log("gold", payload),
    sort: () => log("sort"),
    buyPage: () => log("page"),
  });
  window.setSelf(self);
  window.show(true);
  const items = BAG.flatMap((item, slot) => (item ? [{ slot, item }] : []));
  window.setView({ pages: 2, maxPages: 5, slotsPerPage: 45, items, gold: HIGHEST_PRICE, nextPagePrice: 250_000 });
}

function showCrafting({ hud }: Display, { map, self, log }: Stage): void {
  const craft = (id: string) => log("craft", id);
  const window = new CraftingWindow(hud.root, map, craft);
  window.setSelf(self);
  window.open();
}

function showRecipes({ hud }: Display, { map, self, log }: Stage): void {
  const window = new RecipeWindow(hud.root, map, (id, count) => log("craft", id, count));
  window.setSelf({ ...self, sys: { now: Date.now(), recipes: map.recipes.slice(-4).map(({ id }) => id) } });
  window.open();
}

function showResearch({ hud }: Display, { map, self, log }: Stage): void {
  const act = (action: string) => log(action);
  const window = new ResearchWindow(hud.root, map, Date.now, act);
  const [first] = map.research;
  window.setSelf({
    ...self,
    permanent: [{ id: first!.bonus.id, value: first!.bonus.value }],
    research: { done: [first!.id], active: true, handed: 2, nextAt: Date.now() + 5_000_000 },
  });
  window.open();
}

function showPets({ hud }: Display, { map, self, tooltip, log }: Stage): void {
  const window = new PetWindow(hud.root, map, tooltip, {
    summon: (uid) => log("summon", uid),
    dismiss: () => log("dismiss"),
    feed: (uid, food) => log("feed", uid, food),
    rename: (uid, name) => log("rename", uid, name),
    release: (uid) => log("release", uid),
    unequip: (uid, slot) => log("unequip", uid, slot),
    drop: (uid, slot, ref) => log("drop", uid, slot, ref),
  });
  const pet = { level: 12, xp: 400, gear: {} };
  const list = [
    { ...pet, uid: "a", species: "tilki", name: "Kızıl" },
    {
      ...pet,
      uid: "b",
      species: "ejder",
      name: "Şampiyonejderham",
      gear: { weapon: item("pet_weapon_3") },
      bound: true,
    },
    { ...pet, uid: "c", species: "baykus", name: "Gececi", expiresAt: Date.now() + 1e9 },
  ];
  window.show(true);
  window.setView({ ...self, pets: { active: "b", list } });
}

function showShop({ hud }: Display, { map, log }: Stage, category: string): PremiumShopWindow {
  const window = new PremiumShopWindow(hud.root, map, map.premiumShop ?? [], (product) => log("buy", product.id));
  window.setBalance(1_300);
  window.show(true);
  document.querySelector<HTMLElement>(`.ps-tab[data-category="${category}"]`)?.click();
  return window;
}

function showTrade({ hud, chat }: Display, { map, self, tooltip, log }: Stage): void {
  const stack = buildRequestStack(hud.root);
  const trade = new TradeController({
    host: hud.root,
    promptsHost: stack,
    map,
    tooltip,
    hud,
    chat,
    send: (type, payload) => log(type, payload),
    self: () => self,
    onOpen: () => log("open"),
    onClose: () => log("close"),
    onOffer: (uids) => log("offer", uids),
    onDone: () => log("done"),
  });
  const theirs = BAG.slice(4, 9).flatMap((item) => item ?? []);
  trade.onView({
    view: {
      rev: 3,
      partnerName: "Bozkırlarınkızı1",
      lockMs: 2_500,
      leftMs: 271_000,
      mine: { items: BAG.slice(0, 3).flatMap((item) => item ?? []), gold: HIGHEST_PRICE, confirmed: false },
      theirs: { items: theirs, gold: HIGHEST_PRICE, confirmed: true },
    },
  });
  const cards = new RequestCards<number>(stack, "trade-request", "Kabul", (id, accept) => log("answer", id, accept));
  setTimeout(() => cards.show(1, [{ bold: "UlakMetehanoğlu1" }, " seninle ticaret yapmak istiyor"], 30_000)); // a request that arrives during the trade
}

function showWheel(display: Display, stage: Stage, prizes?: readonly string[]): void {
  const shop = showShop(display, stage, "halka");
  const { map, self, log } = stage;
  const wheel = new WheelController({
    map,
    shop,
    ...testRequests(log),
    notice: (text, kind) => display.hud.notice(text, kind),
    system: (text) => log(text),
    play: (sound, gain) => log(sound, gain),
  });
  wheel.setSelf(self);
  shop.openExtra("cark");
  const view = { freeLeft: 1, resetInMs: 3_600_000, pityLeft: 37 };
  wheel.onWheel(view);
  if (!prizes) return;
  const results = prizes.map((prizeId, index) => ({ prizeId, refund: 0, mailed: index === 2, pity: index === 4 }));
  wheel.onWheelResult({ ok: true, message: "Kazandın", results, view });
  document.querySelector<HTMLElement>(".wh-stage")?.click();
}
