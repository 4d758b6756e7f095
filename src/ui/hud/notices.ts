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
  }

  show(text: string, kind: NoticeKind, ms = SHOWN_MS): void {
    if (!text) return;
    if (kind === "error") gameEvents.emit("denied", EMPTY_PAYLOAD);
    for (const line of [...this.el.children]) if (line.textContent === text) line.remove();
    const line = appendEl("div", `notice ${kind}`, this.el, text);
    while (this.el.children.length > MAX_NOTICES) this.el.firstElementChild?.remove();
    setTimeout(() => line.classList.add("fade"), ms);
    setTimeout(() => line.remove(), ms + FADE_MS);
  }
}
