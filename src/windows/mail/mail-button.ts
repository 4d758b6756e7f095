import "#windows/menu/hud-buttons.css";
import "./mail.css";
import { isTouchUi } from "#control/input/touch-ui";
import { zoomOf } from "#platform/page/css-zoom";
import { appendEl } from "#platform/page/elements";
import { svgIcon } from "#platform/page/line-icons";
import { freePlace, watchSizes } from "#ui/hud/free-place";

const ENVELOPE = "M3 5.5h18v13H3zM3.6 6.2l8.4 7 8.4-7";
const OVER_ALL = ".game-window, .points-panel, .onb-hint";
/** Of the screen: what is larger is a layer, not a neighbour. */
const LARGE = 0.6;

/** The envelope on the screen. It climbs over whatever else stands in its corner. */
export class MailButton {
  private readonly el: HTMLButtonElement;
  /** Where its style sheet puts it; unknown while it is hidden. */
  private home: DOMRect | null = null;
  private bottom = "";

  constructor(
    private readonly host: HTMLElement,
    press: () => void,
  ) {
    this.el = appendEl("button", "hud-btn mail-hud", host);
    this.el.append(svgIcon(ENVELOPE, 22));
    this.el.onclick = press;
    this.setUnread(0);
    addEventListener("resize", () => {
      this.home = null;
    });
    watchSizes(host, () => this.makeRoom(), OVER_ALL);
  }

  setUnread(count: number): void {
    const { el } = this;
    if (count > 0) el.dataset.badge = count > 99 ? "99+" : String(count);
    else delete el.dataset.badge;
    el.classList.toggle("new", count > 0);
    el.dataset.tip = el.ariaLabel = count > 0 ? `Posta – ${count} okunmamış` : "Posta";
  }

  /** Writes only when its place changes: the page would be laid out anew each time. */
  private makeRoom(): void {
    const { el, host } = this;
    if (isTouchUi()) {
      this.raise("");
      return;
    }
    this.home ??= this.findHome();
    if (!this.home) return;
    const screen = host.getBoundingClientRect();
    const neighbours = [...host.children]
      .filter((other) => other !== el && !other.matches(OVER_ALL))
      .map((other) => other.getBoundingClientRect())
      .filter(({ width, height }) => width > 0 && height > 0)
      .filter(({ width, height }) => width <= screen.width * LARGE && height <= screen.height * LARGE);
    const own = freePlace(this.home, neighbours, "up");
    const isFree = own !== this.home && own.top >= screen.top; // else it had better stay within reach
    this.raise(isFree ? `${(screen.bottom - own.bottom) / zoomOf(el)}px` : "");
  }

  private findHome(): DOMRect | null {
    this.raise("");
    const home = this.el.getBoundingClientRect();
    return home.width > 0 ? home : null;
  }

  private raise(bottom: string): void {
    if (this.bottom === bottom) return;
    this.bottom = bottom;
    this.el.style.bottom = bottom;
  }
}
