/**
 * What the files of the controller work on. They call each other through this record only, so that none of them imports
 * another. The sets of operations are made first, then the windows: a set may read both when called, not when made.
 */

import type { ScreenPoint } from "#control/camera/screen-point";
import type { CooldownTracker } from "#control/combat/cooldown-tracker";
import type { EntityView } from "#entities/view/entity-view";
import type { PendingRequests } from "#platform/server/pending-requests";
import type { Request } from "#platform/server/room-link";
import type { ItemPowerDelta } from "#shared/character/battle-power";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { QuestNpcRole } from "#shared/protocol/catalogue/quests";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import type { MarketListing } from "#shared/protocol/economy/market";
import type { GiftConsent, ItemInstance, ItemRef, MaterialKind } from "#shared/protocol/items";
import type { ClientMessages } from "#shared/protocol/messages";
import type { ActionResult } from "#shared/protocol/results";
import type { PlayerState } from "#shared/protocol/room-state";
import type { MountView, SelfView } from "#shared/protocol/self-view";
import type { CosmeticSlot, EntityId, HorseCoat, PetGearSlot, Point, PotionKind } from "#shared/protocol/words";
import type { ArenaEvent } from "#shared/protocol/world/arena";
import type { AutoPotionView } from "#shared/protocol/world/auto-potion";
import type { ChatPanel } from "#ui/chat/chat-panel";
import type { GameHud } from "#ui/hud/game-hud";
import type { TopBanner } from "#ui/hud/top-banner";
import type { InspectWindow } from "#ui/inventory/inspect-window";
import type { InventoryWindow } from "#ui/inventory/inventory-window";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import type { TouchMenuEntry } from "#ui/items/touch/touch-items";
import type { PotionThresholds } from "#ui/skill-bar/auto-potion-panel";
import type { QuickSlotStore } from "#ui/skill-bar/quick-slot-store";
import type { SkillBar } from "#ui/skill-bar/skill-bar";
import type { ListingQuote } from "#windows/market/market-model";
import type { EnchantTransfer } from "./items/enchant-transfer";
import type { PickedItem } from "./items/picked-item";
import type { NpcSpotRole } from "./npc/npc-reach";
import type { MomentOverlay } from "./results/moment-overlay";
import type { RevealTiming } from "./results/result-suspense";
import type { QuestAction, ResearchAction, ServiceName, ServiceWindows } from "./service-windows";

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
  /** The display and the character panel keep the old view until `releaseSelf`. */
  freezeSelf(): void;
  releaseSelf(): void;
  /** Opens the inspect window when absent. */
  onPlayerClick?: (id: EntityId) => void;
  duelOpponent?: () => EntityId | null;
  /** Name of the guild. */
  warEnemy?: () => string | null;
}

/** Where the stable keeper dyes the horse. */
export interface CoatDialog {
  openDialog(
    keeper: string,
    mount: MountView,
    gold: number,
    price: number,
    busy: boolean,
    /** Name of a worn look that covers the coat. */
    look: string | null,
  ): void;
  closeDialog(): boolean;
  readonly dialogOpen: boolean;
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

export interface UiContext {
  readonly deps: UiControllerDeps;
  readonly windows: UiWindows;
  /** Keys: `potionCooldownKey`. */
  readonly potionCooldowns: CooldownTracker;
  /** Items that quest steps collect. */
  readonly questItems: ReadonlySet<string>;

  // State that several files read.
  trade: TradeLink | null;
  /** The newest view. */
  latest: SelfView | null;
  /** What the item windows show: `latest`, but for the time of a reveal. */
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
  /** Kind of the last potion sent, for the event of its result. */
  lastPotion: PotionKind;
  /** The quest request that is out; the next `quest` result clears it. */
  lastQuestAction: QuestAction | null;

  /** In the shown view. After every awaited dialog: ask again and compare the uid. */
  itemAt(ref: ItemRef): ItemInstance | null;
  picked(ref: ItemRef): PickedItem | null;
  nameOf(item: Pick<ItemInstance, "itemId">): string;
  readonly request: Request;
  /** True, with a notice, while a trade is open. */
  tradeBusy(): boolean;
  /** Gives the view to the item windows and refreshes quests and smith. */
  apply(view: SelfView): void;
  /** Whenever a request or a reveal has begun or ended: all that rests meanwhile. */
  redrawBusy(): void;
  showInventory(on: boolean): void;

