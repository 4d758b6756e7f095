/** The one tooltip for items: beside it, for comparison, what is worn in the same place. */

import { isFinger } from "#control/input/finger";
import { endPress } from "#control/input/touch-clicks";
import { appendEl } from "#platform/page/elements";
import { serverNow } from "#platform/server/server-clock";
import type { ItemPowerDelta } from "#shared/character/battle-power";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot, ItemInstance } from "#shared/protocol/items";
import { safeInsets } from "#ui/frame/window-fit";
import { compareStats } from "./item-compare";
import type { ItemViewer } from "./item-description";
import { fillTooltip } from "./tooltip-panel";
import { fitBeside, placeTooltip, placeTooltips, type Size } from "./tooltip-place";

/** Pixels that stay free above and below the tooltip, together. */
const SCREEN_EDGES = 16;
/** Smallest font size, in pixels. */
const SMALLEST_LETTERS = 10;
/** The browser sends a `mousemove` for a tap. It comes within this time, and before a long press. */
const TAP_MS = 400;

export class ItemTooltip {
  /** Set by the interface controller. */
  power: (item: ItemInstance) => ItemPowerDelta | null = () => null;
  /** The worn item to compare with. Set by the interface controller. */
  compare: (item: ItemInstance) => ItemInstance | null = () => null;

  private readonly panel: HTMLElement;
  private readonly wornPanel: HTMLElement;
  private shownFor = "";
  /** The element under the pointer, whose item is shown. */
  private anchor: HTMLElement | null = null;
  private isStale = () => false;
  /** When a tap on the tooltip closed it, page time. */
  private tappedAt = Number.NEGATIVE_INFINITY;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
  ) {
    this.panel = appendEl("div", "tooltip", host);
    this.wornPanel = appendEl("div", "tooltip tooltip-worn", host);
    this.hide();
    // Listens on the window: on the document, `touch-items.ts` has already hidden the tooltip of a lifted item.
    addEventListener("pointerdown", (event) => this.closeByTap(event), true);
    // An element that is removed under the pointer gets no `mouseleave`.
    document.addEventListener("mouseover", ({ target }) => {
      if (this.anchor && target instanceof Node && !this.anchor.contains(target)) this.hide();
    });
  }

  /** Shows the tooltip while the mouse is over the element. `item` is called at every move. */
  attach(
    el: HTMLElement,
    item: () => BagSlot,
    viewer?: (() => ItemViewer | null) | null,
    /** An additional line. */
    extra?: (() => string | null) | null,
  ): void {
    el.addEventListener("mousemove", ({ clientX, clientY }) => {
      if (performance.now() - this.tappedAt < TAP_MS) return;
      const shown = item();
      if (!shown) return this.hide();
      this.show(shown, clientX, clientY, viewer?.(), extra?.());
      this.anchor = el;
      this.isStale = () => item()?.uid !== shown.uid;
    });
    el.addEventListener("mouseleave", () => this.hide());
  }

  /**
   * @frame A resting pointer sends no event when another item takes the place below it, as in the offers of a trade. Nor
   * does a phone when the window closes because the player walks away.
   */
  frame(): void {
    const { anchor } = this;
    if (anchor && (this.isStale() || !anchor.isConnected || anchor.closest("[hidden]"))) this.hide();
  }

  show(item: ItemInstance, x: number, y: number, viewer: ItemViewer | null = null, extra: string | null = null): void {
    const power = this.power(item);
    const worn = this.compare(item);
    const key = contentKey(item, worn, viewer, extra, power);
    const isNew = key !== this.shownFor;
    if (isNew) {
      this.shownFor = key;
      const comparison = worn && compareStats(item, worn, this.map, power?.delta);
      fillTooltip(this.panel, { item, viewer, power, comparison, extra }, this.map);
      if (worn) fillTooltip(this.wornPanel, { item: worn, viewer, head: "Kuşanılan" }, this.map);
    }
    this.panel.hidden = false;
    this.wornPanel.hidden = worn === null;
    if (isNew) for (const panel of [this.panel, this.wornPanel]) fitHeight(panel);
    this.place(x, y);
  }

  /** Windows call it when they close, when a drag starts and when their content changes. */
  hide(): void {
    this.anchor = null;
    this.panel.hidden = true;
    this.wornPanel.hidden = true;
  }

  /** Whether it lies over the element. `elementFromPoint` doesn't tell, because clicks go through tooltips. */
  covers(el: HTMLElement): boolean {
    const { left, top, right, bottom } = el.getBoundingClientRect();
    return [this.panel, this.wornPanel].some((panel) => {
      const box = panel.getBoundingClientRect();
      return box.left < right && box.right > left && box.top < bottom && box.bottom > top;
    });
  }

  /**
   * After a tap no `mouseleave` follows, so the next tap anywhere closes the tooltip. On the tooltip itself it presses
   * nothing, as the player can't see what.
   */
  private closeByTap(event: PointerEvent): void {
    const { clientX: x, clientY: y, target } = event;
    const isInMenu = target instanceof Element && target.closest(".touch-menu") !== null;
    if (this.panel.hidden || !isFinger(event) || isInMenu) return;
    const isOnPanel = [this.panel, this.wornPanel].some((panel) => {
      const { left, top, right, bottom } = panel.getBoundingClientRect();
      return left < x && x < right && top < y && y < bottom;
    });
    this.hide();
    if (!isOnPanel) return;
    this.tappedAt = performance.now();
    endPress();
  }

  private place(x: number, y: number): void {
    const { left: fromLeft, top: fromTop, right, bottom } = safeInsets();
    const screen = { width: innerWidth - fromLeft - right, height: innerHeight - fromTop - bottom };
    const main = sizeOf(this.panel);
    const worn = sizeOf(this.wornPanel);
    const menu = document.querySelector(".touch-menu")?.getBoundingClientRect();
    const at = {
      left: Math.min(x, menu?.left ?? x) - fromLeft,
      right: Math.max(x, menu?.right ?? x) - fromLeft,
      y: y - fromTop,
    };
    const places = placeTooltips(at, main, worn, screen);
    // A phone may have no space for a second panel; what would change stands in the first one, too.
    if (menu ? !fitBeside(at, main, worn, screen) : places.cTop + worn.height > screen.height) {
      this.wornPanel.hidden = true;
    }
    if (this.wornPanel.hidden) {
      const { left, top } = placeTooltip(at, main, screen);
      moveTo(this.panel, fromLeft + left, fromTop + top);
      return;
    }
    moveTo(this.panel, fromLeft + places.left, fromTop + places.top);
    moveTo(this.wornPanel, fromLeft + places.cLeft, fromTop + places.cTop);
  }
}

