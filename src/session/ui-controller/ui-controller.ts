/**
 * The hub of the interface in the world: owns the windows of items and NPCs, turns what the player does in them into
 * requests, and shows the answers. All times are milliseconds of the page clock.
 */
import { CooldownTracker } from "#control/combat/cooldown-tracker";
import { STILL_BUSY_TEXT } from "#platform/server/pending-requests";
import { questItemIds } from "#shared/items/item-disposal";
import { ownEntry } from "#shared/own-entry";
import type { PremiumProduct } from "#shared/protocol/catalogue/shop";
import type { ItemRef } from "#shared/protocol/items";
import type { ServerMessages } from "#shared/protocol/messages";
import type { SelfView } from "#shared/protocol/self-view";
import type { CosmeticSlot, EntityId, HorseCoat, PotionKind } from "#shared/protocol/words";
import type { ArenaEvent } from "#shared/protocol/world/arena";
import { closeBagDialog, closeConfirm, dropQuestions } from "#ui/frame/dialogs";
import { findItemByUid, itemAtRef } from "#ui/items/item-lookup";
import { QuickSlotStore } from "#ui/skill-bar/quick-slot-store";
import { marketRequests } from "#windows/market/market-requests";
import { merchantRequests } from "#windows/merchant/merchant-requests";
import { coatRequests } from "#windows/mount/coat-requests";
import { closeRecallDialog } from "#windows/mount/recall-dialog";
import { questRequests } from "#windows/quests/quest-requests";
import { buyPremium } from "#windows/shop/buy-premium";
import { pickItem } from "#windows/smith/picked-item";
import { smithRequests } from "#windows/smith/smith-requests";
import { transferRequests } from "#windows/smith/transfer-requests";
import { storageRequests } from "#windows/storage/storage-requests";
import { createDestroyRequests } from "./items/destroy-requests";
import { createItemActions } from "./items/item-actions";
import { createQuickRequests } from "./items/quick-requests";
import { createSmithWork } from "./items/smith-work";
import { createNpcInteract } from "./npc/npc-interact";
import { createUiResults } from "./results/ui-results";
import type { TradeLink, UiContext, UiControllerDeps, UiWindows } from "./ui-context";
import { buildUiWindows } from "./ui-windows";

const SENTENCE_MS = 7000;
const TRADE_BUSY_TEXT = "Ticaret sırasında bunu yapamazsın";
const TRADE_BANNER = "Ticaret: teklife eklemek için eşyaya çift tıkla ya da sürükle";
/** The order in which Escape closes these windows, after all dialogs. */
const CLOSING_ORDER = [
  "smith",
  "merchant",
  "crafting",
  "recipes",
  "market",
  "storage",
  "research",
  "shop",
  "pets",
  "inspect",
  "inventory",
] as const;

/** How often quests are checked: repeatable ones become available again without a message from the server. */
const QUEST_CHECK_MS = 10_000;

export class UiController {
  readonly windows: UiWindows;
  private readonly ui: UiContext;
  private nextQuestCheck = 0;

  constructor(deps: UiControllerDeps) {
    this.ui = buildContext(deps);
    this.windows = this.ui.windows;
    const { inventory, smith, merchant, journal } = this.windows;
    inventory.onOpenChange = (isOpen) => isOpen || this.ui.smithWork.endChoice();
    smith.onOpenChange = (isOpen) => isOpen || inventory.select(null);
    journal.onOpenChange = this.ui.quests.drawJournal;
    merchant.onOpenChange = (isOpen) => isOpen || this.ui.destroyRequests.renderBulk();
    deps.pending.onChange(this.ui.redrawBusy);
  }

  get chat() {
    return this.windows.chat;
  }
  get banner() {
    return this.windows.banner;
  }
  get tooltip() {
    return this.windows.tooltip;
  }
  get inventory() {
    return this.windows.inventory;
  }
  get inspect() {
    return this.windows.inspect;
  }
  get shop() {
    return this.windows.shop;
  }
  get questTracker() {
    return this.windows.questTracker;
  }
  get journal() {
    return this.windows.journal;
  }
  /** Its keys come from `potionCooldownKey`. */
  get potionCooldowns(): CooldownTracker {
    return this.ui.potionCooldowns;
  }
  // The next three are public because the session hands them the answers to their requests.
  get results() {
    return this.ui.results;
  }
  get quests() {
    return this.ui.quests;
  }
  get quickRequests() {
    return this.ui.quickRequests;
  }
  /** Set by the session once the trade controller is built. */
  set trade(trade: TradeLink | null) {
    this.ui.trade = trade;
  }

  // Messages of the server.

  /** Gets every view. While a result is being revealed, the item windows keep showing the old one. */
  setSelf(view: SelfView): void {
    const { ui } = this;
    const { shop, pets, storage } = this.windows;
    const isFirst = ui.latest === null;
    const lay = ui.latest?.inventory ?? [];
    const isRearranged = view.inventory.some((item, place) => item && (lay[place] ?? item).uid !== item.uid);
    if (isRearranged && ui.deps.pending.isUnseen("bagSort")) ui.sortedAt = performance.now();
    ui.latest = view;
    shop.setBalance(view.premium ?? 0);
    shop.setVip(view.vip);
    pets.setView(view);
    storage.setSelf(view);
    ui.quick ??= new QuickSlotStore(view.name);
    ui.quickRequests.renderQuick();
    if (isFirst) ui.quickRequests.syncAutoPotion();
    if (!ui.results.revealing) ui.apply(view);
    ui.npcInteract.refreshTeleport();
  }

