import { appendEl } from "#platform/page/elements";
import { shareText } from "#shared/number-endings";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { MarketRules } from "#shared/protocol/catalogue/map-rules";
import type { MarketMine } from "#shared/protocol/economy/market";
import type { BagSlot, ItemInstance, ItemRef } from "#shared/protocol/items";
import { minutesLeftText } from "#shared/time-texts";
import { payOnClick } from "#ui/frame/pay-on-click";
import { redrawFor } from "#ui/frame/redraw";
import { makeTextField } from "#ui/frame/text-field";
import { acceptItemDrop } from "#ui/items/item-drag";
import { renderItemSlot } from "#ui/items/item-slot";
import { stackSplitHook } from "#ui/items/stack-split";
import { type ListingQuote, listingLabel, listingQuote, marketRulesOf, parsePrice } from "./market-model";
import { addListingName, addMarketRow, type MarketDesk } from "./market-row";

type OwnListing = MarketMine["listings"][number];

export interface SellHandlers {
  pick(ref: ItemRef): void;
  list(item: ItemInstance, quote: ListingQuote): unknown;
  cancel(listing: OwnListing): unknown;
}

/** One item of the bag with its price, beside what already stands in the market. */
export class SellPage {
  private readonly slot: HTMLElement;
  private readonly name: HTMLElement;
  private readonly price: HTMLInputElement;
  private readonly fee: HTMLElement;
  private readonly gain: HTMLElement;
  private readonly block: HTMLElement;
  private readonly list: HTMLButtonElement;
  private readonly listings: HTMLElement;
  private pickedUid: string | null = null;
  /** What the price was written for. Empty for a price that was written before an item was picked. */
  private pricedItem = "";
  private mine: MarketMine = { listings: [], box: [], max: 0 };
  private key = "";

  constructor(
    parent: HTMLElement,
    private readonly desk: MarketDesk,
    private readonly handlers: SellHandlers,
  ) {
    const form = appendEl("div", "mk-form", parent);
    appendEl("div", "mk-head", form, "Eşyayı pazara koy");
    this.slot = appendEl("div", "item-slot mk-slot", form);
    this.name = appendEl("div", "mk-pick-name", form);
    const priceRow = appendEl("label", "mk-price-row", form, "Fiyat (altın) ");
    this.price = makeTextField({
      className: "mk-price",
      inputMode: "numeric",
      maxLength: 15,
      placeholder: "0",
      oninput: () => {
        this.pricedItem = lookOf(this.picked());
        this.drawForm();
      },
    });
    priceRow.append(this.price);
    this.fee = appendEl("div", "mk-fee", form);
    this.gain = appendEl("div", "mk-gain", form);
    this.block = appendEl("div", "mk-block", form);
    this.list = appendEl("button", "primary mk-list", form, "Pazara Koy");
    payOnClick(
      this.list,
      () => this.offer(),
      () => this.drawForm(),
    );
    appendEl("div", "shop-gold", form);
    const { feePercent, taxPercent, hours } = marketRulesOf(desk.map);
    const note =
      `İlan ücreti fiyatın ${shareText(feePercent)} (en az 1 altın), şimdi ödenir ve iade edilmez. ` +
      `Satışta %${taxPercent} vergi kesilir. İlan ${hours} saat kalır.`;
    appendEl("div", "mk-note", form, note);
    this.listings = appendEl("div", "mk-mine", parent);

    desk.tooltip.attach(
      this.slot,
      () => this.picked(),
      () => desk.view,
    );
    this.slot.addEventListener("contextmenu", () => this.pick(null));
    acceptItemDrop(this.slot, async (ref, shift) => {
      const part = await stackSplitHook.resolve(ref, shift);
      if (part) handlers.pick(part);
    });
  }

