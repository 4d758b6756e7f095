import "./shop.css";
import { appendEl, makeElement, setText } from "#platform/page/elements";
import { serverNow } from "#platform/server/server-clock";
import { COSMETIC_SHOP_CATEGORY_LABELS } from "#shared/character/cosmetics";
import { PREMIUM_PASS_ID } from "#shared/economy/season-pass";
import { formatCount } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PremiumProduct, ShopCategory } from "#shared/protocol/catalogue/shop";
import type { VipStatus } from "#shared/protocol/self-view";
import { GameWindow } from "#ui/frame/game-window";
import { payOnClick } from "#ui/frame/pay-on-click";
import { redrawFor } from "#ui/frame/redraw";
import { makeItemIcon, SPECIAL_ICONS } from "#ui/items/item-icon";
import { cosmeticPreview } from "./cosmetic-preview";
import { SHOP } from "./shop-entry";
import {
  categoryOf,
  isProductComingSoon,
  productAbout,
  productBlocker,
  shopCategoriesPresent,
  VIP_PRODUCT_ID,
  vipStatusText,
} from "./shop-model";

const NOTE =
  "Buradaki her şey yalnız görünüş ve kolaylıktır, güç satılmaz. VIP dışındaki her şeyi Minik'te malzemeyle de " +
  "üretebilirsin. Mağazadan alınan her şey 🎁 hediyedir: satılamaz, takas edilemez, pazara konamaz. Ejder Parası " +
  "hesabındaki bütün karakterlerde ortaktır.";

/** A page of another part, such as the fortune wheel. */
export interface ShopExtraPanel {
  id: string;
  label: string;
  el: HTMLElement;
  /** Has a tab of its own. */
  tab: boolean;
  /** Called when the panel becomes visible or hidden: by its tab, or with the whole shop. */
  onShow(shown: boolean): void;
}

