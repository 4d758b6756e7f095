import { withKeyNames } from "#control/input/key-placeholders";
import { isTouchUi } from "#control/input/touch-ui";
import { zoomOf } from "#platform/page/css-zoom";
import { appendEl } from "#platform/page/elements";
import { enableWhenClicksPause } from "#ui/frame/on-press";
import { SeenClock } from "#ui/hud/seen-clock";
import { placeHintBubble } from "./bubble-place";
import type { Hint } from "./hint-texts";

const SHOWN_MS = 30_000;
/** Ms between measurements: the target of a hint may move, but measuring forces a layout. */
const MEASURE_EVERY_MS = 500;
/** Windows, enemies' frames, news, requests, results. While one of them takes its place, the hint waits. */
const HEAVIER =
  ".game-window, .points-panel, .dialog, .lane-front > *, .notices, .friend-prompts, .arena-result, .war-result, " +
  ".onb-emote-menu";
/** Assumed size of the bubble until it has been measured. */
const FIRST_SIZE = { width: 280, height: 120 };

/** One hint at a time, beside what it talks about. */
export class HintBubble {
  private readonly root: HTMLElement;
  private readonly title: HTMLElement;
  private readonly text: HTMLElement;
  private readonly clock: SeenClock;
  private readonly sizes = new ResizeObserver(() => this.giveWay());
  private hint: Hint | null = null;
  private shownAt = 0;
  private measuredAt = 0;

  constructor(
    private readonly host: HTMLElement,
    /** The player has closed the hint, or it has been shown for its whole time. */
    private readonly onClose: (id: string) => void,
    onTurnOff: () => void,
  ) {
    this.root = appendEl("div", "onb-hint", host);
    this.root.hidden = true;
    this.clock = new SeenClock(this.root);
    appendEl("div", "onb-hint-arrow", this.root);
    this.title = appendEl("div", "onb-hint-title", this.root);
    this.text = appendEl("div", "onb-hint-text", this.root);
    const row = appendEl("div", "onb-hint-row", this.root);
    appendEl("button", "onb-hint-off", row, "İpuçlarını kapat").onclick = () => {
      this.close();
      onTurnOff();
    };
    appendEl("button", "primary onb-hint-ok", row, "Tamam").onclick = () => this.close();
    enableWhenClicksPause(this.root, row);
    const placeAgain = () => {
      if (this.hint) this.place(this.hint, 0);
    };
    addEventListener("resize", placeAgain);
    this.root.addEventListener("animationend", placeAgain); // while it unfolds, it is measured too small
  }

  /** Id of the hint that is shown. */
  get current(): string | null {
    return this.hint?.id ?? null;
  }

  show(hint: Hint, now: number): void {
    this.hint = hint;
    this.shownAt = this.clock.at(now);
    this.title.textContent = hint.title;
    const text = (isTouchUi() && hint.touch) || hint.text;
    this.text.textContent = withKeyNames(text);
    this.root.hidden = false;
    this.place(hint, now);
    for (const part of this.host.querySelectorAll(HEAVIER)) this.sizes.observe(part);
  }

  close(): void {
    const { current } = this;
    this.hide();
    if (current !== null) this.onClose(current);
  }

  /** Hides the hint without counting it as read. */
  hide(): void {
    this.hint = null;
    this.root.hidden = true;
    this.sizes.disconnect();
  }

  frame(now: number): void {
    if (!this.hint) return;
    if (this.clock.at(now) - this.shownAt > SHOWN_MS) this.close();
    else if (now - this.measuredAt >= MEASURE_EVERY_MS) this.place(this.hint, now);
  }

  private place({ target }: Hint, now: number): void {
    this.measuredAt = now;
    // On touch screens, a hint beside its target would cover other buttons.
    const element = target && !isTouchUi() ? document.querySelector<HTMLElement>(target) : null;
    const rect = element?.offsetParent ? element.getBoundingClientRect() : null;
    const { width, height } = this.root.getBoundingClientRect();
    const size = width > 0 ? { width, height } : FIRST_SIZE;
    const view = { width: innerWidth, height: innerHeight };
    const { left, top, arrow, at } = placeHintBubble(rect && rect.width > 0 ? rect : null, size, view);
    const zoom = zoomOf(this.root);
    const px = (value: number) => `${Math.round(value / zoom)}px`;
    this.root.style.left = px(left);
    this.root.style.top = px(top);
    this.root.style.setProperty("--arrow-at", px(at));
    this.root.dataset.arrow = arrow;
    this.giveWay();
  }

  private giveWay(): void {
    const own = this.root.getBoundingClientRect();
    const isInTheWay = (part: Element): boolean => {
      const { left, top, right, bottom, height } = part.getBoundingClientRect();
      const meets = left < own.right && right > own.left && top < own.bottom && bottom > own.top;
      return height > 0 && meets && !part.matches(".waits");
    };
    this.root.classList.toggle("waits", [...this.host.querySelectorAll(HEAVIER)].some(isInTheWay));
  }
}