  readonly results: UiResults;
  readonly itemActions: ItemActions;
  readonly smithRequests: SmithRequests;
  readonly quickRequests: QuickRequests;
  readonly destroyRequests: DestroyRequests;
  readonly npcInteract: NpcInteract;
  readonly questRouting: QuestRouting;
  readonly tradeRequests: TradeRequests;
  readonly shopRequests: ShopRequests;
}

/** Those of the services are there as far as they have been built. */
export interface UiWindows extends Partial<ServiceWindows> {
  moments: MomentOverlay;
  chat: ChatPanel;
  banner: TopBanner;
  tooltip: ItemTooltip;
  inventory: InventoryWindow;
  inspect: InspectWindow;
}

export interface UiResults {
  /** A reveal runs: other item actions wait or do nothing. */
  readonly revealing: boolean;
  onResult(result: ActionResult, now: number): void;
  /** Every frame. */
  frame(now: number): void;
  /** Right after the request was sent. */
  beginMoment(action: "upgrade" | "enchantAdd", item: ItemInstance, timing: RevealTiming): void;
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
  finishSplit(uid: string | null): void;
  sortBag(): void;
  useAnnounceScroll(uid: string): Promise<void>;
  unequipCostume(slot: CosmeticSlot): void;
  dropOnCostume(slot: CosmeticSlot, ref: ItemRef): void;
  itemPower(item: ItemInstance): ItemPowerDelta | null;
}

export interface SmithRequests {
  readonly transfer: EnchantTransfer;
  selectForSmith(ref: ItemRef): void;
  /** Of the smith's item, like the next. */
  selectedRef(): ItemRef | null;
  selectedPicked(): PickedItem | null;
  /** Smith, merchant and bulk box: after every view, pending change and start of a reveal. */
  renderSmith(): void;
  /** The merchant and the bulk box alone. */
  renderMerchant(): void;
  upgrade(blessing: boolean, protection: boolean): Promise<void>;
  enchantAdd(ref: ItemRef | null): Promise<void>;
  socketAdd(stoneUid: string): Promise<void>;
  socketTool(kind: "socketOpen" | "socketRemove", index?: number): Promise<void>;
  /** Null when the player declines: send nothing. */
  giftConsent(
    materials: readonly { itemId: string; qty: number }[],
    target: ItemInstance | null,
  ): Promise<GiftConsent | null>;
  /** What the kind does to the item; also behind the button that renews enchantments. */
  useMaterial(kind: MaterialKind, target: PickedItem): Promise<void>;
  disarm(): void;
  startTransfer(item: PickedItem | null): void;
  pickTransfer(item: PickedItem): Promise<void>;
  afterTransfer(result: ActionResult): void;
  hideUndo(): void;
  /** Every frame: the undo bar. */
  frame(now: number): void;
}

/** Sets the callbacks of the skill bar when made. */
export interface QuickRequests {
  useQuick(kind: PotionKind): void;
  drink(itemId: string): void;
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
export type NpcService = Extract<ServiceName, "smith" | "merchant" | "crafting" | "market" | "storage" | "research">;

export interface NpcInteract {
  nearRole(role: NpcSpotRole, slack?: number): boolean;
  nearAnyNpc(): boolean;
  interact(): boolean;
  worldClick(x: number, y: number): boolean;
  inspectPlayer(id: EntityId): void;
  /** Opening one closes others; closing is never refused. */
  showService(service: NpcService, on: boolean): void;
  researchAction(kind: ResearchAction): void;
  /** Brings the rows of the open teleporter up to date. */
  refreshTeleport(): void;
  pickMap(mapId: string): void;
  setArenaEvents(events: readonly ArenaEvent[], offset: number): void;
  /** Every frame: closes the windows of NPCs that are far away. */
  frame(): void;
}

export interface QuestRouting {
  openQuestDialog(role: "quest" | "stable"): void;
  /** Whose quests the dialog shows. */
  readonly questRole: "quest" | "stable";
  /** Markers, tracker, open dialog and journal. */
  refreshQuests(): void;
  questAction(kind: QuestAction, chain: string): void;
  /** Hands in the first quest that ends at this NPC. */
  turnInTalk(role: QuestNpcRole): void;
  abandon(chain: string): Promise<void>;
  /** In the journal. */
  selectChain(chain: string): void;
  toggleJournal(): void;
  talkStable(): void;
  closeStable(): boolean;
  pickCoat(coat: HorseCoat): void;
  refreshCoats(): void;
}

export interface TradeRequests {
  sell(ref: ItemRef, ask?: boolean): Promise<void>;
  sellJunk(): Promise<void>;
  /** One more line of the tooltip in the bag. */
  hint(item: ItemInstance): string | null;
  marketPick(ref: ItemRef): void;
  marketBuy(listing: MarketListing): Promise<void>;
  marketList(item: ItemInstance, quote: Pick<ListingQuote, "price" | "fee" | "tax" | "proceeds">): Promise<void>;
  marketCancel(listing: Omit<MarketListing, "seller">): Promise<void>;
  /** Everything without an id. */
  marketCollect(id?: number): void;
  storagePut(invIndex: number, slot?: number, ask?: boolean): Promise<void>;
  storageTake(slot: number, invIndex: number, ask?: boolean): Promise<void>;
}

export interface ShopRequests {
  premiumBuy(product: PremiumProduct): Promise<void>;
  buyRow(row: number, price: number): Promise<void>;
  toggleRecipes(): void;
  craft(recipeId: string): Promise<void>;
  fieldCraft(recipeId: string, count: number): Promise<void>;
  petSend<T extends "petSummon" | "petDismiss" | "petRename" | "petRelease" | "petEquip" | "petUnequip">(
    type: T,
    payload: ClientMessages[T],
  ): void;
  petFeed(petUid: string, food: ItemInstance): void;
  petRelease(uid: string, name: string): Promise<void>;
  dropOnPet(petUid: string, slot: PetGearSlot, ref: ItemRef): void;
}
