import "./merchant.css";
import { appendEl, setText } from "#platform/page/elements";
import { goldAmountText, purseText } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import { makeTextField } from "#ui/frame/text-field";
import { acceptItemDrop } from "#ui/items/item-drag";
import { makeItemIcon } from "#ui/items/item-icon";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { clampMerchantQty, fitsMerchantLevel, MERCHANT_MAX_QTY, type MerchantRow, merchantRows } from "./merchant-rows";

const MERCHANT_TABS = { buy: "Al", sell: "Sat" };
export type MerchantTab = keyof typeof MERCHANT_TABS;

const JUNK_TITLE =
  "Sıradan (beyaz), artısız ve efsunsuz ekipmanları tek seferde satar. Kilitli, hediye ve kuşanılmış eşyalara dokunmaz; önce sorulur.";

export interface MerchantState {
  view: SelfView;
  /** A result is being revealed. */
  busy: boolean;
}

export interface MerchantHandlers {
  buy(itemId: string, qty: number): void;
  /** `ask` for a quantity first. */
  sell(ref: ItemRef, ask: boolean): void;
  sellJunk(): void;
}

interface Offer extends MerchantRow {
  el: HTMLElement;
  /** Only for what comes in stacks. */
  qty: HTMLInputElement | null;
  buy: HTMLButtonElement;
}

/** Sells for gold, and takes what the player wants to be rid of. */
export class MerchantWindow extends GameWindow {
  private readonly tabs = {} as Record<MerchantTab, HTMLButtonElement>;
  private readonly pages = {} as Record<MerchantTab, HTMLElement>;
  private readonly gold: HTMLElement[];
  private offers: Offer[] = [];
  private state: MerchantState | null = null;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly handlers: MerchantHandlers,
  ) {
    super(host, "merchant", "Satıcı", "interact");
    const tabs = appendEl("div", "gw-tabs", this.root);
    for (const tab of Object.keys(MERCHANT_TABS) as MerchantTab[]) {
      this.tabs[tab] = appendEl("button", `gw-tab tab-${tab}`, tabs, MERCHANT_TABS[tab]);
      this.tabs[tab].onclick = () => this.setTab(tab);
      this.pages[tab] = appendEl("div", `gw-page page-${tab}`, this.root);
    }
    const { buy, sell } = this.pages;
    this.gold = [buy, sell].map((page) => appendEl("div", "shop-gold", page));
    const list = appendEl("div", "shop-list", buy);
    this.buildLater(() => {
      this.offers = merchantRows(map).map((row) => this.addOffer(list, row));
    });
    const buyNote = "Satmak için eşyayı bu pencereye sürükle ya da envanterde sağ tıkla.";
    appendEl("div", "shop-sell-note shop-buy-note", buy, buyNote);
    this.fillSellPage(sell);
    acceptItemDrop(this.root, (ref, shift) => handlers.sell(ref, shift));
    this.setTab("buy");
  }

  setTab(tab: MerchantTab): void {
    for (const name of Object.keys(MERCHANT_TABS) as MerchantTab[]) {
      this.tabs[name].classList.toggle("active", name === tab);
      this.pages[name].hidden = name !== tab;
    }
    this.draw();
  }

  render(state: MerchantState): void {
    this.state = state;
    this.draw();
  }

  private fillSellPage(page: HTMLElement): void {
    appendEl("div", "shop-sell", page, "Satmak için eşyayı buraya sürükle ya da envanterde sağ tıkla");
    const junk = appendEl("button", "shop-junk", page, "Çöpleri Sat");
    junk.title = JUNK_TITLE;
    junk.onclick = () => this.handlers.sellJunk();
    const value = `Satış değeri: eşyanın fiyatı ÷ ${this.map.rules.sellDivisor} (adet başına, aşağı yuvarlanır).`;
    appendEl("div", "shop-sell-note", page, `${value} Shift basılı sürüklersen kaç adet satılacağı sorulur.`);
  }

  private addOffer(list: HTMLElement, row: MerchantRow): Offer {
    const { itemId, def, price } = row;
    const el = appendEl("div", "shop-row", list);
    el.dataset.item = itemId;
    appendEl("span", "shop-glyph", el).append(makeItemIcon(this.map, itemId));
    const name = appendEl("span", "shop-name", el, def.name);
    const sample: ItemInstance = {
      uid: `shop:${itemId}`,
      itemId,
      qty: 1,
      plus: 0,
      rarity: def.slot === "material" ? null : "common",
      bonuses: [],
    };
    this.tooltip.attach(name, () => sample);
    appendEl("span", "shop-price", el, goldAmountText(price));
    const qty = def.stackable ? this.makeQtyField(def.name) : null;
    el.append(qty ?? appendEl("span", "shop-qty-none"));
    const buy = appendEl("button", "primary shop-buy", el, "Al");
    buy.onclick = ({ detail }) => {
      const count = wantedQty(qty);
      // Single potions are bought one after the other. A second sword or a second lot is a slip.
      const isSlip = detail === 2 && (qty === null || count > 1);
      if (!isSlip) this.handlers.buy(itemId, count);
    };
    return { ...row, el, qty, buy };
  }

  private makeQtyField(name: string): HTMLInputElement {
    const max = String(MERCHANT_MAX_QTY);
    const about = { className: "shop-qty", type: "number", inputMode: "numeric", min: "1", max, value: "1" };
    const field = makeTextField(about);
    field.ariaLabel = `${name}: kaç adet`;
    field.oninput = () => this.draw();
    field.onchange = () => {
      field.value = String(clampMerchantQty(field.value));
    };
    return field;
  }

  protected override draw(): void {
    if (!this.state || !this.isOpen) return;
    const { view, busy } = this.state;
    const goldText = purseText(view.gold);
    for (const line of this.gold) setText(line, goldText);
    for (const { el, def, price, qty, buy } of this.offers) {
      const isShown = def.slot === "material" || fitsMerchantLevel(def, view);
      if (el.hidden === isShown) el.hidden = !isShown;
      const isOut = busy || view.gold < price * wantedQty(qty);
      if (buy.disabled !== isOut) buy.disabled = isOut;
    }
  }
}

function wantedQty(field: HTMLInputElement | null): number {
  return field ? clampMerchantQty(field.value) : 1;
}
