import "./pets.css";
import { appendEl } from "#platform/page/elements";
import { serverNow } from "#platform/server/server-clock";
import { petMaxLevel } from "#shared/character/pets";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { PetGearSlot } from "#shared/protocol/words";
import { GameWindow } from "#ui/frame/game-window";
import { onPress } from "#ui/frame/on-press";
import { payOnClick } from "#ui/frame/pay-on-click";
import { isEnter, makeTextField } from "#ui/frame/text-field";
import { acceptItemDrop } from "#ui/items/item-drag";
import { renderItemSlot } from "#ui/items/item-slot";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { setTouchMenu } from "#ui/items/touch/touch-items";
import { PETS } from "./pet-entry";
import { cheapestPetFood, PET_INFO_TEXT, type PetCard, type PetRow, petListModel } from "./pet-model";

const MAX_NAME = 16;

export interface PetHandlers {
  summon(uid: string): void;
  dismiss(): void;
  feed(uid: string, food: ItemInstance): void;
  rename(uid: string, name: string): void;
  /** May return a promise that settles once the player has answered the question. */
  release(pet: Pick<PetCard, "uid" | "name" | "level">): unknown;
  unequip(uid: string, slot: PetGearSlot): void;
  drop(uid: string, slot: PetGearSlot, ref: ItemRef): void;
}

