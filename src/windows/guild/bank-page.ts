import { appendEl } from "#platform/page/elements";
import type { Send } from "#platform/server/room-link";
import { isValuableItem } from "#shared/items/item-disposal";
import { isTransferable } from "#shared/items/item-state";
import { goldAmountText } from "#shared/number-texts";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { GuildView } from "#shared/protocol/social/guild";
import { confirmDialog } from "#ui/frame/dialogs";
import { onPress } from "#ui/frame/on-press";
import { makeGoldField, typedGold } from "#ui/frame/text-field";
import { bulkLabel } from "#ui/items/bulk-label";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { addButton } from "./guild-rows";
import { guildWithdrawLimitText } from "./guild-texts";

/** Gold and goods that the members share. */
export class BankPage {
  private readonly gold = makeGoldField();
  /** Ids of the stored and of the own items, by slot. Gaps stay: else a second click would take the next item. */
  private places: number[] = [];
  private bagPlaces: string[] = [];

  constructor(
    private readonly host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly send: Send,
  ) {}

  /** The bank opens without gaps the next time. */
  closed(): void {
    this.places = [];
    this.bagPlaces = [];
  }

  draw(page: HTMLElement, { bankGold, bank, bankSlots, dailyLeft }: GuildView, self: SelfView | null): void {
    const { send } = this;
    const row = appendEl("div", "gd-row", page);
    appendEl("span", "gd-grow gd-bank-gold", row, `Kasa: ${goldAmountText(bankGold)}`);
    row.append(this.gold);
    addButton(row, "Yatır", () => this.sendGold("guildDeposit"), "ok");
    addButton(row, "Çek", () => this.sendGold("guildWithdraw"));
    appendEl("div", "gd-note", page, guildWithdrawLimitText(dailyLeft));

    appendEl("div", "gd-h", page, `Kasa eşyaları (${bank.length}/${bankSlots}) — almak için tıkla`);
    const stored = appendEl("div", "gd-grid", page);
    const entries = keepPlaces(
      this.places,
      new Map(bank.slice(0, bankSlots).map((entry) => [entry.id, entry])),
      bankSlots,
    );
    for (let place = 0; place < bankSlots; place++) {
      const entry = entries[place];
      this.addSlot(stored, self, entry?.item ?? null, () => {
        if (entry) send("guildWithdraw", { id: entry.id });
      });
    }

    appendEl("div", "gd-h", page, "Envanterin — kasaya koymak için tıkla (hediye eşyalar konamaz)");
    const bag = appendEl("div", "gd-grid gd-bag", page);
    const inventory = self?.inventory ?? [];
    const things = new Map(inventory.flatMap((item) => (item ? [[item.uid, item]] : [])));
    for (const item of keepPlaces(this.bagPlaces, things, inventory.length)) {
      const slot = this.addSlot(bag, self, item ?? null, () => {
        if (item) void this.deposit(item);
      });
      slot.classList.toggle("gift", item !== undefined && !isTransferable(item));
    }
  }

  /** Asks before valuable items: any member can take them, and on phones a tap is also how to look at an item. */
  private async deposit(item: ItemInstance): Promise<void> {
    const def = ownEntry(this.map.items, item.itemId);
    if (isTransferable(item) && isValuableItem(item, def)) {
      const question = `${bulkLabel(item, def)} lonca kasasına konsun mu?`;
      if (!(await confirmDialog(this.host, question, ["Oradan her üye alabilir."], "Kasaya Koy"))) return;
    }
    this.send("guildDeposit", { uid: item.uid });
  }

  private sendGold(type: "guildDeposit" | "guildWithdraw"): void {
    const gold = typedGold(this.gold);
    if (gold > 0) this.send(type, { gold });
  }

  private addSlot(
    parent: HTMLElement,
    self: SelfView | null,
    item: ItemInstance | null,
    press: () => void,
  ): HTMLElement {
    const slot = appendEl("div", "item-slot gd-slot", parent);
    renderItemSlot(slot, item, this.map);
    if (!item) return slot;
    this.tooltip.attach(
      slot,
      () => item,
      () => self,
    );
    onPress(slot, () => {
      this.tooltip.hide();
      press();
    });
    return slot;
  }
}

/** The things by slot. A new one fills a gap only when there is no room behind the last. */
function keepPlaces<Id, Thing>(places: Id[], things: ReadonlyMap<Id, Thing>, slots: number): (Thing | undefined)[] {
  for (const id of things.keys()) {
    if (places.includes(id)) continue;
    const gap = places.length < slots ? places.length : places.findIndex((known) => !things.has(known));
    places[gap] = id;
  }
  return places.map((id) => things.get(id));
}