/** Looks and comforts for Ejder Parası. */
export class PremiumShopWindow extends GameWindow {
  private readonly balanceText: HTMLElement;
  private readonly vipBox: HTMLElement;
  private readonly note: HTMLElement;
  private readonly tabs: HTMLElement;
  private readonly list: HTMLElement;
  private readonly extras = new Map<string, ShopExtraPanel>();
  private shown: ShopExtraPanel | null = null;
  private category: ShopCategory;
  private buttons: { button: HTMLButtonElement; product: PremiumProduct }[] = [];
  private listed: ShopCategory | null = null;
  private tabsKey = "";
  private balance = 0;
  private vip: VipStatus | undefined;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly products: readonly PremiumProduct[],
    /** May return a promise that settles once the player has answered the question. */
    private readonly buy: (product: PremiumProduct) => unknown,
  ) {
    super(host, "premium-shop", SHOP.name, "shop");
    this.balanceText = appendEl("span", "ps-balance-text", appendEl("div", "ps-balance", this.root));
    this.vipBox = appendEl("div", "ps-vip", this.root);
    this.note = appendEl("div", "ps-note", this.root, NOTE);
    this.tabs = appendEl("div", "ps-tabs", this.root);
    this.list = appendEl("div", "ps-list", this.root);
    this.category = shopCategoriesPresent(products)[0] ?? "diger";
  }

  /** Id of the page that stands in place of the products. */
  get shownExtra(): string | null {
    return this.shown?.id ?? null;
  }

  addExtra(panel: ShopExtraPanel): void {
    this.extras.get(panel.id)?.el.remove();
    this.extras.set(panel.id, panel);
    panel.el.classList.add("ps-extra-panel");
    panel.el.hidden = true;
    this.root.append(panel.el);
    this.tabsKey = "";
    this.draw();
  }

  /** Opens the shop when it is closed; null returns to the products. */
  openExtra(id: string | null): void {
    const next = (id !== null && this.extras.get(id)) || null;
    const last = this.shown;
    this.shown = next;
    if (!this.isOpen) {
      if (next) this.open();
      return;
    }
    this.draw();
    if (next === last) return;
    last?.onShow(false);
    next?.onShow(true);
  }

  setBalance(amount: number): void {
    this.balance = amount;
    this.draw();
  }

  setVip(vip: VipStatus | undefined): void {
    this.vip = vip;
    this.draw();
  }

  override ask(): void {
    this.shown?.onShow(true);
  }

  protected override closed(): void {
    this.shown?.onShow(false);
  }

  protected override draw(): void {
    if (!this.isOpen) return;
    const { shown, vip } = this;
    setText(this.balanceText, `Ejder Paran: ${formatCount(this.balance)}`);
    setText(this.vipBox, vipStatusText(vip, serverNow()));
    this.vipBox.classList.toggle("on", vip?.active === true);
    this.drawTabs();
    for (const panel of this.extras.values()) panel.el.hidden = panel !== shown;
    for (const el of [this.vipBox, this.note, this.list]) el.hidden = shown !== null;
    this.root.classList.toggle("ps-extra", shown !== null);
    this.root.dataset.extra = shown?.id ?? "";
    this.drawProducts(shown ? null : this.category);
    for (const { button, product } of this.buttons) {
      const blocker = productBlocker(product, this.balance);
      button.disabled = blocker !== null;
      button.title = isProductComingSoon(product) ? "" : (blocker ?? "");
    }
  }

  private drawTabs(): void {
    const { tabs, shown, category } = this;
    const key = `${shown?.id}|${category}`;
    if (key === this.tabsKey) return;
    this.tabsKey = key;
    redrawFor(this.root, () => {
      tabs.replaceChildren();
      for (const name of shopCategoriesPresent(this.products)) {
        const label = COSMETIC_SHOP_CATEGORY_LABELS[name];
        const tab = appendEl("button", !shown && name === category ? "ps-tab on" : "ps-tab", tabs, label);
        tab.dataset.category = name;
        tab.onclick = () => this.choose(name);
      }
      for (const panel of this.extras.values()) {
        if (!panel.tab) continue;
        const tab = appendEl("button", `ps-tab ps-tab-extra${panel === shown ? " on" : ""}`, tabs, panel.label);
        tab.dataset.extra = panel.id;
        tab.onclick = () => this.openExtra(panel.id);
      }
      tabs.hidden = tabs.childElementCount < 2;
    });
  }

  private choose(category: ShopCategory): void {
    this.category = category;
    this.openExtra(null);
  }

  /** Redraws only for another category, because the animated previews would start again. */
  private drawProducts(category: ShopCategory | null): void {
    if (category === this.listed) return;
    this.listed = category;
    this.list.replaceChildren();
    this.buttons = this.products
      .filter((product) => categoryOf(product) === category)
      .map((product) => ({ product, button: this.addProduct(product) }));
    this.list.scrollTop = 0;
  }

  private addProduct(product: PremiumProduct): HTMLButtonElement {
    const isSoon = isProductComingSoon(product);
    const item = appendEl("div", isSoon ? "ps-item soon" : "ps-item", this.list);
    item.dataset.product = product.id;
    item.append(this.makePicture(product));
    const text = appendEl("div", "ps-text", item);
    appendEl("b", null, text, product.name);
    appendEl("small", null, text, productAbout(product));
    const buy = appendEl("button", "primary ps-buy", item, isSoon ? "Yakında" : `${formatCount(product.price)} EP`);
    payOnClick(
      buy,
      () => this.buy(product),
      () => this.draw(),
    );
    return buy;
  }

  private makePicture({ id, itemId }: PremiumProduct): HTMLElement {
    const model = itemId && ownEntry(this.map.items, itemId)?.model;
    const preview = model ? cosmeticPreview(model, this.map.cosmeticTitles) : null;
    if (preview) return makeElement("div", { className: "ps-preview" }, preview);
    const slot = appendEl("div", "item-slot filled r-material");
    if (itemId) slot.append(makeItemIcon(this.map, itemId));
    else if (id === VIP_PRODUCT_ID) slot.append(makeSpecialIcon(SPECIAL_ICONS.vip, "👑"));
    else if (id === PREMIUM_PASS_ID) slot.append(makeSpecialIcon(SPECIAL_ICONS.pass, "🔥"));
    else appendEl("span", "slot-glyph", slot, "🥚");
    return slot;
  }
}

/** The sign stands in for a missing picture. */
function makeSpecialIcon(src: string, sign: string): HTMLElement {
  const icon = makeElement("img", { className: "slot-icon", alt: "", draggable: false });
  icon.onerror = () => icon.replaceWith(appendEl("span", "slot-glyph", null, sign));
  icon.src = src;
  return icon;
}
