/**
 * What the controller needs of the windows that NPCs, shop, pets and quests open, and what it does for them. The windows
 * fit these interfaces without knowing them. Each stands for itself: a service without a window is closed.
 */
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { QuestDef } from "#shared/protocol/catalogue/quests";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import type { MarketMine, MarketPage } from "#shared/protocol/economy/market";
import type { StorageView } from "#shared/protocol/economy/storage";
import type { BagSlot } from "#shared/protocol/items";
import type { PendingKey } from "#shared/protocol/results";
import type { SelfView, VipStatus } from "#shared/protocol/self-view";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import type { MarketHandlers } from "#windows/market/market-window";
import type { MerchantHandlers } from "#windows/merchant/merchant-window";
import type { PetHandlers } from "#windows/pets/pet-window";
import type { JournalRow } from "#windows/quests/journal-rows";
import type { QuestDialogView, QuestGiverRow } from "#windows/quests/quest-model";
import type { QuestAction } from "#windows/quests/quest-requests";
import type { TrackerLine } from "#windows/quests/tracker-lines";
import type { ResearchAction } from "#windows/research/research-model";
import type { ShopExtraPanel } from "#windows/shop/premium-shop-window";
import type { SmithHandlers } from "#windows/smith/smith-window";
import type { StorageHandlers } from "#windows/storage/storage-window";
import type { TeleportWindow } from "#windows/teleporter/teleport-window";

/** What every window may build on. */
export interface WindowKit {
  host: HTMLElement;
  /** Column under the own frame. */
  leftStack: HTMLElement;
  map: MapInfo;
  tooltip: ItemTooltip;
}

interface Shown {
  readonly isOpen: boolean;
  show(on: boolean): void;
}

interface Opened {
  readonly isOpen: boolean;
  open(): void;
  /** False when it was closed already. */
  close(): boolean;
  setSelf(view: SelfView): void;
  setBusy(busy: boolean): void;
}

export interface TradingState {
  view: SelfView;
  isPending(key: PendingKey): boolean;
  /** A result is being revealed. */
  busy: boolean;
}

export interface ServiceWindows {
  smith: Shown & {
    readonly el: HTMLElement;
    setTab(tab: "upgrade" | "enchant" | "stones"): void;
    render(state: TradingState & { item: BagSlot }): void;
    /** 0 to 3, while a result is awaited. */
    setStage(stage: number): void;
    /** Null while the item is not shown. */
    slotCentre(): { x: number; y: number } | null;
  };
  merchant: Shown & { setTab(tab: "buy" | "sell"): void; render(state: TradingState): void };
  crafting: Opened;
  recipes: Opened & { toggle(): void };
  research: Opened;
  shop: Shown & {
    setBalance(amount: number): void;
    setVip(vip: VipStatus | undefined): void;
    setBusy(busy: boolean): void;
    /** Id of the page that stands in place of the products. */
    readonly shownExtra: string | null;
    addExtra(panel: ShopExtraPanel): void;
    /** Opens the shop when it is closed; null returns to the products. */
    openExtra(id: string | null): void;
  };
  pets: Shown & { setView(view: SelfView): void; setBusy(busy: boolean): void };
  market: Shown & {
    readonly tab: "buy" | "sell" | "box";
    setTab(tab: "buy" | "sell" | "box"): void;
    runSearch(page?: number): void;
    setView(view: SelfView): void;
    setBusy(busy: boolean): void;
    onPage(page: MarketPage): void;
    onMine(mine: MarketMine): void;
    setBoxCount(count: number): void;
    pick(item: BagSlot): void;
  };
  storage: Shown & {
    setView(view: StorageView): void;
    setSelf(view: SelfView): void;
    setBusy(busy: boolean): void;
    itemAt(slot: number): BagSlot;
  };
  teleport: TeleportWindow;
  questDialog: {
    onBack: (() => void) | null;
    readonly isOpen: boolean;
    readonly chain: string;
    readonly showsList: boolean;
    readonly hasBack: boolean;
    setBusy(busy: boolean): void;
    open(chain: QuestDef, view: QuestDialogView, withBack?: boolean): void;
    openList(
      title: string,
      rows: readonly QuestGiverRow[],
      pick: (chain: string) => void,
      /** Offers the daily tasks as well. */
      daily: boolean,
    ): void;
    close(): boolean;
  };
  questTracker: {
    /** A line was clicked: walk there. Set by the session. */
    onGo: ((chain: string) => void) | null;
    /** The player folded or unfolded the list. Set by the session. */
    onCollapse: ((collapsed: boolean) => void) | null;
    /** The player's choice. */
    setCollapsed(collapsed: boolean): void;
    /** While the party needs the space. */
    setDense(dense: boolean): void;
    render(lines: readonly TrackerLine[]): void;
  };
  journal: {
    readonly isOpen: boolean;
    readonly tab: "story" | "daily";
    /** Empty: whoever knows the daily tasks draws them here. */
    readonly dailyHost: HTMLElement;
    /** Whenever they become visible. */
    onDailyShown: (() => void) | null;
    toggle(): void;
    showTab(tab: "story" | "daily", open?: boolean): void;
    close(): boolean;
    render(rows: readonly JournalRow[], selected: QuestDef | null, view: QuestDialogView | null): void;
  };
}

export type ServiceName = keyof ServiceWindows;

/** What a window calls when the player decides something in it. */
export interface ServiceHandlers {
  smith: SmithHandlers;
  merchant: MerchantHandlers;
  /** A promise ends with the player's last answer, here and below. */
  crafting: { craft(recipeId: string): unknown; close(): void };
  recipes: { craft(recipeId: string, count: number): unknown };
  research: { act(action: ResearchAction): void; close(): void };
  shop: { buy(product: PremiumProduct): unknown; close(): void };
  pets: PetHandlers;
  market: MarketHandlers;
  storage: StorageHandlers;
  teleport: { pickMap(mapId: string): void; enterArena(kind: string): void };
  questDialog: { act(kind: QuestAction, chain: string): void };
  questTracker: Record<string, never>;
  journal: { abandon(chain: string): void; select(chain: string): void };
}

export type ServiceMakers = {
  [K in ServiceName]?: (kit: WindowKit, handlers: ServiceHandlers[K]) => ServiceWindows[K];
};
