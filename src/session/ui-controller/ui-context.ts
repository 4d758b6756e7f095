/**
 * What the files of the controller work on. They call each other through this record only, so that none of them imports
 * another. The sets of operations are made first, then the windows: a set may read both when called, not when made.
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
  /** The display and the character panel keep the old view until `releaseSelf`. */
  freezeSelf(): void;
  releaseSelf(): void;
  /** Opens the inspect window when absent. */
  onPlayerClick?: (id: EntityId) => void;
  duelOpponent?: () => EntityId | null;
  /** Name of the guild. */
  warEnemy?: () => string | null;
}

/** An open trade takes what is clicked in the bag. */
export interface TradeLink {
  readonly isOpen: boolean;
  offer(item: ItemInstance, equipped?: boolean): void;
  /** Line of the tooltip; null without a trade. */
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
  /** Keys: `potionCooldownKey`. */
  readonly potionCooldowns: CooldownTracker;

  // State that several files read.
  trade: TradeLink | null;
  /** When a trade or the depot stopped taking what is double-clicked. Page clock. */
  takingEndedAt: number;
  latest: SelfView | null;
  shown: SelfView | null;
  /** The character's, from the first view on. */
  quick: QuickSlotStore | null;
  /** The smith's item. */
  selectedUid: string | null;
  /** A material that waits for the item to use it on. */
  armed: ArmedMaterial | null;
  /** What stands above the bag while no item is being chosen. */
  bagLine: string | null;
  /** In the bulk box. */
  bulk: readonly string[];
  /** The words of an announcement scroll that the server did not like. */
  refusedAnnouncement: string;

  picked(ref: ItemRef): PickedItem | null;
  /** Gives the view to the item windows and refreshes quests and smith. */
  apply(view: SelfView): void;
  /** After a request or a reveal has begun or ended: redraws the controls that are disabled meanwhile. */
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

/** The answer to a request, and the request itself; null when it had been given up. */
type Answered = (result: ActionResult, request: SentRequest | null, now: number) => void;

export interface UiResults {
  /** A reveal runs: other item actions wait or do nothing. */
  readonly revealing: boolean;
  /** To a chest that was opened. */
  onChest: Answered;
  /** To everything else that was done with items. */
  onItem: Answered;
  /** @frame */
  frame(now: number): void;
  /** Right after the request was sent. */
  beginMoment(action: "upgrade" | "enchantAdd", item: ItemInstance, isBig: boolean): void;
  confirmOpenChest(ref: ItemRef): Promise<void>;
  /** Page pixels: where the item is shown, else the middle of the window. */
  origin(uid: string | null): ScreenPoint;
}

export interface ItemActions {
  clickItem(ref: ItemRef, event?: MouseEvent): void;
  doubleClick(ref: ItemRef): void;
  rightClick(ref: ItemRef): void;
  touchMenu(ref: ItemRef): TouchMenuEntry[] | null;
  dropItem(from: ItemRef, to: ItemRef, shift: boolean): Promise<void>;
  /** Null when cancelled, the same place when there is nothing to split. */
  splitOff(ref: ItemRef, reveal?: boolean): Promise<ItemRef | null>;
  /** From the `splitStack` result: uid of the new stack, null when refused. */
  finishSplit(uid: string | null, request: Extract<SentRequest, { type: "splitStack" }>): void;
  sortBag(): void;
  buyRow(row: number, price: number): Promise<void>;
  toggleRecipes(): void;
  /** Asks before it uses up something costly. */
  useSystemItem(item: ItemInstance): Promise<void>;
  useAnnounceScroll(uid: string): Promise<void>;
  unequipCostume(slot: CosmeticSlot): void;
  dropOnCostume(slot: CosmeticSlot, ref: ItemRef): void;
  itemPower(item: ItemInstance): ItemPowerDelta | null;
}

export interface SmithWork {
  select(ref: ItemRef): void;
  selected(): ItemRef | null;
  /** Smith, merchant and bulk box. */
  renderSmith(): void;
  /** The merchant and the bulk box alone. */
  renderMerchant(): void;
  /** What the kind does to the item; also behind the button that renews enchantments. */
  useMaterial(kind: MaterialKind, target: PickedItem): Promise<void>;
  disarm(): void;
  startTransfer(item: PickedItem | null): void;
}

/** Sets the callbacks of the skill bar when made. */
export interface QuickRequests {
  useQuick(kind: PotionKind): void;
  drink(itemId: string): void;
  onPotion: Answered;
  /** 0 to 3. */
  useExtra(index: number): void;
  /** After every view and binding. */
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

/** Windows that open beside an NPC of their own. */
export type NpcService = "smith" | "merchant" | "crafting" | "market" | "storage" | "research";

export interface NpcInteract {
  nearRole(role: NpcSpotRole, slack?: number): boolean;
  nearAnyNpc(): boolean;
  interact(): boolean;
  worldClick(x: number, y: number): boolean;
  inspectPlayer(id: EntityId): void;
  /** Closes others; refused during a trade. */
  openService(service: NpcService): void;
  /** Brings the rows of the open teleporter up to date. */
  refreshTeleport(): void;
  pickMap(mapId: string): void;
  setArenaEvents(events: readonly ArenaEvent[], offset: number): void;
  /** @frame Closes the windows of NPCs that are far away. */
  frame(): void;
}
