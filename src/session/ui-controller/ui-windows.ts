/** Builds the windows and says what the controller does for each of their calls. */
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance } from "#shared/protocol/items";
import { ChatPanel } from "#ui/chat/chat-panel";
import { makeChatLinkRenderer } from "#ui/chat/link-elements";
import { TopBanner } from "#ui/hud/top-banner";
import { InspectWindow } from "#ui/inventory/inspect-window";
import { InventoryWindow } from "#ui/inventory/inventory-window";
import { ItemTooltip } from "#ui/items/item-tooltip";
import { craftRequests } from "#windows/crafting/craft-requests";
import { CraftingWindow } from "#windows/crafting/crafting-window";
import { RecipeWindow } from "#windows/crafting/recipe-window";
import { MarketWindow } from "#windows/market/market-window";
import { MerchantWindow } from "#windows/merchant/merchant-window";
import { petRequests } from "#windows/pets/pet-requests";
import { PetWindow } from "#windows/pets/pet-window";
import { QuestDialog } from "#windows/quests/quest-dialog";
import { QuestJournal } from "#windows/quests/quest-journal";
import { QuestTracker } from "#windows/quests/quest-tracker";
import { RESEARCH_REQUESTS } from "#windows/research/research-model";
import { ResearchWindow } from "#windows/research/research-window";
import { buyPremium } from "#windows/shop/buy-premium";
import { PremiumShopWindow } from "#windows/shop/premium-shop-window";
import { SmithWindow } from "#windows/smith/smith-window";
import { StorageWindow } from "#windows/storage/storage-window";
import { TeleportWindow } from "#windows/teleporter/teleport-window";
import { MomentOverlay } from "./results/moment-overlay";
import type { ServiceHandlers, ServiceMakers, ServiceName, ServiceWindows, WindowKit } from "./service-windows";
import type { UiContext, UiWindows } from "./ui-context";

/** One row opens a service to the players. */
export const SERVICE_MAKERS: ServiceMakers = {
  smith: ({ host, map, tooltip }, handlers) => new SmithWindow(host, map, tooltip, handlers),
  merchant: ({ host, map, tooltip }, handlers) => new MerchantWindow(host, map, tooltip, handlers),
  market: ({ host, map, tooltip }, handlers) => new MarketWindow(host, map, tooltip, handlers),
  storage: ({ host, map, tooltip }, handlers) => new StorageWindow(host, map, tooltip, handlers),
  crafting: ({ host, map }, { craft, close }) => new CraftingWindow(host, map, craft, close),
  recipes: ({ host, map }, { craft }) => new RecipeWindow(host, map, craft),
  research: ({ host, map }, { act, close }) => new ResearchWindow(host, map, act, close),
  pets: ({ host, map, tooltip }, handlers) => new PetWindow(host, map, tooltip, handlers),
  shop: ({ host, map }, handlers) => new PremiumShopWindow(host, map, map.premiumShop ?? [], handlers),
  questDialog: ({ host }, { act }) => new QuestDialog(host, act),
  questTracker: ({ leftStack }) => new QuestTracker(leftStack),
  journal: ({ host }, { abandon, select }) => new QuestJournal(host, abandon, select),
  teleport: ({ host }, { pickMap, enterArena }) => new TeleportWindow(host, pickMap, enterArena),
};

export function buildUiWindows(ui: UiContext, makers: ServiceMakers): UiWindows {
  const { host, map, hud, send } = ui.deps;
  const moments = new MomentOverlay(host);
  const chat = new ChatPanel(host, (text, links) => send("chat", links.length > 0 ? { text, links } : { text }));
  const banner = new TopBanner(host);
  const tooltip = new ItemTooltip(host, map);
  tooltip.power = ui.itemActions.itemPower;
  tooltip.compare = (item) => {
    const slot = map.items[item.itemId]?.slot;
    const worn = slot && slot !== "material" ? ui.latest?.equipped[slot] : null;
    return worn && worn.uid !== item.uid ? worn : null;
  };
  chat.linkRenderer = makeChatLinkRenderer(map, tooltip, () => ui.latest);
  const inventory = buildInventory(ui, tooltip);
  const inspect = new InspectWindow(host, map, tooltip, () => inspect.show(false), map.titles ?? []);
  const kit = { host, leftStack: hud.leftStack, map, tooltip };
  return { moments, chat, banner, tooltip, inventory, inspect, ...buildServices(kit, serviceHandlers(ui), makers) };
}

