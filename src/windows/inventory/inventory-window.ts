import "./inventory.css";
import type { ScreenPoint } from "#control/camera/screen-point";
import { makeElement } from "#platform/page/elements";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { BulkBox, type BulkHandlers } from "./bulk-box";
import type { BulkState } from "./bulk-rules";
import { type BagHandlers, InventoryBag } from "./inventory-bag";
import { type CostumeHooks, InventoryDoll } from "./inventory-doll";
import { INVENTORY } from "./inventory-entry";
import { type OwnItems, viewerOf } from "./own-slot";

export interface InventoryHandlers extends BagHandlers {
  bulk: BulkHandlers;
}

/** The own character and its bag. Decides nothing: whatever is clicked or dropped goes to the handlers. */
export class InventoryWindow extends GameWindow {
  private readonly own: OwnItems;
  private readonly doll: InventoryDoll;
  private readonly bag: InventoryBag;
  private readonly bulk: BulkBox;
  private readonly instruction = makeElement("div", { className: "inv-banner", hidden: true });

  constructor(
    host: HTMLElement,
    map: MapInfo,
    private readonly tooltip: ItemTooltip,
    handlers: InventoryHandlers,
    /** One more line of the tooltip. */
    extra: (item: ItemInstance) => string | null,
  ) {
    super(host, "inventory", INVENTORY.name, "inventory");
    this.root.querySelector(".gw-title")!.after(this.instruction);
    this.own = {
      map,
      tooltip,
      handlers,
      extra,
      view: null,
      selected: null,
      tradeLocked: new Set(),
      bulkMarked: new Set(),
      pressed: undefined,
    };
    const { own } = this;
    this.doll = new InventoryDoll(this.root, own);
    this.bulk = new BulkBox({
      host: this.doll.root,
      map,
      tooltip,
      handlers: handlers.bulk,
      viewer: () => viewerOf(own),
      close: () => this.showBulk(false),
    });
    this.bag = new InventoryBag({
      host: this.root,
      own,
      handlers,
      unmark: (uid) => handlers.bulk.remove(uid),
      toggleBulk: () => this.showBulk(!this.bulk.isOpen),
    });
  }

  setView(view: SelfView): void {
    this.own.view = view;
    this.draw();
  }

  /** Marks the smith's item and turns to its page. */
  select(uid: string | null): void {
    this.own.selected = uid;
    if (uid !== null) this.bag.turnTo(uid);
    this.draw();
  }

  /** Marks what lies in a trade. */
  setLocked(uids: ReadonlySet<string>): void {
    this.own.tradeLocked = uids;
    this.draw();
  }

  setBulk(state: BulkState): void {
    this.bulk.render(state);
    this.bag.setBulkCount(state.entries.length);
    const uids = state.entries.map(({ uid }) => uid);
    const { bulkMarked } = this.own;
    if (uids.length === bulkMarked.size && uids.every((uid) => bulkMarked.has(uid))) return;
    this.own.bulkMarked = new Set(uids);
    this.draw();
  }

  showBulk(on: boolean): void {
    this.bulk.show(on);
    this.bag.setBulkOpen(on);
    this.root.classList.toggle("bulk-open", on);
  }

  get bulkOpen(): boolean {
    return this.bulk.isOpen;
  }

  /** Instruction in place of the title; null hides it. */
  banner(text: string | null): void {
    this.instruction.hidden = text === null;
    this.instruction.textContent = text;
  }

  /** A chest that is being opened; null ends it. */
  shake(uid: string | null): void {
    this.bag.shake(uid);
  }

  /** Turns to its page. */
  showItem(uid: string): void {
    if (this.bag.turnTo(uid)) this.draw();
  }

  /** Null while its slot is not shown. */
  slotCentre(uid: string): ScreenPoint | null {
    const slot = this.isOpen ? (this.doll.slotOf(uid) ?? this.bag.slotOf(uid)) : null;
    if (!slot) return null;
    const { left, top, width, height } = slot.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  }

  /** Loads the figure. Call it in a quiet moment before the window is first opened. */
  prepareCharacter(): void {
    if (this.own.view) this.doll.prepareCharacter(this.own.view);
  }

  /** Called by the session, once the interface controller exists. */
  attachCostumes(hooks: CostumeHooks): void {
    this.doll.costumes = hooks;
  }

  protected override closed(): void {
    this.tooltip.hide();
    this.doll.rest();
  }

  /** Draws also while closed: the pictures are then loaded, and opening the window in a fight takes no time. */
  protected override draw(): void {
    const { view } = this.own;
    if (!view) return;
    this.doll.draw(view);
    if (this.isOpen) this.doll.drawCharacter(view);
    this.bag.draw(view);
  }
}
