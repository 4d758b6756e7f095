import { appendEl } from "#platform/page/elements";
import { countItem } from "#shared/items/bag";
import { FULL_BONUSES } from "#shared/items/bonus-text";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, MaterialKind } from "#shared/protocol/items";
import { ignoreClicksWhenMoved } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { describeItem } from "#ui/items/item-description";
import { type SmithMaterial, type SmithState, smithMaterial } from "./smith-model";

const MATERIALS: readonly MaterialKind[] = ["enchant_add", "enchant_change", "transfer"];

export interface EnchantHandlers {
  /** May return a promise that settles once the player has answered the last question. */
  enchantAdd(): unknown;
  enchantChange(): unknown;
  transfer(): void;
}

/** The enchantments of the piece, and the ways to more or better ones. */
export class EnchantPage {
  private readonly head: HTMLElement;
  private readonly list: HTMLElement;
  private readonly info: HTMLElement;
  private readonly add: HTMLButtonElement;
  private readonly change: HTMLButtonElement;
  private readonly transfer: HTMLButtonElement;
  private readonly materials: SmithMaterial[];
  private listKey = "";

  constructor(
    private readonly page: HTMLElement,
    private readonly map: MapInfo,
    handlers: EnchantHandlers,
    redraw: () => void,
  ) {
    this.materials = MATERIALS.map((kind) => smithMaterial(map, kind));
    this.head = appendEl("div", "smith-bonus-head", page);
    this.list = appendEl("div", "smith-bonus-list", page);
    this.info = appendEl("div", "smith-enchant-info", page);
    const buttons = appendEl("div", "smith-enchant-buttons", page);
    this.add = appendEl("button", "primary btn-enchant-add", buttons, "Efsun Ekle");
    this.change = appendEl("button", "btn-enchant-change", buttons, "Efsunları Yenile");
    this.transfer = appendEl("button", "btn-transfer", buttons, "Efsun Aktar…");
    payOnClick(this.add, () => handlers.enchantAdd(), redraw);
    payOnClick(this.change, () => handlers.enchantChange(), redraw);
    this.transfer.onclick = () => handlers.transfer();
  }

  draw({ view, item, busy, isPending }: SmithState): void {
    // The player looks at each result first: impatient clicks on the last one must not draw it anew.
    ignoreClicksWhenMoved(this.page, String(busy || isPending("enchantChange")), item?.uid);
    const count = item?.bonuses.length ?? 0;
    const isFull = count >= FULL_BONUSES;
    this.head.textContent = item ? `Efsunlar ${count}/${FULL_BONUSES}` : "";
    this.head.classList.toggle("five", isFull);
    this.drawBonuses(item);

    const owned = this.materials.map(({ itemId }) => countItem(view.inventory, itemId));
    const stock = this.materials.map(({ name }, index) => `${name}: ${owned[index]}`).join(" · ");
    const odds = isFull ? "Bütün efsun yuvaları dolu" : `Efsun ekleme şansı: %${this.map.enchantAdd[count] ?? 0}`;
    this.info.textContent = item ? `${odds}\n${stock}` : stock;

    const [adds = 0, changes = 0, transfers = 0] = owned;
    this.add.disabled = !item || isFull || adds === 0 || busy || isPending("enchantAdd");
    this.change.disabled = !item || count === 0 || changes === 0 || busy || isPending("enchantChange");
    this.transfer.disabled = transfers === 0 || busy || isPending("transfer");
  }

  private drawBonuses(item: BagSlot): void {
    const key = JSON.stringify(item?.bonuses);
    if (key === this.listKey) return;
    this.listKey = key;
    this.list.replaceChildren();
    const bonuses = item ? describeItem(item, this.map, null).bonuses : [];
    for (const { name, value } of bonuses) appendEl("div", "smith-bonus", this.list, `${name} ${value}`);
    if (item && bonuses.length === 0) appendEl("div", "smith-bonus empty", this.list, "Efsun yok");
  }
}