  onAnnounce({ text, kind, tier }: ServerMessages["announce"]): void {
    this.chat.addAnnounce(text, kind);
    this.banner.push(text, tier, kind);
  }

  onChat({ from, text, flag, vip, frame, links }: ServerMessages["chat"]): void {
    this.chat.addPlayer(from, text, flag, vip, frame, links);
  }

  onInspect(view: ServerMessages["inspect"]): void {
    this.inspect.set(view);
  }

  onMarket(page: ServerMessages["market"]): void {
    this.windows.market.onPage(page);
  }

  /** Refreshes the search results after a purchase, or after another player was faster. */
  searchMarketAgain(): void {
    const { market } = this.windows;
    if (market.isOpen && market.tab === "buy") market.searchAgain();
  }

  onMarketMine(mine: ServerMessages["marketMine"]): void {
    this.windows.market.onMine(mine);
  }

  /** Shows an important sentence for longer, and in the chat as well. */
  tell(text: string): void {
    this.ui.deps.hud.notice(text, "info", SENTENCE_MS);
    this.chat.addSystem(text);
  }

  onMarketEvent({ text, box }: ServerMessages["marketEvent"]): void {
    const { market } = this.windows;
    this.chat.addSystem(text);
    this.ui.deps.hud.notice(text, "ok");
    market.setBoxCount(box);
    if (market.isOpen) this.ui.deps.send("marketMine", {});
  }

  onStorage(view: ServerMessages["storage"]): void {
    this.windows.storage.setView(view);
  }

  onSeason({ phase, msLeft }: ServerMessages["season"], arrivedAt: number): void {
    this.ui.seasonEndsAt = phase === "active" ? arrivedAt + msLeft : null;
  }

  onAutoPotion(view: ServerMessages["autoPotion"]): void {
    this.ui.quickRequests.onAutoPotion(view);
  }

  /** `offset`: server clock minus `Date.now()`, measured when the message arrived. */
  setArenaEvents(events: readonly ArenaEvent[], offset: number): void {
    this.ui.npcInteract.setArenaEvents(events, offset);
  }

  /** @frame */
  frame(now: number): void {
    const { deps, transfer, results, npcInteract, quests } = this.ui;
    deps.pending.expire(now);
    transfer.frame(now);
    results.frame(now);
    npcInteract.frame();
    this.tooltip.frame();
    if (now < this.nextQuestCheck) return;
    this.nextQuestCheck = now + QUEST_CHECK_MS;
    quests.refresh();
  }

  /** Whether the player is typing in the chat. */
  get typing(): boolean {
    return this.chat.typing;
  }

  // Keys and buttons.

  toggleInventory(): void {
    this.inventory.toggle();
  }

  toggleJournal(): void {
    this.journal.toggle();
  }

  toggleShop(): void {
    this.shop.toggle();
  }

  togglePets(): void {
    this.windows.pets.toggle();
  }

  toggleRecipes(): void {
    this.ui.itemActions.toggleRecipes();
  }

  useQuick(kind: PotionKind): void {
    this.ui.quickRequests.useQuick(kind);
  }

  /** `index`: 0 to 3. */
  useExtra(index: number): void {
    this.ui.quickRequests.useExtra(index);
  }

  /** Closes the topmost window or dialog; false if nothing was open. */
  escape(): boolean {
    const { windows } = this;
    const { deps } = this.ui;
    return (
      closeConfirm() ||
      closeBagDialog() ||
      deps.skillBar?.closeAutoPotion() === true ||
      this.closeQuestDialog() ||
      this.closeJournal() ||
      deps.mountUi?.closeDialog() === true ||
      windows.teleport.close() ||
      CLOSING_ORDER.some((name) => windows[name].close())
    );
  }

  /** Puts a material back that waits for an item; false if there is none. */
  endChoice(): boolean {
    return this.ui.smithWork.endChoice();
  }

  closeQuestDialog(): boolean {
    return this.windows.questDialog.close();
  }

  closeJournal(): boolean {
    return this.journal.close();
  }

  // Clicks and keys in the world.

  /** Talks to the nearest NPC in reach; false if there is none. */
  interact(): boolean {
    return this.ui.npcInteract.interact();
  }

  /** `x`, `y`: page pixels. False if the click hit nothing here, so that others can handle it. */
  worldClick(x: number, y: number): boolean {
    return this.ui.npcInteract.worldClick(x, y);
  }

  nearAnyNpc(): boolean {
    return this.ui.npcInteract.nearAnyNpc();
  }

  inspectPlayer(id: EntityId): void {
    this.ui.npcInteract.inspectPlayer(id);
  }

  // Called by other parts of the session.

