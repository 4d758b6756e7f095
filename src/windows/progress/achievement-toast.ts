import { withKeyNames } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import type { AchievementUnlocked } from "#shared/protocol/progress/achievements";
import { hudPart } from "#ui/hud/lanes";
import { SeenClock } from "#ui/hud/seen-clock";

const ACHIEVEMENT_TOAST_MS = 3500;
const PAUSE_MS = 400;
const MOST_WAITING = 5;

/** Celebrates one achievement after the other. */
export class AchievementToast {
  private readonly el: HTMLElement;
  private readonly medal: HTMLElement;
  private readonly name: HTMLElement;
  private readonly sub: HTMLElement;
  private readonly clock: SeenClock;
  private queue: AchievementUnlocked[] = [];
  /** Infinity while none shows. */
  private hideAt = Number.POSITIVE_INFINITY;
  private nextAt = 0;

  constructor(host: HTMLElement) {
    this.el = hudPart("ach-toast", host);
    this.medal = appendEl("span", "ach-medal", this.el);
    this.el.role = "status";
    const column = appendEl("div", null, this.el);
    appendEl("div", "ach-toast-head", column, "BAŞARIM AÇILDI");
    this.name = appendEl("div", "ach-toast-name", column);
    this.sub = appendEl("div", "ach-toast-sub", column);
    this.clock = new SeenClock(this.el);
    // Uncovers what lies below it in a window.
    this.el.onclick = () => {
      this.hideAt = 0;
    };
  }

  push(unlocked: AchievementUnlocked): void {
    this.queue = [...this.queue, unlocked].slice(-MOST_WAITING);
    this.update(performance.now());
  }

  /** @frame Page clock. */
  update(pageTime: number): void {
    const now = this.clock.at(pageTime);
    if (now >= this.hideAt) {
      this.hideAt = Number.POSITIVE_INFINITY;
      this.el.classList.remove("show");
    }
    if (now < this.nextAt) return;
    const unlocked = this.queue.shift();
    if (!unlocked) return;
    this.hideAt = now + ACHIEVEMENT_TOAST_MS;
    this.nextAt = this.hideAt + PAUSE_MS;
    const { points, name, title, reward } = unlocked;
    this.medal.textContent = String(points);
    this.name.textContent = name;
    const parts = [`+${points} puan`];
    if (title) parts.push(`"${title}" unvanı`);
    if (reward) parts.push(withKeyNames("ödül seni bekliyor ({achievements})"));
    this.sub.textContent = parts.join(" · ");
    this.el.classList.add("show");
  }
}
