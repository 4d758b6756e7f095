import { appendEl } from "#platform/page/elements";
import { CLASS_NAMES } from "#shared/character/classes";
import { clamp } from "#shared/clamp";
import { DEFAULT_MARKET_FILTER, ITEM_CATEGORY_LABELS, MARKET_SORT_LABELS } from "#shared/economy/market-rules";
import { goldAmountText } from "#shared/number-texts";
import type { MarketListing, MarketPage, MarketQuery } from "#shared/protocol/economy/market";
import { minutesLeftText } from "#shared/time-texts";
import { payOnClick } from "#ui/frame/pay-on-click";
import { redrawFor } from "#ui/frame/redraw";
import { isEnter, makeTextField } from "#ui/frame/text-field";
import { addListingName, addMarketRow, type MarketDesk } from "./market-row";

const CATEGORIES = { "": "Tür: hepsi", ...ITEM_CATEGORY_LABELS };
const CLASSES = { "": "Sınıf: hepsi", ...CLASS_NAMES };
const { minLevel: LOWEST, maxLevel: HIGHEST } = DEFAULT_MARKET_FILTER;

export interface SearchHandlers {
  search(query: MarketQuery): void;
  buy(listing: MarketListing): unknown;
}

/** What others sell, a page at a time. */
export class SearchPage {
  private readonly text: HTMLInputElement;
  private readonly category: HTMLSelectElement;
  private readonly cls: HTMLSelectElement;
  private readonly min: HTMLInputElement;
  private readonly max: HTMLInputElement;
  private readonly sort: HTMLSelectElement;
  private readonly rows: HTMLElement;
  private readonly pager: HTMLElement;
  private readonly prev: HTMLButtonElement;
  private readonly next: HTMLButtonElement;
  private page: MarketPage | null = null;
  /** The last search; the fields may have been changed since. */
  private asked: MarketQuery | null = null;
  /** The search that found the shown page. */
  private answered: MarketQuery | null = null;
  private key = "";

  constructor(
    parent: HTMLElement,
    private readonly desk: MarketDesk,
    private readonly handlers: SearchHandlers,
  ) {
    const filters = appendEl("div", "mk-filters", parent);
    this.text = this.addField(filters, "mk-text", "Eşya adı ara…", 24);
    this.category = this.makeSelect(filters, "mk-category", CATEGORIES, "Tür");
    this.cls = this.makeSelect(filters, "mk-cls", CLASSES, "Sınıf");
    const level = appendEl("span", "mk-level", filters, "Sv ");
    this.min = this.addField(level, "mk-lv mk-lv-min", String(LOWEST), 3);
    level.append("–");
    this.max = this.addField(level, "mk-lv mk-lv-max", "99", 3);
    for (const field of [this.min, this.max]) field.inputMode = "numeric";
    this.min.ariaLabel = "En düşük seviye";
    this.max.ariaLabel = "En yüksek seviye";
    this.sort = this.makeSelect(filters, "mk-sort", MARKET_SORT_LABELS, "Sıralama");
    appendEl("button", "mk-search", filters, "Ara").onclick = () => this.search();

    this.rows = appendEl("div", "mk-rows", parent);
    const foot = appendEl("div", "mk-foot", parent);
    this.prev = this.addPager(foot, "mk-prev", "‹", "Önceki sayfa", -1);
    this.pager = appendEl("span", "mk-pager", foot);
    this.next = this.addPager(foot, "mk-next", "›", "Sonraki sayfa", 1);
  }

  /** Searches with the present values of the fields. */
  private search(): void {
    this.ask(this.readQuery());
  }

  /**
   * Repeats the last search: the same page, or `step` pages further. Counts from the page that was asked for last, which
   * may not be shown yet.
   */
  searchAgain(step = 0): void {
    const { page, asked } = this;
    const last = page ? page.pages - 1 : 0;
    this.ask(asked ? { ...asked, page: clamp(Math.min(asked.page, last) + step, 0, last) } : this.readQuery());
  }

