import { CharacterPreview } from "#entities/preview/character-preview";
import { appendEl } from "#platform/page/elements";
import { COSMETIC_SLOT_LABELS, COSMETIC_SLOTS } from "#shared/character/cosmetics";
import { formatCount, goldAmountText } from "#shared/number-texts";
import type { BagSlot, ItemRef } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import type { CosmeticSlot, EquipSlot } from "#shared/protocol/words";
import { acceptItemDrop } from "#ui/items/item-drag";
import { slotName } from "#ui/items/item-texts";
import { setTouchMenu, type TouchMenuEntry } from "#ui/items/touch/touch-items";
import { fillOwnSlot, makeOwnSlot, type OwnItems, viewerOf } from "./own-slot";
import { previewLook } from "./preview-look";

const EQUIP_LAYOUT: Readonly<Record<"left" | "right" | "feet", readonly EquipSlot[]>> = {
  left: ["weapon", "shield", "bracelet", "ring"],
  right: ["helmet", "armor", "necklace", "earring"],
  feet: ["shoes"],
};

/** Written into the empty slot. */
const COSTUME_SLOT_SHORT_LABELS: Record<CosmeticSlot, string> = {
  costume: "Kostüm",
  weaponLook: "Silah görün.",
  mountLook: "At görün.",
  nameFrame: "İsim çerç.",
  footRing: "Halka",
  weaponGlow: "Silah parl.",
  armorGlow: "Zırh parl.",
  skillFx: "Skill efekti",
  title: "Ünvan",
};

/** Size of the canvas in pixels: at most twice the size at which it is shown. */
const CANVAS = { width: 112, height: 250 };
const PREVIEW = { spin: 0, drag: true, radius: 4.6, targetY: 0.9 };

export interface CostumeHooks {
  unequip(slot: CosmeticSlot): void;
  drop(slot: CosmeticSlot, ref: ItemRef): void;
  /** For a long press, in place of "Çıkar". */
  menu?(slot: CosmeticSlot): TouchMenuEntry[] | null;
}

/** The own character with all that it wears. */
export class InventoryDoll {
  readonly root: HTMLElement;
  costumes: CostumeHooks | null = null;

  private readonly equipSlots = new Map<EquipSlot, HTMLElement>();
  private readonly cosmeticSlots = new Map<CosmeticSlot, HTMLElement>();
  private readonly powerBox: HTMLElement;
  private readonly powerNumber: HTMLElement;
  private readonly gold: HTMLElement;
  private readonly preview: CharacterPreview;
  private shownLook = "";

  constructor(
    host: HTMLElement,
    private readonly own: OwnItems,
  ) {
    this.root = appendEl("div", "inv-equip inv-doll", host);
    this.powerBox = appendEl("div", "inv-power", this.root);
    this.powerBox.hidden = true;
    this.powerBox.title = "Savaş Gücü: kuşandığın eşyalar, statların, becerilerin ve petinle birlikte gücün";
    appendEl("span", null, this.powerBox, "Savaş Gücü");
    this.powerNumber = appendEl("b", null, this.powerBox);

    this.addEquipSlots(appendEl("div", "inv-doll-side", this.root), EQUIP_LAYOUT.left);
    const stage = appendEl("div", "inv-doll-stage", this.root);
    const canvas = appendEl("canvas", "inv-doll-canvas", stage);
    Object.assign(canvas, CANVAS);
    canvas.title = "Sürükle: karakteri döndür";
    this.preview = new CharacterPreview(canvas, own.map.items, PREVIEW);
    this.addEquipSlots(appendEl("div", "inv-doll-side", this.root), EQUIP_LAYOUT.right);

    const foot = appendEl("div", "inv-doll-foot", this.root);
    const looks = appendEl("div", "inv-doll-looks", foot);
    looks.title = "Görünüş: kostüm ve görünüşler yalnız görünüşü değiştirir, güç vermez";
    for (const slot of COSMETIC_SLOTS) this.cosmeticSlots.set(slot, this.makeCosmeticSlot(looks, slot));
    this.addEquipSlots(appendEl("div", "inv-doll-feet", foot), EQUIP_LAYOUT.feet);
    this.gold = appendEl("div", "inv-gold", foot);
  }

  draw(view: SelfView): void {
    for (const [slot, el] of this.equipSlots) {
      const worn = view.equipped[slot] ?? null;
      const name = slotName(slot, view.cls);
      if (el.dataset.label !== name) el.dataset.label = name;
      fillOwnSlot(this.own, el, worn, worn ? "" : `${name} (boş)`);
    }
    for (const [slot, el] of this.cosmeticSlots) {
      const worn = view.costumes[slot] ?? null;
      fillOwnSlot(this.own, el, worn, worn ? "" : `${COSMETIC_SLOT_LABELS[slot]} (boş)`);
    }
    this.gold.textContent = goldAmountText(view.gold);
    this.drawPower(view.power);
  }

  /** Loads the figure ahead of time: else the first opening would freeze the game for a moment. */
  prepareCharacter(view: SelfView): void {
    void this.preview.prepare(previewLook(view));
  }

  /** Shows the figure, which costs as much as a small scene: only for an open window. `rest` stops it. */
  drawCharacter(view: SelfView): void {
    const look = previewLook(view);
    const key = JSON.stringify(look);
    const { shown, free } = this.preview.info();
    // Another window's figure may have stopped this one, which starts again when the preview is free.
    if (key === this.shownLook && (shown || !free)) return;
    this.shownLook = key;
    this.preview.show(look);
  }

  rest(): void {
    this.shownLook = "";
    this.preview.stop();
  }

  slotOf(uid: string): HTMLElement | null {
    return [...this.equipSlots.values()].find((slot) => slot.dataset.uid === uid) ?? null;
  }

  private drawPower(power: number | undefined): void {
    const text = power === undefined ? "" : formatCount(power);
    const before = this.powerNumber.textContent;
    if (text === before) return;
    this.powerNumber.textContent = text;
    this.powerBox.hidden = text === "";
    if (before === "" || text === "") return;
    this.powerBox.classList.remove("changed");
    void this.powerBox.offsetWidth; // forces a layout, which restarts the animation
    this.powerBox.classList.add("changed");
  }

  private addEquipSlots(host: HTMLElement, slots: readonly EquipSlot[]): void {
    for (const slot of slots) {
      const el = makeOwnSlot(this.own, { slot }, "item-slot equip-slot", host);
      el.dataset.slot = slot;
      this.equipSlots.set(slot, el);
    }
  }

  private makeCosmeticSlot(host: HTMLElement, slot: CosmeticSlot): HTMLElement {
    const { own } = this;
    const el = appendEl("div", "item-slot equip-slot costume-slot", host);
    el.dataset.cosmetic = slot;
    el.dataset.label = COSTUME_SLOT_SHORT_LABELS[slot];
    const worn = (): BagSlot => own.view?.costumes[slot] ?? null;
    const unequip = (): void => {
      if (worn()) this.costumes?.unequip(slot);
    };
    own.tooltip.attach(
      el,
      worn,
      () => viewerOf(own),
      () => "Çift tık: çıkar",
    );
    el.ondblclick = unequip;
    el.oncontextmenu = (event) => {
      event.preventDefault();
      unequip();
    };
    setTouchMenu(el, () => {
      if (this.costumes?.menu) return this.costumes.menu(slot);
      return worn() ? [{ label: "Çıkar", run: unequip }] : null;
    });
    acceptItemDrop(el, (ref) => this.costumes?.drop(slot, ref));
    return el;
  }
}
