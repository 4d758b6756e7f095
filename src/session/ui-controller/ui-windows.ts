/** Builds the windows and connects their callbacks with the controller. */
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { ItemInstance } from "#shared/protocol/items";
import { ChatPanel } from "#ui/chat/chat-panel";
import { makeChatLinkRenderer } from "#ui/chat/link-elements";
import { TopBanner } from "#ui/hud/top-banner";
import { ItemTooltip } from "#ui/items/item-tooltip";
import { craftRequests } from "#windows/crafting/craft-requests";
import { CraftingWindow } from "#windows/crafting/crafting-window";
import { RecipeWindow } from "#windows/crafting/recipe-window";
import { InspectWindow } from "#windows/inventory/inspect-window";
import { InventoryWindow } from "#windows/inventory/inventory-window";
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
import type { PickedItem } from "#windows/smith/picked-item";
import { SmithWindow } from "#windows/smith/smith-window";
import { StorageWindow } from "#windows/storage/storage-window";
import { TeleportWindow } from "#windows/teleporter/teleport-window";
import { MomentOverlay } from "./results/moment-overlay";
import type { UiContext, UiWindows } from "./ui-context";

export function buildUiWindows(ui: UiContext): UiWindows {
  const { itemActions, npcInteract: npc, quests, smithWork } = ui;
  const { host, map, hud, send } = ui.deps;
  const moments = new MomentOverlay(host);
  const chat = new ChatPanel(host, (text, links) => send("chat", links.length > 0 ? { text, links } : { text }));
  const banner = new TopBanner(host);
  const tooltip = new ItemTooltip(host, map);
  const isForOwnClass = ({ itemId }: ItemInstance) => {
    const cls = map.items[itemId]?.cls;
    return cls === "any" || cls === ui.latest?.cls;
  };
  tooltip.power = (item) => {
    const power = itemActions.itemPower(item);
    return power && !isForOwnClass(item) ? { ...power, delta: 0 } : power;
  };
  tooltip.compare = (item) => {
    const slot = isForOwnClass(item) ? map.items[item.itemId]?.slot : null;
    // `shown`, not `latest`, which would give the outcome of an upgrade away.
    const worn = slot && slot !== "material" ? ui.shown?.equipped[slot] : null;
    return worn && worn.uid !== item.uid ? worn : null;
  };
  chat.linkRenderer = makeChatLinkRenderer(map, tooltip, () => ui.latest);
  const inventory = buildInventory(ui, tooltip);
  const { craft, fieldCraft } = craftRequests(ui);
  return {
    moments,
    chat,
    banner,
    tooltip,
    inventory,
    inspect: new InspectWindow(host, map, tooltip, map.titles ?? []),
    smith: new SmithWindow(host, map, tooltip, {
      ...ui.smith,
      enchantAdd: () => ui.smith.enchantAdd(smithWork.selected()),
      async enchantChange() {
        const item = onAnvil(ui);
        if (item) await smithWork.useMaterial("enchant_change", item);
      },
      transfer: () => smithWork.startTransfer(onAnvil(ui)),
      select: smithWork.select,
    }),
    merchant: new MerchantWindow(host, map, tooltip, ui.merchant),
    market: new MarketWindow(host, map, tooltip, ui.market),
    storage: new StorageWindow(host, map, tooltip, ui.storage),
    crafting: new CraftingWindow(host, map, craft),
    recipes: new RecipeWindow(host, map, fieldCraft),
    research: new ResearchWindow(host, map, ui.serverNow, (action) =>
      ui.request(RESEARCH_REQUESTS[action], EMPTY_PAYLOAD),
    ),
    pets: new PetWindow(host, map, tooltip, petRequests(ui)),
    shop: new PremiumShopWindow(host, map, map.premiumShop ?? [], (product) => buyPremium(ui, product)),
    questDialog: new QuestDialog(host, quests.act),
    questTracker: new QuestTracker(hud.leftStack),
    journal: new QuestJournal(host, quests.abandon, quests.select),
    teleport: new TeleportWindow(host, npc.pickMap, (kind) => ui.request("arenaEnter", { kind })),
  };
}

function onAnvil({ smithWork, picked }: UiContext): PickedItem | null {
  const ref = smithWork.selected();
  return ref && picked(ref);
}

function buildInventory(ui: UiContext, tooltip: ItemTooltip): InventoryWindow {
  const { itemActions: items, destroyRequests: bulk, merchant, market, storage } = ui;
  const hint = (item: ItemInstance): string | null => {
    const { windows, trade } = ui;
    const offered = trade?.hint(item);
    if (offered) return offered;
    if (windows.merchant.isOpen) return merchant.hint(item);
    return windows.market.isOpen ? market.hint(item) : null;
  };
  const handlers = {
    click: items.clickItem,
    isSingleClick: items.isSingleClick,
    doubleClick: items.doubleClick,
    rightClick: items.rightClick,
    menu: items.touchMenu,
    drop: items.dropItem,
    storageDrop(slot: number, to: Parameters<typeof items.clickItem>[0], shift: boolean) {
      if ("invIndex" in to && ui.windows.storage.isOpen) void storage.take(slot, to.invIndex, shift);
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
  };
  return new InventoryWindow(ui.deps.host, ui.deps.map, tooltip, handlers, hint);
}
