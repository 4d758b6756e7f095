/** An item under a resting finger: outlined, with its tooltip and the menu of what can be done with it. */

import { appendEl } from "#platform/page/elements";
import { safeInsets } from "#ui/frame/window-fit";
import type { TouchMenuEntry } from "./touch-items";
import { menuPlace } from "./touch-phase";

export class LiftedItem {
  private readonly menu: HTMLElement | null;

  constructor(
    private readonly el: HTMLElement,
    entries: readonly TouchMenuEntry[],
    x: number,
    y: number,
    private readonly onChoose: () => void,
  ) {
    el.classList.add("touch-lifted");
    this.menu = entries.length > 0 ? this.openMenu(entries, x, y) : null;
    el.dispatchEvent(new MouseEvent("mousemove", { clientX: x, clientY: y })); // shows the tooltip, beside the menu
  }

  menuContains(target: EventTarget | null): boolean {
    return target instanceof Node && this.menu?.contains(target) === true;
  }

  letGo(): void {
    this.menu?.remove();
    this.el.dispatchEvent(new MouseEvent("mouseleave"));
    this.el.classList.remove("touch-lifted");
  }

  private openMenu(entries: readonly TouchMenuEntry[], x: number, y: number): HTMLElement {
    const menu = appendEl("div", "touch-menu", document.body);
    for (const { label, danger, run } of entries) {
      appendEl("button", danger ? "danger" : null, menu, label).onclick = (event) => {
        event.stopPropagation();
        this.onChoose();
        run();
      };
    }
    const { left: fromLeft, top: fromTop, right, bottom } = safeInsets();
    const [width, height] = [innerWidth - fromLeft - right, innerHeight - fromTop - bottom];
    const { left, top } = menuPlace(x - fromLeft, y - fromTop, menu.offsetWidth, menu.offsetHeight, width, height);
    menu.style.left = `${fromLeft + left}px`;
    menu.style.top = `${fromTop + top}px`;
    return menu;
  }
}