  /** Keeps the price only for an equal item, such as the next stack of the same size. */
  pick(item: BagSlot): void {
    this.pickedUid = item?.uid ?? null;
    if (item) {
      if (this.pricedItem && this.pricedItem !== lookOf(item)) this.price.value = "";
      this.pricedItem = lookOf(item);
    }
    this.drawForm();
  }

  onMine(mine: MarketMine): void {
    this.mine = mine;
  }

  /** Forgets the chosen item if it has left the bag. */
  forgetGone(): void {
    if (!this.picked()) this.pickedUid = null;
  }

  draw(): void {
    this.drawForm();
    const { listings, max } = this.mine;
    const key = JSON.stringify([listings, max]);
    if (key === this.key) return;
    this.key = key;
    redrawFor(this.desk.root, () => this.renderMine());
  }

  private picked(): ItemInstance | null {
    const { pickedUid } = this;
    return (pickedUid && this.desk.view?.inventory.find((item) => item?.uid === pickedUid)) || null;
  }

  /** The server may allow this player more listings than others, or fewer. */
  private rules(): MarketRules {
    const rules = marketRulesOf(this.desk.map);
    return { ...rules, maxListings: this.mine.max || rules.maxListings };
  }

  private quote(): ListingQuote {
    const rules = this.rules();
    const price = parsePrice(this.price.value, rules.maxPrice);
    return listingQuote(price, rules, this.desk.view?.gold ?? 0, this.mine.listings.length);
  }

  private offer(): unknown {
    const item = this.picked();
    const quote = this.quote();
    return item && !quote.blocker ? this.handlers.list(item, quote) : undefined;
  }

  private drawForm(): void {
    const { map } = this.desk;
    const { feePercent, taxPercent } = marketRulesOf(map);
    const item = this.picked();
    const { price, fee, tax, proceeds, blocker } = this.quote();
    renderItemSlot(this.slot, item, map);
    this.name.textContent = item ? listingLabel(item, map.items) : "Eşyayı buraya sürükle ya da envanterde sağ tıkla";
    this.name.classList.toggle("empty", !item);
    this.fee.textContent =
      price > 0
        ? `İlan ücreti (%${feePercent}): ${goldAmountText(fee)} (iade edilmez)`
        : `İlan ücreti: fiyatın ${shareText(feePercent)}`;
    this.gain.textContent =
      price > 0
        ? `Satılırsa eline geçecek: ${goldAmountText(proceeds)} (%${taxPercent} vergi: ${formatCount(tax)})`
        : `Satış vergisi: fiyatın ${shareText(taxPercent)}`;
    const block = item ? (this.price.value.trim() === "" ? "Bir fiyat yaz" : (blocker ?? "")) : "";
    this.block.textContent = block;
    this.block.hidden = block === "";
    this.list.disabled = !item || blocker !== null;
  }

  private renderMine(): void {
    const { desk, listings: list } = this;
    const { listings } = this.mine;
    desk.tooltip.hide();
    list.replaceChildren();
    appendEl("div", "mk-head", list, `İlanların (${listings.length}/${this.rules().maxListings})`);
    if (listings.length === 0) appendEl("div", "mk-empty", list, "Aktif ilanın yok.");
    for (const listing of listings) this.addListing(listing);
  }

  private addListing(listing: OwnListing): void {
    const { item, price, leftMs } = listing;
    const { row, icon } = addMarketRow(this.listings, this.desk, listing);
    const main = appendEl("div", "mk-main", row);
    addListingName(main, icon, item, this.desk);
    appendEl("div", "mk-sub", main, `${goldAmountText(price)} · ${minutesLeftText(leftMs)}`);
    const cancel = appendEl("button", "mk-act", row, "İptal");
    payOnClick(
      cancel,
      () => this.handlers.cancel(listing),
      () => {
        this.key = "";
        this.draw();
      },
    );
  }
}

/** Equal for items that only their ids tell apart. */
function lookOf(item: BagSlot): string {
  return item ? JSON.stringify({ ...item, uid: "" }) : "";
}
