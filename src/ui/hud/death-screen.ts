/** What a dead player reads: when and where life goes on, and what it has cost. */

import { gameEvents } from "#control/game-events";
import { appendEl } from "#platform/page/elements";
import { formatCount } from "#shared/number-texts";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { DomWriter } from "./dom-writer";
import "./death-screen.css";

/** A loss of experience that is older than this belongs to another death. */
const DEATH_XP_WINDOW_MS = 3000;
/** The message with the lost experience may arrive this long after the death; "no loss" shows only then. */
const VIEW_WITHIN_MS = 1000;

export class DeathScreen {
  private readonly el: HTMLElement;
  private readonly count: HTMLElement;
  private readonly text: HTMLElement;
  private readonly xp: HTMLElement;
  private place = "şehirde";
  private instead: string | null = null;
  /** -1 makes the next `set` write the texts again. */
  private shownSeconds = -1;
  private diedAt = 0;
  /** Long before `diedAt` if the page was hidden; -Infinity if the player was dead when the page was loaded. */
  private lastAliveAt = Number.NEGATIVE_INFINITY;
  private lostXp = 0;
  private lostAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly hud: HTMLElement,
    private readonly dom: DomWriter,
  ) {
    this.el = appendEl("div", "death", hud);
    this.el.hidden = true;
    const panel = appendEl("div", "death-panel", this.el);
    appendEl("div", "death-title", panel, "Öldün");
    this.count = appendEl("div", "death-count", panel);
    this.text = appendEl("div", "death-text", panel);
    this.xp = appendEl("div", "death-xp", panel);
  }

  /** Where one comes back to life. */
  set where(place: string) {
    this.place = place;
    this.shownSeconds = -1;
  }

  /** Stands in place of the countdown. */
  set override(text: string | null) {
    this.instead = text;
    this.shownSeconds = -1;
  }

  noteXpLoss(amount: number, now: number): void {
    this.lostXp = amount;
    this.lostAt = now;
    this.shownSeconds = -1;
  }

  /** Whole seconds; null while alive. */
  set(seconds: number | null, now: number): void {
    if (this.el.hidden !== (seconds === null)) this.change(seconds !== null, now);
    if (seconds === null) this.lastAliveAt = now;
    if (seconds === null || seconds === this.shownSeconds) return;
    this.shownSeconds = seconds;
    const { dom, instead } = this;
    dom.setText(this.count, instead === null ? String(seconds) : "");
    dom.setText(this.text, instead ?? respawnText(seconds, this.place));
    const lost = this.lostAt >= this.lastAliveAt - DEATH_XP_WINDOW_MS ? this.lostXp : 0;
    const isKnown = lost > 0 || (now >= this.diedAt + VIEW_WITHIN_MS && this.lastAliveAt > Number.NEGATIVE_INFINITY);
    dom.setText(this.xp, isKnown ? xpLossText(lost) : "");
  }

  private change(dead: boolean, now: number): void {
    this.el.hidden = !dead;
    this.hud.classList.toggle("is-dead", dead);
    this.shownSeconds = -1;
    if (dead) {
      this.diedAt = now;
      gameEvents.emit("death", EMPTY_PAYLOAD);
    } else {
      this.lostAt = Number.NEGATIVE_INFINITY;
    }
  }
}

export function respawnText(seconds: number, where: string): string {
  if (seconds > 0) return `${seconds} sn sonra ${where} doğacaksın`;
  return `${where.slice(0, 1).toLocaleUpperCase("tr")}${where.slice(1)} doğuyorsun…`;
}

function xpLossText(amount: number): string {
  return amount > 0 ? `Kaybedilen tecrübe: ${formatCount(amount)} XP` : "Tecrübe kaybı yok";
}
