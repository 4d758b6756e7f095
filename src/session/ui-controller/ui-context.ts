/**
 * The record that all files of the controller share. They call each other only through it, which avoids import cycles.
 * `windows` and the sets of operations are filled in one after the other, so a set may use them only when one of its
 * functions is called, not while the set itself is created.
 */

import type { ScreenPoint } from "#control/camera/screen-point";
import type { CooldownTracker } from "#control/combat/cooldown-tracker";
import type { EntityView } from "#entities/view/entity-view";
import type { PendingRequests, SentRequest } from "#platform/server/pending-requests";
import type { Request } from "#platform/server/room-link";
import type { ItemPowerDelta } from "#shared/character/battle-power";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef, MaterialKind } from "#shared/protocol/items";
import type { ActionResult } from "#shared/protocol/results";
import type { PlayerState } from "#shared/protocol/room-state";
import type { SelfView } from "#shared/protocol/self-view";
import type { CosmeticSlot, EntityId, Point, PotionKind } from "#shared/protocol/words";
import type { ArenaEvent } from "#shared/protocol/world/arena";
import type { AutoPotionView } from "#shared/protocol/world/auto-potion";
import type { ChatPanel } from "#ui/chat/chat-panel";
import type { GameHud } from "#ui/hud/game-hud";
import type { TopBanner } from "#ui/hud/top-banner";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import type { TouchMenuEntry } from "#ui/items/touch/touch-items";
import type { PotionThresholds } from "#ui/skill-bar/auto-potion-panel";
import type { QuickSlotStore } from "#ui/skill-bar/quick-slot-store";
import type { SkillBar } from "#ui/skill-bar/skill-bar";
import type { CraftingWindow } from "#windows/crafting/crafting-window";
import type { RecipeWindow } from "#windows/crafting/recipe-window";
import type { InspectWindow } from "#windows/inventory/inspect-window";
import type { InventoryWindow } from "#windows/inventory/inventory-window";
import type { OwnSlotHandlers } from "#windows/inventory/own-slot";
import type { ItemContext } from "#windows/item-context";
import type { marketRequests } from "#windows/market/market-requests";
import type { MarketWindow } from "#windows/market/market-window";
import type { merchantRequests } from "#windows/merchant/merchant-requests";
import type { MerchantWindow } from "#windows/merchant/merchant-window";
import type { CoatDialog, coatRequests } from "#windows/mount/coat-requests";
import type { PetWindow } from "#windows/pets/pet-window";
import type { QuestDialog } from "#windows/quests/quest-dialog";
import type { QuestJournal } from "#windows/quests/quest-journal";
import type { questRequests } from "#windows/quests/quest-requests";
import type { QuestTracker } from "#windows/quests/quest-tracker";
import type { ResearchWindow } from "#windows/research/research-window";
import type { PremiumShopWindow } from "#windows/shop/premium-shop-window";
import type { PickedItem } from "#windows/smith/picked-item";
import type { smithRequests } from "#windows/smith/smith-requests";
import type { SmithWindow } from "#windows/smith/smith-window";
import type { transferRequests } from "#windows/smith/transfer-requests";
import type { storageRequests } from "#windows/storage/storage-requests";
import type { StorageWindow } from "#windows/storage/storage-window";
import type { TeleportWindow } from "#windows/teleporter/teleport-window";
import type { NpcSpotRole } from "./npc/npc-reach";
import type { MomentOverlay } from "./results/moment-overlay";

export interface UiControllerDeps {
  mountUi?: CoatDialog;
  map: MapInfo;
  /** `GameHud.root`. */
  host: HTMLElement;
  hud: GameHud;
  entities: Pick<EntityView, "pickAtScreen" | "players" | "setNpcMarker" | "holdSelfPlus">;
  selfId: EntityId;
  send: Request;
  pending: PendingRequests;
  skillBar?: SkillBar;
  pos(): Readonly<Point> | null;
  me(): PlayerState | null;
  serverNow(): number;
  /** The heads-up display and the character panel keep showing the old view until `releaseSelf`. */
  freezeSelf(): void;
  releaseSelf(): void;
  /** If absent, a click on a player opens the inspect window. */
  onPlayerClick?: (id: EntityId) => void;
  duelOpponent?: () => EntityId | null;
  /** Name of the enemy guild in a guild war. */
  warEnemy?: () => string | null;
}

