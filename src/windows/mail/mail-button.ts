import "./mail.css";
import { appendEl } from "../../boot/page/elements";
import { svgIcon } from "../../boot/page/line-icons";
import { keepPressInside } from "../../ui/frame/game-window";
import { isTouchUi } from "../../ui/frame/touch-ui";
import { zoomOf } from "../../ui/frame/window-fit";

const ENVELOPE = "M3 5.5h18v13H3zM3.6 6.2l8.4 7 8.4-7";
/** Pixels. */
const GAP = 8;
const TOUCHING = 4;
const MOST_STEPS = 6;
const LOOK_MS = 3000;
/** Of the screen: what is larger is a layer, not a neighbour. */
const LARGE = 0.6;

/** The envelope on the screen. It climbs over whatever else stands in its corner. */
export class MailButton {
  private readonly el: HTMLButtonElement;
  private frame = 0;

  constructor(
    private readonly host: HTMLElement,
    press: () => void,
  ) {
    this.el = appendEl("button", "hud-btn mail-hud", host);
    this.el.append(svgIcon(ENVELOPE, 22));
    this.el.onclick = press;
    this.el.addEventListener("mousedown", (event) => {
      keepPressInside(event);
      event.preventDefault();
    });
    this.setUnread(0);
    const makeRoom = () => {
      this.frame ||= requestAnimationFrame(() => {
        this.frame = 0;
        this.makeRoom();
      });
    };
    addEventListener("resize", makeRoom);
    setInterval(makeRoom, LOOK_MS);
    makeRoom();
  }

  setUnread(count: number): void {
    const { el } = this;
    if (count > 0) el.dataset.badge = count > 99 ? "99+" : String(count);
    else delete el.dataset.badge;
    el.classList.toggle("new", count > 0);
    el.dataset.tip = el.ariaLabel = count > 0 ? `Posta – ${count} okunmamış` : "Posta";
  }

  private makeRoom(): void {
    const { el, host } = this;
    el.style.bottom = "";
    if (isTouchUi()) return;
    const screen = host.getBoundingClientRect();
    const zoom = zoomOf(el);
    const neighbours = [...host.children]
      .filter((other) => other !== el && !other.matches(".game-window, .points-panel"))
      .map((other) => other.getBoundingClientRect())
      .filter(({ width, height }) => width > 0 && height > 0)
      .filter(({ width, height }) => width <= screen.width * LARGE && height <= screen.height * LARGE);
    for (let step = 0; step < MOST_STEPS; step++) {
      const own = el.getBoundingClientRect();
      const edges = neighbours.filter((other) => overlaps(own, other)).map(({ top }) => top);
      if (edges.length === 0) return;
      el.style.bottom = `${(screen.bottom - Math.max(...edges) + GAP) / zoom}px`;
    }
  }
}

function overlaps(own: DOMRect, other: DOMRect): boolean {
  return (
    other.left < own.right + TOUCHING &&
    other.right > own.left - TOUCHING &&
    other.top < own.bottom + TOUCHING &&
    other.bottom > own.top - TOUCHING
  );
}
