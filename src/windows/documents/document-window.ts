/** A window for long texts. It lies in the body, above the game, and has an Escape order of its own. */

import { appendEl } from "#platform/page/elements";
import "./documents.css";

/** Newest last. */
const openWindowStack: OnboardingWindow[] = [];

export class OnboardingWindow {
  readonly el: HTMLElement;
  readonly title: HTMLElement;
  readonly body: HTMLElement;

  constructor(title: string, extraClass = "") {
    this.el = appendEl("section", `game-window onb-window ${extraClass}`.trim(), document.body);
    this.el.hidden = true;
    const head = appendEl("header", "gw-head", this.el);
    this.title = appendEl("div", "gw-title", head, title);
    const close = appendEl("button", "pp-close", head, "✕");
    close.title = "Kapat (Esc)";
    close.onclick = () => this.close();
    this.body = appendEl("div", "onb-body", this.el);
  }

  get isOpen(): boolean {
    return !this.el.hidden;
  }

  setTitle(title: string): void {
    this.title.textContent = title;
  }

  open(): void {
    this.el.hidden = false;
    leaveStack(this);
    openWindowStack.push(this);
    // All these windows have the same `z-index`, so the last one in the page lies on top.
    if (document.body.lastElementChild !== this.el) document.body.append(this.el);
  }

  /** False when it was closed already. */
  close(): boolean {
    if (this.el.hidden) return false;
    this.el.hidden = true;
    leaveStack(this);
    return true;
  }

  toggle(): void {
    if (!this.close()) this.open();
  }
}

function leaveStack(window: OnboardingWindow): void {
  const place = openWindowStack.indexOf(window);
  if (place >= 0) openWindowStack.splice(place, 1);
}

/** False when none was open. */
export function closeTopWindow(): boolean {
  return openWindowStack.at(-1)?.close() ?? false;
}

let escapeInstalled = false;

/** Escape closes the newest open document window; further calls do nothing. */
export function installWindowEscape(): void {
  if (escapeInstalled) return;
  escapeInstalled = true;
  addEventListener(
    "keydown",
    (event) => {
      if (event.key !== "Escape" || !closeTopWindow()) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
}
