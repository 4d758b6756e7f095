import { withKeyNames } from "#control/input/key-words";
import { appendEl } from "#platform/page/elements";
import type { AchievementUnlocked } from "#shared/protocol/progress/achievements";
import { hudPart } from "#ui/hud/lanes";

const ACHIEVEMENT_TOAST_MS = 3500;
const PAUSE_MS = 400;
const MOST_WAITING = 5;

/** Celebrates one achievement after the other. */
export class AchievementToast {
  private readonly el: HTMLElement;
  private readonly medal: HTMLElement;
  private readonly name: HTMLElement;
  private readonly sub: HTMLElement;
  private queue: AchievementUnlocked[] = [];
  private showing = false;

  constructor(host: HTMLElement) {
    this.el = hudPart("ach-toast", host);
    this.medal = appendEl("span", "ach-medal", this.el);
    this.el.role = "status";
    const column = appendEl("div", null, this.el);
    appendEl("div", "ach-toast-head", column, "BAŞARIM AÇILDI");
    this.name = appendEl("div", "ach-toast-name", column);
    this.sub = appendEl("div", "ach-toast-sub", column);
  }

  push(unlocked: AchievementUnlocked): void {
    this.queue = [...this.queue, unlocked].slice(-MOST_WAITING);
    if (!this.showing) this.next();
  }

  private next(): void {
    const unlocked = this.queue.shift();
    this.showing = unlocked !== undefined;
    if (!unlocked) return;
    const { points, name, title, reward } = unlocked;
    this.medal.textContent = String(points);
    this.name.textContent = name;
    const parts = [`+${points} puan`];
    if (title) parts.push(`"${title}" unvanı`);
    if (reward) parts.push(withKeyNames("ödül seni bekliyor ({achievements})"));
    this.sub.textContent = parts.join(" · ");
    this.el.classList.add("show");
    setTimeout(() => {
      this.el.classList.remove("show");
      setTimeout(() => this.next(), PAUSE_MS);
    }, ACHIEVEMENT_TOAST_MS);
  }
}
