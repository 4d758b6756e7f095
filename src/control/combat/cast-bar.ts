/** A bar that fills during a cast: the player's, a boss's, or the calling of the horse. */
import { appendEl } from "#platform/page/elements";
import "./cast-bar.css";

export interface CastBarState {
  name: string;
  /** 0 to 1. */
  progress: number;
}

export class CastBar {
  readonly el: HTMLElement;
  private readonly fill: HTMLElement;
  private readonly text: HTMLElement;
  private name = "";
  private width = "";

  /** Appends the bar to `host`, hidden. */
  constructor(host: HTMLElement) {
    this.el = appendEl("div", "cast-bar", host);
    this.el.hidden = true;
    this.fill = appendEl("div", "cast-fill", this.el);
    this.text = appendEl("span", "cast-text", this.el);
  }

  /** Null hides the bar. Writes to the document only what has changed. */
  set(state: Readonly<CastBarState> | null): void {
    if (this.el.hidden !== (state === null)) this.el.hidden = state === null;
    if (state === null) return;
    if (state.name !== this.name) {
      this.name = state.name;
      this.text.textContent = state.name;
    }
    const width = `${(state.progress * 100).toFixed(1)}%`;
    if (width === this.width) return;
    this.width = width;
    this.fill.style.width = width;
    this.fill.style.setProperty("--w", width);
  }
}