/** The own animals, and a card of the one that is looked at. */
export class PetWindow extends GameWindow {
  private readonly count: HTMLElement;
  private readonly list: HTMLElement;
  private readonly card: HTMLElement;
  private view: SelfView | null = null;
  private chosen: string | null = null;
  /** The field for a new name is open. Nothing is redrawn meanwhile, so that the typed text stays. */
  private renaming = false;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly handlers: PetHandlers,
  ) {
    super(host, "pet-window", PETS.name, "pet");
    this.count = appendEl("span", "pet-count");
    this.root.querySelector(".gw-title")?.after(this.count);
    const body = appendEl("div", "pet-body", this.root);
    this.list = appendEl("div", "pet-list", body);
    this.card = appendEl("div", "pet-card", body);
    appendEl("div", "gd-note", this.root, PET_INFO_TEXT);
  }

  setView(view: SelfView): void {
    this.view = view;
    this.draw();
  }

  protected override closed(): void {
    this.renaming = false;
    this.tooltip.hide();
  }

  protected override draw(): void {
    const { view } = this;
    if (!this.isOpen || this.renaming || !view) return;
    const model = petListModel(this.map, view, this.chosen, serverNow());
    this.drawChanges(model, () => {
      if (this.renaming) return; // this redraw waited for a click, which has opened the field
      this.tooltip.hide();
      this.count.textContent = model.count;
      this.list.replaceChildren(...model.rows.map((row) => this.makeRow(row)));
      this.card.replaceChildren();
      if (model.card) this.fillCard(model.card);
      else appendEl("div", "pet-empty", this.card, model.empty);
    });
  }

  private makeRow({ uid, glyph, name, level, active, selected, timed }: PetRow): HTMLElement {
    const row = appendEl("button", "pet-row");
    row.classList.toggle("selected", selected);
    row.classList.toggle("active", active);
    row.dataset.uid = uid;
    appendEl("span", "pet-glyph", row, glyph);
    const text = appendEl("span", "pet-row-text", row);
    appendEl("b", null, text, name);
    appendEl("small", null, text, `Sv. ${level}${active ? " · çağrılı" : ""}${timed ? " · süreli" : ""}`);
    row.onclick = () => {
      this.chosen = uid;
      this.renaming = false;
      this.redraw();
    };
    return row;
  }

  private fillCard(card: PetCard): void {
    const { name, speciesName, glyph, gift, levelText, xpFraction, xpText, bonusText, timeLeft } = card;
    const el = this.card;
    const head = appendEl("div", "pet-head", el);
    appendEl("div", "pet-portrait", head, glyph);
    const names = appendEl("div", "pet-names", head);
    appendEl("div", "pet-name", names, name);
    appendEl("div", "pet-species", names, `${speciesName}${gift ? " · 🎁 Hediye" : ""}`);
    appendEl("div", "pet-level", el, levelText);
    const xp = appendEl("div", "pet-xp", el);
    appendEl("div", "pet-xp-fill", xp).style.width = `${Math.round(xpFraction * 100)}%`;
    appendEl("div", "pet-xp-text", xp, xpText);
    appendEl("div", "pet-bonus", el, `Çağrılıyken: ${bonusText}`);
    if (timeLeft) appendEl("div", "pet-time", el, timeLeft);
    const gear = appendEl("div", "pet-gear", el);
    for (const place of card.gear) this.addGear(gear, card.uid, place);
    this.addButtons(card);
  }

  private addGear(gear: HTMLElement, uid: string, { slot, label, item }: PetCard["gear"][number]): void {
    const cell = appendEl("div", "pet-gear-cell", gear);
    const el = appendEl("div", "item-slot equip-slot pet-slot", cell);
    el.dataset.slot = slot;
    el.dataset.label = label;
    renderItemSlot(el, item, this.map);
    appendEl("div", "pet-gear-label", cell, label);
    acceptItemDrop(el, (ref) => {
      this.renaming = false; // else the result would not be drawn
      this.handlers.drop(uid, slot, ref);
    });
    if (!item) return;
    const unequip = () => {
      this.renaming = false;
      this.handlers.unequip(uid, slot);
    };
    this.tooltip.attach(
      el,
      () => item,
      () => this.view,
      () => "Çift tık: çıkar",
    );
    el.addEventListener("dblclick", unequip);
    el.addEventListener("contextmenu", unequip);
    setTouchMenu(el, () => [{ label: "Çıkar", run: unequip }]);
  }

  private addButtons(pet: PetCard): void {
    const { uid, name, active, foodInBag, level } = pet;
    const { handlers } = this;
    const box = appendEl("div", "pet-buttons", this.card);
    const keepShown = () => {
      this.renaming = false; // else the result would not be drawn
      this.chosen = uid; // keeps the card on this pet, also when it is sent away
    };
    const add = (className: string, label: string, act: () => unknown) => {
      const pay = () => {
        keepShown();
        return act();
      };
      payOnClick(appendEl("button", className, box, label), pay, () => this.redraw());
    };
    if (active) add("pet-dismiss", "Gönder", () => handlers.dismiss());
    else add("pet-summon primary", "Çağır", () => handlers.summon(uid));
    const findFood = () => this.view && cheapestPetFood(this.map, this.view.inventory);
    const hasFood = findFood() !== null;
    const isTop = this.map.pets !== undefined && level >= petMaxLevel(this.map.pets);
    const feed = appendEl("button", "pet-feed", box, foodInBag > 0 ? `Yemle (${foodInBag})` : "Yemle");
    feed.disabled = !hasFood || isTop;
    // Double clicks count, too: a pet is fed many times in a row.
    feed.onclick = () => {
      keepShown();
      const food = findFood(); // its stack may have been merged into another one since
      if (food) handlers.feed(uid, food);
      this.redraw();
    };
    if (!hasFood) feed.title = "Envanterinde Pet Yemi yok (canavarlardan düşer, Satıcı satar)";
    onPress(appendEl("button", "pet-rename", box, "Adını değiştir"), () => this.startRename(uid, name));
    add("pet-release", "Serbest bırak", () => handlers.release(pet));
  }

  private startRename(uid: string, name: string): void {
    this.renaming = true;
    this.chosen = uid;
    const field = makeTextField({ className: "pet-rename-input", maxLength: MAX_NAME, value: name });
    field.ariaLabel = "Yeni ad";
    const end = () => {
      this.renaming = false;
      this.redraw();
    };
    const save = () => {
      const typed = field.value.trim();
      end();
      if (typed !== "" && typed !== name) this.handlers.rename(uid, typed);
    };
    field.onkeydown = (event) => {
      if (isEnter(event)) save();
      if (event.key !== "Escape") return;
      event.stopPropagation();
      end();
    };
    const button = appendEl("button", "pet-btn primary", null, "Kaydet");
    button.onclick = save;
    this.card.querySelector(".pet-name")?.replaceChildren(field, button);
    field.focus();
  }
}