/** Everything that the panels show; remaining times change once a minute. */
function contentKey(
  item: ItemInstance,
  worn: ItemInstance | null,
  viewer: ItemViewer | null,
  extra: string | null,
  power: ItemPowerDelta | null,
): string {
  const minute = item.expiresAt || worn?.expiresAt ? Math.floor(serverNow() / 60_000) : 0;
  const scale = document.documentElement.style.getPropertyValue("--ui-scale");
  const screen = [innerWidth, innerHeight, scale];
  return JSON.stringify([itemState(item), worn && itemState(worn), viewer?.level, extra, power, minute, screen]);
}

/**
 * A tooltip that is too high gets two columns, then three, then smaller letters; at last its lists become running text.
 */
function fitHeight(panel: HTMLElement): void {
  const { top, bottom } = safeInsets();
  const isTooHigh = () => panel.offsetHeight > innerHeight - top - bottom - SCREEN_EDGES;
  panel.classList.remove("wide", "widest", "flowing");
  panel.style.fontSize = "";
  for (const width of ["wide", "widest"]) {
    if (isTooHigh()) panel.classList.add(width);
  }
  for (let size = 0; isTooHigh() && size !== SMALLEST_LETTERS; ) {
    size = Math.max(SMALLEST_LETTERS, Number.parseFloat(getComputedStyle(panel).fontSize) - 1);
    panel.style.fontSize = `${size}px`;
  }
  panel.classList.toggle("flowing", isTooHigh());
}

function itemState({ uid: _, ...state }: ItemInstance): Omit<ItemInstance, "uid"> {
  return state;
}

function sizeOf({ offsetWidth, offsetHeight }: HTMLElement): Size {
  return { width: offsetWidth, height: offsetHeight };
}

function moveTo({ style }: HTMLElement, left: number, top: number): void {
  style.left = `${Math.round(left)}px`;
  style.top = `${Math.round(top)}px`;
}