  private ask(query: MarketQuery): void {
    this.asked = query;
    this.handlers.search(query);
  }

  onPage(page: MarketPage): void {
    this.page = page;
    this.answered = this.asked && { ...this.asked, page: page.page };
  }

  /** The shown page stays, so the next press on an arrow counts from there. */
  onRefusal(): void {
    this.asked = this.answered;
  }

  draw(): void {
    const { view } = this.desk;
    const key = JSON.stringify([this.page, view?.name, view?.gold]);
    if (key === this.key) return;
    this.key = key;
    redrawFor(this.desk.root, () => this.renderRows());
  }

  private readQuery(): MarketQuery {
    const minLevel = typedLevel(this.min, LOWEST);
    return {
      text: this.text.value.trim(),
      category: this.category.value as MarketQuery["category"],
      cls: this.cls.value as MarketQuery["cls"],
      minLevel,
      maxLevel: Math.max(minLevel, typedLevel(this.max, HIGHEST)),
      sort: this.sort.value as MarketQuery["sort"],
      page: 0,
    };
  }

  private renderRows(): void {
    const { page, desk } = this;
    desk.tooltip.hide();
    this.rows.replaceChildren();
    this.prev.disabled = !page || page.page <= 0;
    this.next.disabled = !page || page.page >= page.pages - 1;
    this.pager.textContent = page ? `${page.page + 1} / ${page.pages} · ${page.total} ilan` : "";
    if (!page) appendEl("div", "mk-empty", this.rows, "İlanlar yükleniyor…");
    else if (page.rows.length === 0) appendEl("div", "mk-empty", this.rows, "Bu aramaya uyan ilan yok.");
    for (const listing of page?.rows ?? []) this.addRow(listing);
  }

  private addRow(listing: MarketListing): void {
    const { item, seller, price, leftMs } = listing;
    const { view } = this.desk;
    const isOwn = seller === view?.name;
    const isPoor = !isOwn && (view?.gold ?? 0) < price;
    const { row, icon } = addMarketRow(this.rows, this.desk, listing, isPoor ? " poor" : "");
    addListingName(row, icon, item, this.desk);
    appendEl("span", "mk-mid", row, seller);
    appendEl("span", "mk-time", row, minutesLeftText(leftMs));
    appendEl("span", "shop-price", row, goldAmountText(price));
    const buy = appendEl("button", "primary shop-buy mk-act", row, isOwn ? "Senin" : "Satın Al");
    buy.disabled = isOwn || isPoor;
    payOnClick(
      buy,
      () => this.handlers.buy(listing),
      () => this.redraw(),
    );
  }

  private redraw(): void {
    this.key = "";
    this.draw();
  }

  private addField(parent: HTMLElement, className: string, placeholder: string, maxLength: number): HTMLInputElement {
    const field = makeTextField({ className, placeholder, maxLength });
    field.addEventListener("keydown", (event) => {
      if (isEnter(event)) this.search();
    });
    parent.append(field);
    return field;
  }

  private makeSelect(
    parent: HTMLElement,
    className: string,
    labels: Record<string, string>,
    name: string,
  ): HTMLSelectElement {
    const select = appendEl("select", `mk-select ${className}`, parent);
    select.ariaLabel = name;
    for (const [value, label] of Object.entries(labels)) appendEl("option", null, select, label).value = value;
    select.onchange = () => this.search();
    return select;
  }

  private addPager(
    parent: HTMLElement,
    className: string,
    label: string,
    title: string,
    step: number,
  ): HTMLButtonElement {
    const button = appendEl("button", className, parent, label);
    button.title = title;
    button.onclick = () => this.searchAgain(step);
    return button;
  }
}

/** What isn't a number counts as an empty field. */
function typedLevel({ value }: HTMLInputElement, otherwise: number): number {
  const level = value.trim() === "" ? Number.NaN : Math.floor(Number(value));
  return Number.isFinite(level) && level >= LOWEST ? Math.min(HIGHEST, level) : otherwise;
}
