/** Short answers to what the player just did, newest at the bottom. */

import { gameEvents } from "#control/game-events";
import { appendEl } from "#platform/page/elements";
import type { NoticeKind } from "#platform/page/notice";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { hudPart } from "./lanes";
import "./notices.css";

const SHOWN_MS = 2200;
const FADE_MS = 400;
const MAX_NOTICES = 4;

export class Notices {
  private readonly el: HTMLElement;

  constructor(host: HTMLElement) {
    this.el = hudPart("notices", host);
    document.addEventListener("visibilitychange", () => {
      if (!document.hidden) for (const line of this.el.children) goLater(line, SHOWN_MS);
    });
  }

  show(text: string, kind: NoticeKind, ms = SHOWN_MS): void {
    if (!text) return;
    if (kind === "error") gameEvents.emit("denied", EMPTY_PAYLOAD);
    for (const line of [...this.el.children]) if (line.textContent === text) line.remove();
    const line = appendEl("div", `notice ${kind}`, this.el, text);
    while (this.el.children.length > MAX_NOTICES) this.el.firstElementChild?.remove();
    goLater(line, ms);
  }
}

/** Answers that arrive while the page is hidden stay until the player is back. */
function goLater(line: Element, ms: number): void {
  setTimeout(() => {
    if (document.hidden) return;
    line.classList.add("fade");
    setTimeout(() => line.remove(), FADE_MS);
  }, ms);
}