function buildInventory(ui: UiContext, tooltip: ItemTooltip): InventoryWindow {
  const { itemActions: items, destroyRequests: bulk, merchant, market, storage } = ui;
  const hint = (item: ItemInstance): string | null => {
    const { windows, trade } = ui;
    const offered = trade?.hint(item);
    if (offered) return offered;
    if (windows.merchant?.isOpen) return merchant.hint(item);
    return windows.market?.isOpen ? market.hint(item) : null;
  };
  const handlers = {
    click: items.clickItem,
    doubleClick: items.doubleClick,
    rightClick: items.rightClick,
    menu: items.touchMenu,
    drop: items.dropItem,
    storageDrop(slot: number, to: Parameters<typeof items.clickItem>[0], shift: boolean) {
      if ("invIndex" in to && ui.windows.storage?.isOpen) void storage.take(slot, to.invIndex, shift);
    },
    destroy: bulk.destroy,
    sort: items.sortBag,
    recipes: items.toggleRecipes,
    buyRow: items.buyRow,
    bulk: {
      add: bulk.bulkAdd,
      remove: bulk.bulkRemove,
      sell: bulk.bulkSell,
      destroy: bulk.bulkDestroy,
      clear: () => bulk.bulkSet([]),
    },
    close: () => ui.showInventory(false),
  };
  return new InventoryWindow(ui.deps.host, ui.deps.map, tooltip, handlers, hint);
}

function buildServices(kit: WindowKit, handlers: ServiceHandlers, makers: ServiceMakers): Partial<ServiceWindows> {
  const build = <K extends ServiceName>(name: K): Pick<ServiceWindows, K> =>
    ({ [name]: makers[name]?.(kit, handlers[name]) }) as Pick<ServiceWindows, K>;
  return Object.assign({}, ...(Object.keys(makers) as ServiceName[]).map(build));
}

function serviceHandlers(ui: UiContext): ServiceHandlers {
  const { request, smith, smithWork, quests, npcInteract: npc } = ui;
  const { craft, fieldCraft } = craftRequests(ui);
  const onAnvil = () => {
    const ref = smithWork.selected();
    return ref && ui.picked(ref);
  };
  return {
    smith: {
      ...smith,
      enchantAdd: () => smith.enchantAdd(smithWork.selected()),
      async enchantChange() {
        const item = onAnvil();
        if (item) await smithWork.useMaterial("enchant_change", item);
      },
      transfer: () => smithWork.startTransfer(onAnvil()),
      select: smithWork.select,
      close: () => npc.showService("smith", false),
    },
    merchant: { ...ui.merchant, close: () => npc.showService("merchant", false) },
    market: { ...ui.market, close: () => npc.showService("market", false) },
    storage: { ...ui.storage, close: () => npc.showService("storage", false) },
    crafting: { craft, close: () => npc.showService("crafting", false) },
    recipes: { craft: fieldCraft },
    research: {
      act: (action) => request(RESEARCH_REQUESTS[action], EMPTY_PAYLOAD),
      close: () => npc.showService("research", false),
    },
    shop: { buy: (product) => buyPremium(ui, product), close: () => ui.windows.shop?.show(false) },
    pets: { ...petRequests(ui), close: () => ui.windows.pets?.show(false) },
    teleport: { pickMap: npc.pickMap, enterArena: (kind) => request("arenaEnter", { kind }) },
    questDialog: { act: quests.act },
    questTracker: {},
    journal: { abandon: quests.abandon, select: quests.select },
  };
}
