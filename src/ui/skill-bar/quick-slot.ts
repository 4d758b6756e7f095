/** A slot for something out of the bag: a potion, a scroll, food. */
import type { CooldownTracker } from "#control/combat/cooldown-tracker";
import type { ActionId } from "#control/input/key-bindings";
import type { ItemRef } from "#shared/protocol/items";
import { acceptItemDrop } from "#ui/items/item-drag";
import { iconUrl } from "#ui/items/item-icon";
import { setTouchMenu } from "#ui/items/touch/touch-items";
import { SlotFace } from "./slot-face";

export interface QuickSlotView {
  itemId: string | null;
  count: number;
  glyph: string;
  name: string;
}

export interface QuickSlotActions {
  use(): void;
  drop(ref: ItemRef): void;
  clear(): void;
}

export class QuickSlot {
  readonly face: SlotFace;
  /** Key in the tracker of the potion cooldowns; null when the item has none. */
  cooldown: string | null = null;
  private readonly icon: HTMLImageElement | null;
  private readonly glyph: HTMLElement;
  private readonly count: HTMLElement;
  private shown = "";
  private cooling = false;
  /** What follows the key in the title. */
  private title = "";

  constructor(host: HTMLElement, className: string, action: ActionId, actions: QuickSlotActions, withIcon: boolean) {
    this.face = new SlotFace(host, `quick ${className} empty`, action);
    const { el } = this.face;
    el.dataset.item = "";
    this.icon = withIcon ? this.face.add("img", "quick-icon") : null;
    if (this.icon) {
      this.icon.hidden = true;
      this.icon.draggable = false;
      this.icon.onerror = () => {
        if (this.icon) this.icon.hidden = true; // the glyph remains
      };
    }
    this.glyph = this.face.add("span", "quick-glyph");
    this.count = this.face.add("span", "quick-count");
    el.addEventListener("mousedown", (event) => {
      if (event.button !== 0) return;
      event.preventDefault();
      if (this.cooldown !== null) actions.use(); // each press counts, as the first may come before the cooldown's end
    });
    // Other items wait for the release: whoever tries to drag one out of its slot must not use it up.
    el.addEventListener("click", () => {
      if (this.cooldown === null) actions.use();
    });
    el.addEventListener("contextmenu", (event) => {
      event.preventDefault();
      actions.clear();
    });
    acceptItemDrop(el, (ref) => actions.drop(ref));
    setTouchMenu(el, () => [{ label: "Yuvayı boşalt", run: () => actions.clear() }]);
  }

  /** False if the slot already shows exactly this. `state`: everything else that changes how it looks. */
  isNews({ itemId, count, glyph }: QuickSlotView, state: string): boolean {
    const key = `${itemId}|${count}|${glyph}|${state}`;
    if (key === this.shown) return false;
    this.shown = key;
    return true;
  }

  show(view: QuickSlotView, { isFull, isBound, title }: { isFull: boolean; isBound: boolean; title: string }): void {
    const { el } = this.face;
    const isThere = view.itemId !== null && view.count > 0;
    el.classList.toggle("empty", !isThere);
    el.classList.toggle("bound", isBound);
    // A potion slot also shows what nobody has put there. Without a menu, a long press drinks it, too.
    el.toggleAttribute("data-touch-menu", isBound);
    el.dataset.item = view.itemId ?? "";
    this.glyph.textContent = isFull ? view.glyph : "";
    this.count.textContent = isFull ? String(view.count) : "";
    this.title = title;
    this.relabel();
    if (this.icon) showIcon(this.icon, view.itemId);
  }

  /** The key has changed. */
  relabel(): void {
    this.face.relabel();
    this.face.el.title = `${this.face.keyLabel}: ${this.title}`;
  }

  /** @frame */
  update(now: number, cooldowns: CooldownTracker): void {
    const { cooldown: key, face } = this;
    const fraction = key === null ? 0 : cooldowns.fraction(key, now);
    const isCooling = face.showCooldown(fraction, key === null ? 0 : cooldowns.remainingMs(key, now), true);
    if (isCooling === this.cooling) return;
    this.cooling = isCooling;
    face.el.classList.toggle("cooling", isCooling);
  }
}

function showIcon(icon: HTMLImageElement, itemId: string | null): void {
  if (itemId === null) {
    icon.hidden = true;
    icon.removeAttribute("src");
    return;
  }
  const url = iconUrl(itemId);
  if (icon.getAttribute("src") === url) return;
  icon.src = url;
  icon.hidden = false;
}