  /** Called by the mount panel. */
  pickCoat(coat: HorseCoat): void {
    this.ui.coats.pick(coat);
  }

  beginTrade(): void {
    const { ui } = this;
    dropQuestions();
    closeRecallDialog();
    ui.smithWork.endChoice();
    for (const service of ["smith", "merchant", "crafting", "market", "storage"] as const)
      this.windows[service].close();
    this.inventory.banner(TRADE_BANNER);
    this.inventory.open();
  }

  endTrade(): void {
    this.ui.takingEndedAt = performance.now();
    this.inventory.setLocked(new Set());
    this.inventory.banner(null);
  }

  unequipCostume(slot: CosmeticSlot): void {
    this.ui.itemActions.unequipCostume(slot);
  }

  dropOnCostume(slot: CosmeticSlot, ref: ItemRef): void {
    this.ui.itemActions.dropOnCostume(slot, ref);
  }

  /** Asks first. Does nothing during a trade. */
  buyPremiumProduct(product: PremiumProduct): void {
    if (!this.ui.tradeBusy()) void buyPremium(this.ui, product);
  }
}

/** Creates the sets of operations first, then the windows that call them. */
function buildContext(deps: UiControllerDeps): UiContext {
  const { map, hud, pending, send } = deps;
  const base: Omit<UiContext, "windows" | SetName> = {
    deps,
    map,
    host: deps.host,
    notice: hud.notice.bind(hud),
    serverNow: deps.serverNow,
    potionCooldowns: new CooldownTracker(),
    questItems: questItemIds(map.quests.flatMap(({ steps }) => steps)),
    trade: null,
    takingEndedAt: Number.NEGATIVE_INFINITY,
    sortedAt: Number.NEGATIVE_INFINITY,
    latest: null,
    seasonEndsAt: null,
    shown: null,
    quick: null,
    selectedUid: null,
    armed: null,
    bulk: [],
    announcement: "",

    itemAt: (ref) => ui.shown && itemAtRef(ui.shown, ref),
    picked(ref) {
      const item = ui.itemAt(ref);
      return item && pickItem(map, ref, item);
    },
    nameOf: ({ itemId }) => ownEntry(map.items, itemId)?.name ?? itemId,
    request(type, payload) {
      ui.smithWork.endChoice(); // a later click on an item may be meant for something else
      return send(type, payload);
    },
    tradeBusy() {
      const isBusy = ui.trade?.isOpen === true;
      if (isBusy) hud.notice(TRADE_BUSY_TEXT, "info");
      return isBusy;
    },
    revealBusy() {
      const { revealing } = ui.results;
      if (revealing) hud.notice(STILL_BUSY_TEXT, "info");
      return revealing;
    },
    apply(view) {
      ui.shown = view;
      ui.quests.refresh();
      if (ui.selectedUid !== null && !findItemByUid(view, ui.selectedUid)) ui.selectedUid = null;
      const { inventory, crafting, recipes, research, market } = ui.windows;
      inventory.setView(view);
      crafting.setSelf(view);
      recipes.setSelf(view);
      research.setSelf(view);
      market.setView(view);
      ui.smithWork.renderSmith();
    },
    redrawBusy() {
      const { recipes, research, storage } = ui.windows;
      recipes.setBusy(pending.isPending("fieldCraft"));
      research.setBusy(pending.isPending("research"));
      storage.setBusy(pending.isPending("storage"));
      ui.smithWork.renderSmith();
      ui.coats.refresh();
      ui.npcInteract.refreshTeleport();
    },
  };
  const ui = base as UiContext;
  const coats = coatRequests(ui, deps.mountUi, () => pending.isPending("mount"));
  Object.assign(ui, {
    results: createUiResults(ui),
    itemActions: createItemActions(ui),
    smithWork: createSmithWork(ui),
    smith: smithRequests(ui, {
      selected: () => ui.smithWork.selected(),
      attempt: (action, item, isBig) => ui.results.beginMoment(action, item, isBig),
    }),
    transfer: transferRequests(ui, {
      prompt: (text) => ui.windows.inventory.banner(text),
      filled({ uid }) {
        ui.windows.moments.success("5/5!", ui.results.origin(uid), "purple", 1.5, "Efsunlar aktarıldı");
      },
    }),
    quickRequests: createQuickRequests(ui),
    destroyRequests: createDestroyRequests(ui),
    npcInteract: createNpcInteract(ui),
    coats,
    quests: questRequests(ui, {
      windows: () => ui.windows,
      mark: (role, mark) => deps.entities.setNpcMarker(role, mark),
      coats,
    }),
    merchant: merchantRequests(ui),
    market: marketRequests(ui, (item) => ui.windows.market.pick(item)),
    storage: storageRequests(ui, () => ui.windows.storage.items),
  } satisfies Pick<UiContext, SetName>);
  return Object.assign(ui, { windows: buildUiWindows(ui) });
}

type SetName =
  | "results"
  | "itemActions"
  | "smithWork"
  | "smith"
  | "transfer"
  | "quickRequests"
  | "destroyRequests"
  | "npcInteract"
  | "coats"
  | "quests"
  | "merchant"
  | "market"
  | "storage";