/** While a trade is open, a double click in the bag offers the item. */
export interface TradeLink {
  readonly isOpen: boolean;
  offer(item: ItemInstance, equipped?: boolean): void;
  /** Line for the item's tooltip; null without a trade. */
  hint(item: ItemInstance): string | null;
}

export interface ArmedMaterial {
  uid: string;
  kind: "enchant_add" | "enchant_change";
  name: string;
}

export interface UiContext extends ItemContext {
  readonly deps: UiControllerDeps;
  readonly windows: UiWindows;
  /** Its keys come from `potionCooldownKey`. */
  readonly potionCooldowns: CooldownTracker;

  // State that several files read.
  trade: TradeLink | null;
  /** When a trade last ended, or the depot last closed by itself: a double click had put items in there. Page clock. */
  takingEndedAt: number;
  /** When the page last showed the bag sorted. Page clock. */
  sortedAt: number;
  latest: SelfView | null;
  seasonEndsAt: number | null;
  shown: SelfView | null;
  /** The character's quick slots; null until the first view. */
  quick: QuickSlotStore | null;
  /** Uid of the item that is selected at the smith. */
  selectedUid: string | null;
  /** A material that the player has clicked; the next click chooses the item to use it on. */
  armed: ArmedMaterial | null;
  /** Uids of the items in the bulk box. */
  bulk: readonly string[];
  /** An announcement that isn't out yet: the server may refuse it, and a trade closes the dialog. */
  announcement: string;

  picked(ref: ItemRef): PickedItem | null;
  /** Shows the view in the item windows, and refreshes quests and smith. */
  apply(view: SelfView): void;
  /** Call it when a request or a reveal begins or ends: redraws the controls that are disabled during it. */
  redrawBusy(): void;

  readonly results: UiResults;
  readonly itemActions: ItemActions;
  readonly smithWork: SmithWork;
  readonly quickRequests: QuickRequests;
  readonly destroyRequests: DestroyRequests;
  readonly npcInteract: NpcInteract;
  readonly quests: ReturnType<typeof questRequests>;
  readonly coats: ReturnType<typeof coatRequests>;
  readonly smith: ReturnType<typeof smithRequests>;
  readonly transfer: ReturnType<typeof transferRequests>;
  readonly merchant: ReturnType<typeof merchantRequests>;
  readonly market: ReturnType<typeof marketRequests>;
  readonly storage: ReturnType<typeof storageRequests>;
}

export interface UiWindows {
  moments: MomentOverlay;
  chat: ChatPanel;
  banner: TopBanner;
  tooltip: ItemTooltip;
  inventory: InventoryWindow;
  inspect: InspectWindow;
  smith: SmithWindow;
  merchant: MerchantWindow;
  market: MarketWindow;
  storage: StorageWindow;
  crafting: CraftingWindow;
  recipes: RecipeWindow;
  research: ResearchWindow;
  pets: PetWindow;
  shop: PremiumShopWindow;
  questDialog: QuestDialog;
  questTracker: QuestTracker;
  journal: QuestJournal;
  teleport: TeleportWindow;
}

/** Gets the answer to a request, and the request itself, or null if that had already been given up. */
type Answered = (result: ActionResult, request: SentRequest | null, now: number) => void;

export interface UiResults {
  /** A reveal is running: other item actions wait or do nothing. */
  readonly revealing: boolean;
  /** Handles the answer to opening a chest. */
  onChest: Answered;
  /** Handles the answers to all other item actions. */
  onItem: Answered;
  /** @frame */
  frame(now: number): void;
  /** Starts the suspense; call it right after the request was sent. */
  beginMoment(action: "upgrade" | "enchantAdd", item: ItemInstance, isBig: boolean): void;
  confirmOpenChest(ref: ItemRef): Promise<void>;
  /** Where the item is shown, in page pixels; if it isn't, near the middle of the page. */
  origin(uid: string | null): ScreenPoint;
}

