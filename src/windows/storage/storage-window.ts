import "./storage.css";
import { appendEl } from "#platform/page/elements";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { StorageView } from "#shared/protocol/economy/storage";
import type { ClientMessages } from "#shared/protocol/messages";
import type { SelfView } from "#shared/protocol/self-view";
import { confirmDialog } from "#ui/frame/dialogs";
import { GameWindow } from "#ui/frame/game-window";
import { onPress } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { redrawFor } from "#ui/frame/redraw";
import { makeGoldField, typedGold } from "#ui/frame/text-field";
import { ITEM_DRAG_TYPE, STORAGE_DRAG_TYPE } from "#ui/items/item-ref";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { StorageGrid, type StorageGridHandlers } from "./storage-grid";

const ROMAN_NUMERALS = ["I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX", "X"];

const NOTE =
  "Almak için eşyaya tıkla ya da envantere sürükle. Koymak için envanterdeki eşyaya çift ya da sağ tıkla, ya da " +
  "buraya sürükle. Shift basılı sürüklersen yığından kaç adet taşınacağı sorulur. Süreli eşyalar konamaz.";

export interface StorageHandlers extends StorageGridHandlers {
  ask(): void;
  gold(payload: ClientMessages["storageGold"]): void;
  sort(): void;
  /** The player has agreed to the price. */
  buyPage(): void;
}

/** One depot for all characters of the account. */
export class StorageWindow extends GameWindow {
  private readonly loading: HTMLElement;
  private readonly body: HTMLElement;
  private readonly tabs: HTMLElement;
  private readonly gold: HTMLElement;
  private readonly openPage: HTMLElement;
  private readonly filled: HTMLElement;
  private readonly grid: StorageGrid;
  private readonly locked: HTMLElement;
  private lockedKey = "";
  private view: StorageView | null = null;
  private self: SelfView | null = null;
  private page = 0;

  constructor(
    private readonly host: HTMLElement,
    map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly handlers: StorageHandlers,
  ) {
    super(host, "storage-win", "Depo", "interact");
    this.loading = appendEl("div", "gd-note", this.root, "Yükleniyor…");
    this.body = appendEl("div", "st-body", this.root);
    this.tabs = appendEl("div", "gw-tabs st-tabs", this.body);
    this.gold = this.addGoldRow();
    this.openPage = appendEl("div", "st-body", this.body);
    const sortRow = appendEl("div", "gd-row st-sort-row", this.openPage);
    this.filled = appendEl("span", "gd-grow", sortRow);
    const sort = appendEl("button", "gd-btn", sortRow, "Düzenle");
    sort.title = "Yığınları birleştirir ve depoyu türe, seviyeye ve nadirliğe göre sıralar";
    sort.onclick = () => handlers.sort();
    const grid = appendEl("div", "st-grid", this.openPage);
    this.grid = new StorageGrid(grid, map, tooltip, () => this.self, handlers);
    appendEl("div", "gd-note", this.openPage, NOTE);
    this.locked = appendEl("div", "st-locked", this.body);
  }

  setView(view: StorageView): void {
    // Who looks at a closed page may be taking out the gold for it.
    const showsOffer = this.view !== null && this.page >= this.view.pages;
    this.view = view;
    if (!showsOffer) this.page = Math.max(0, Math.min(this.page, view.pages - 1));
    this.draw();
  }

  setSelf(view: SelfView): void {
    this.self = view;
    this.drawLocked();
  }

  /** Slots are counted over all pages. */
  get items(): StorageView["items"] {
    return this.view?.items ?? [];
  }

  /** Each opening waits for a new view. */
  protected override opened(): void {
    this.view = null;
    this.draw();
  }

  override ask(): void {
    this.handlers.ask();
  }

  protected override closed(): void {
    this.tooltip.hide();
  }

  private addGoldRow(): HTMLElement {
    const row = appendEl("div", "gd-row", this.body);
    const stored = appendEl("span", "gd-grow", row);
    const field = makeGoldField();
    row.append(field);
    const move = (label: string, className: string, payload: (gold: number) => ClientMessages["storageGold"]) => {
      onPress(appendEl("button", className, row, label), () => {
        const gold = typedGold(field);
        if (gold > 0) this.handlers.gold(payload(gold));
      });
    };
    move("Yatır", "gd-btn ok", (deposit) => ({ deposit }));
    move("Çek", "gd-btn", (withdraw) => ({ withdraw }));
    return stored;
  }

