import "#windows/merchant/merchant.css";
import "./market.css";
import { appendEl, setText } from "#platform/page/elements";
import { purseText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { MarketMine, MarketPage } from "#shared/protocol/economy/market";
import type { BagSlot } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { BoxPage } from "./box-page";
import type { MarketDesk } from "./market-row";
import { type SearchHandlers, SearchPage } from "./search-page";
import { type SellHandlers, SellPage } from "./sell-page";

const MARKET_TABS = { buy: "Satın Al", sell: "Sat", box: "Pazar Kutusu" };
export type MarketTab = keyof typeof MARKET_TABS;
const TAB_NAMES = Object.keys(MARKET_TABS) as MarketTab[];

export interface MarketHandlers extends SearchHandlers, SellHandlers {
  /** Without an id, collects everything. */
  collect(id?: number): void;
  /** Asks for the own listings and the box. */
  mine(): void;
}

/** Players sell to each other here, also while they are away. */
export class MarketWindow extends GameWindow {
  private readonly tabs = {} as Record<MarketTab, HTMLButtonElement>;
  private readonly pages = {} as Record<MarketTab, HTMLElement>;
  private readonly badge: HTMLElement;
  private readonly search: SearchPage;
  private readonly sell: SellPage;
  private readonly box: BoxPage;
  private readonly desk: MarketDesk;
  private shownTab: MarketTab = "buy";

  constructor(
    host: HTMLElement,
    map: MapInfo,
    tooltip: ItemTooltip,
    private readonly handlers: MarketHandlers,
  ) {
    super(host, "market", "Pazar", "interact");
    const tabs = appendEl("div", "gw-tabs", this.root);
    for (const tab of TAB_NAMES) {
      this.tabs[tab] = appendEl("button", `gw-tab tab-${tab}`, tabs, MARKET_TABS[tab]);
      this.tabs[tab].onclick = () => this.setTab(tab);
      this.pages[tab] = appendEl("div", `gw-page page-${tab}`, this.root);
    }
    this.badge = appendEl("span", "mk-badge", this.tabs.box);
    this.setBoxCount(0);
    this.desk = { root: this.root, map, tooltip, view: null };
    this.search = new SearchPage(this.pages.buy, this.desk, handlers);
    appendEl("div", "shop-gold", this.pages.buy.querySelector(".mk-foot"));
    this.sell = new SellPage(this.pages.sell, this.desk, handlers);
    this.box = new BoxPage(this.pages.box, this.desk, (id) => handlers.collect(id));
    this.markTab();
  }

  get tab(): MarketTab {
    return this.shownTab;
  }

  /** While the window is open this also asks for what the page shows. */
  setTab(tab: MarketTab): void {
    this.turnTo(tab);
    if (!this.isOpen) return;
    if (tab === "buy") this.search.searchAgain();
    else this.handlers.mine();
  }

  searchAgain(): void {
    this.search.searchAgain();
  }

  setView(view: SelfView): void {
    this.desk.view = view;
    this.sell.forgetGone();
    this.draw();
  }

  onPage(page: MarketPage): void {
    this.search.onPage(page);
    this.draw();
  }

  /** The server has refused a search. */
  onRefusal(): void {
    this.search.onRefusal();
  }

  onMine(mine: MarketMine): void {
    this.sell.onMine(mine);
    this.box.setBox(mine.box);
    this.setBoxCount(mine.box.length);
    this.draw();
  }

  setBoxCount(count: number): void {
    this.badge.textContent = String(count);
    this.badge.hidden = count <= 0;
  }

  /** Puts an item into the form for a sale, and turns to that page. */
  pick(item: BagSlot): void {
    this.sell.pick(item);
    if (item && this.shownTab !== "sell") this.setTab("sell");
  }

  protected override opened(): void {
    this.turnTo("buy");
  }

  override ask(): void {
    this.handlers.mine();
    if (this.shownTab === "buy") this.search.searchAgain();
  }

  protected override closed(): void {
    this.desk.tooltip.hide();
  }

  private turnTo(tab: MarketTab): void {
    this.shownTab = tab;
    this.markTab();
    this.draw();
  }

  private markTab(): void {
    for (const name of TAB_NAMES) {
      this.tabs[name].classList.toggle("active", name === this.shownTab);
      this.pages[name].hidden = name !== this.shownTab;
    }
  }

  protected override draw(): void {
    if (!this.isOpen) return;
    const goldText = purseText(this.desk.view?.gold ?? 0);
    for (const line of this.root.querySelectorAll(".shop-gold")) {
      setText(line, goldText);
    }
    ({ buy: this.search, sell: this.sell, box: this.box })[this.shownTab].draw();
  }
}