export interface ItemActions {
  clickItem(ref: ItemRef, event?: MouseEvent): void;
  isSingleClick: OwnSlotHandlers["isSingleClick"];
  doubleClick(ref: ItemRef): void;
  rightClick(ref: ItemRef): void;
  touchMenu(ref: ItemRef): TouchMenuEntry[] | null;
  dropItem: OwnSlotHandlers["drop"];
  /** Returns the new stack's place; null if cancelled, `ref` itself if there is nothing to split. */
  splitOff(ref: ItemRef, reveal?: boolean): Promise<ItemRef | null>;
  /** Called with the `splitStack` result. `uid`: the new stack's; null if refused. */
  finishSplit(uid: string | null, request: Extract<SentRequest, { type: "splitStack" }>): void;
  sortBag(): void;
  buyRow(row: number, price: number): Promise<void>;
  toggleRecipes(): void;
  /** Uses a potion, a scroll or the like. Asks first if that costs a lot. False if the request was refused. */
  use(item: ItemInstance): boolean;
  unequipCostume(slot: CosmeticSlot): void;
  dropOnCostume(slot: CosmeticSlot, ref: ItemRef): void;
  itemPower(item: ItemInstance): ItemPowerDelta | null;
}

export interface SmithWork {
  select(ref: ItemRef): void;
  selected(): ItemRef | null;
  /** Redraws smith, merchant and bulk box. */
  renderSmith(): void;
  /** Redraws only merchant and bulk box. */
  renderMerchant(): void;
  /** Uses a material of this kind on the item. The smith's button for new enchantments calls it, too. */
  useMaterial(kind: MaterialKind, target: PickedItem): Promise<void>;
  /** True while the next click on an item chooses it for an armed material or a transfer. */
  readonly choosing: boolean;
  /** Cancels that choice. Call it whenever the player does something else. False if there was nothing to cancel. */
  endChoice(): boolean;
  startTransfer(item: PickedItem | null): void;
}

/** `createQuickRequests` also sets the callbacks of the skill bar. */
export interface QuickRequests {
  useQuick(kind: PotionKind): void;
  drink(itemId: string): void;
  onPotion: Answered;
  /** `index`: 0 to 3. */
  useExtra(index: number): void;
  /** Call it after every new view and every change of the slots. */
  renderQuick(): void;
  onAutoPotion(view: AutoPotionView): void;
  sendAutoPotion(changes: PotionThresholds): void;
  syncAutoPotion(): void;
}

export interface DestroyRequests {
  destroy(ref: ItemRef): Promise<void>;
  bulkSet(uids: readonly string[]): void;
  renderBulk(): void;
  bulkAdd(ref: ItemRef): void;
  bulkRemove(uid: string): void;
  bulkToggle(ref: ItemRef): void;
  bulkSell(): Promise<void>;
  bulkDestroy(): Promise<void>;
}

/** Windows that belong to an NPC. */
export type NpcService = "smith" | "merchant" | "crafting" | "market" | "storage" | "research";

export interface NpcInteract {
  nearRole(role: NpcSpotRole, slack?: number): boolean;
  nearAnyNpc(): boolean;
  interact(): boolean;
  worldClick(x: number, y: number): boolean;
  inspectPlayer(id: EntityId): void;
  /** Closes the windows of other services. Does nothing during a trade. */
  openService(service: NpcService): void;
  /** Updates the rows of the teleporter's window if it is open. */
  refreshTeleport(): void;
  pickMap(mapId: string): void;
  setArenaEvents(events: readonly ArenaEvent[], offset: number): void;
  /** @frame Closes windows when the player has walked away from their NPC. */
  frame(): void;
}