  protected override draw(): void {
    const { view, page } = this;
    if (!this.isOpen) return;
    this.loading.hidden = view !== null;
    this.body.hidden = view === null;
    if (!view) return;
    this.drawTabs(view);
    this.gold.textContent = `Depoda: ${goldAmountText(view.gold)}`;
    const isLocked = page >= view.pages;
    this.openPage.hidden = isLocked;
    this.locked.hidden = !isLocked;
    this.drawLocked();
    if (isLocked) return;
    const slots = view.pages * view.slotsPerPage;
    this.filled.textContent = `${view.items.length}/${slots} göz dolu · Hesabındaki bütün karakterler bu depoyu kullanır.`;
    this.grid.draw(view, page);
  }

  /** Rebuilt only when the number of pages changes, because the player may be dragging an item over the tabs. */
  private drawTabs({ pages, maxPages }: StorageView): void {
    if (this.tabs.childElementCount !== maxPages) {
      this.tabs.replaceChildren(...Array.from({ length: maxPages }, (_, page) => this.makeTab(page)));
    }
    for (const [page, tab] of [...this.tabs.children].entries()) {
      const isLocked = page >= pages;
      tab.classList.toggle("active", page === this.page);
      tab.classList.toggle("locked", isLocked);
      (tab as HTMLElement).title = isLocked ? "Kapalı sayfa" : `${page + 1}. sayfa`;
    }
  }

  private makeTab(page: number): HTMLElement {
    const tab = appendEl("button", "gw-tab", null, ROMAN_NUMERALS[page] ?? String(page + 1));
    tab.onclick = () => this.turnTo(page);
    tab.ondragover = ({ dataTransfer }) => {
      const isItem = [ITEM_DRAG_TYPE, STORAGE_DRAG_TYPE].some((type) => dataTransfer?.types.includes(type));
      if (isItem && this.view && page < this.view.pages) this.turnTo(page);
    };
    return tab;
  }

  private turnTo(page: number): void {
    if (page === this.page) return;
    this.page = page;
    this.tooltip.hide();
    this.draw();
  }

  private drawLocked(): void {
    const { view, page, self, busy, locked } = this;
    if (!view || page < view.pages) return;
    const { pages, slotsPerPage, nextPagePrice: price } = view;
    const isPoor = price !== null && (self?.gold ?? 0) < price;
    const key = [page, pages, price, isPoor, busy].join();
    if (key === this.lockedKey) return;
    this.lockedKey = key;
    redrawFor(this.root, () => {
      locked.replaceChildren();
      if (price === null || page > pages) {
        appendEl("div", null, locked, "Önce önceki sayfayı aç.");
        return;
      }
      const cost = goldAmountText(price);
      appendEl("div", null, locked, `Bu sayfa kapalı. ${slotsPerPage} göz daha için ${cost}.`);
      const buy = appendEl("button", "gd-btn ok", locked, `Sayfayı Aç · ${cost}`);
      buy.disabled = isPoor || busy;
      if (isPoor) {
        buy.title = `Yeterli altının yok (${formatCount(price)} altın gerekir)`;
        appendEl("div", null, locked, "Üzerinde yeterli altın yok"); // phones show no titles, and no purse beside the depot
      }
      payOnClick(
        buy,
        () => this.askForPage(pages, slotsPerPage, cost),
        () => {
          this.lockedKey = "";
          this.drawLocked();
        },
      );
    });
  }

  private async askForPage(pages: number, slotsPerPage: number, cost: string): Promise<void> {
    const lines = [
      `${slotsPerPage} göz daha; hesabındaki bütün karakterler kullanır.`,
      { text: `Bedel: ${cost}`, danger: true },
    ];
    const agreed = await confirmDialog(this.host, `Deponun ${pages + 1}. sayfası açılsın mı?`, lines, "Aç");
    // The request names no page: after a late answer it would buy the next, dearer one.
    if (agreed && this.view?.pages === pages) this.handlers.buyPage();
  }
}
