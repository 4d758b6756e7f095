import "./duel.css";
import { appendEl, restartAnimation } from "#platform/page/elements";
import type { DuelEvent, DuelView } from "#shared/protocol/social/duel";
import { fightCountdownText } from "#shared/social/duel-texts";
import { formatMinSec } from "#shared/time-texts";
import { hudPart } from "#ui/hud/lanes";
import { SeenClock } from "#ui/hud/seen-clock";

const DUEL_RESULT_MS = 4_500;
const END_WITHIN_MS = 5_000;
/** How long the call to fight stays. */
const CALL_MS = 1_100;

/** Countdown, time left, the way back into the ring, and the result. */
export class DuelOverlay {
  private readonly root: HTMLElement;
  private readonly clock: SeenClock;
  private readonly status: HTMLElement;
  private readonly count: HTMLElement;
  private readonly warning: HTMLElement;
  private readonly result: HTMLElement;
  private readonly resultTitle: HTMLElement;
  private readonly resultText: HTMLElement;
  private opponent = "";
  /** Page times. 0 means: no duel (`fightAt`), inside the ring (`outUntil`), no result (`resultUntil`). */
  private fightAt = 0;
  private endsAt = 0;
  private outUntil = 0;
  private resultUntil = 0;
  /** The whole seconds that are drawn: texts are made only when these change. */
  private drawnCount = Number.NaN;
  private drawnStatus = Number.NaN;
  private drawnWarning = Number.NaN;

  constructor(
    host: HTMLElement,
    /** Called for each number of the countdown, and for the call to fight. */
    private readonly onCount: (isCall: boolean) => void,
  ) {
    this.root = hudPart("duel-overlay", host);
    this.root.hidden = true;
    this.clock = new SeenClock(this.root);
    this.status = appendEl("div", "duel-status", this.root);
    this.count = appendEl("div", "duel-count", this.root);
    this.warning = appendEl("div", "duel-warn", this.root);
    this.result = appendEl("div", "duel-result", this.root);
    this.resultTitle = appendEl("div", "duel-result-title", this.result);
    this.resultText = appendEl("div", "duel-result-text", this.result);
    for (const part of [this.status, this.count, this.warning, this.result]) part.hidden = true;
  }

  start({ opponentName, countdownMs, durationMs }: DuelView, now: number): void {
    this.opponent = opponentName;
    this.fightAt = now + countdownMs;
    this.endsAt = this.fightAt + durationMs;
    this.outUntil = 0;
    this.resultUntil = 0;
    this.result.hidden = true;
    this.root.hidden = false;
    this.forgetDrawn();
    this.frame(now);
  }

  /** Hides all but a result, which stays for its time. */
  stop(): void {
    this.fightAt = 0;
    this.outUntil = 0;
    this.forgetDrawn();
    for (const part of [this.status, this.count, this.warning]) part.hidden = true;
    this.root.hidden = this.result.hidden;
  }

  /** Null inside the ring. */
  setOut(ms: number | null, now: number): void {
    this.outUntil = ms === null ? 0 : now + ms;
  }

  showResult({ verdict, banner, text }: Extract<DuelEvent, { kind: "end" }>, now: number): void {
    this.resultTitle.textContent = banner;
    this.resultText.textContent = text;
    this.result.dataset.verdict = verdict;
    this.result.hidden = false;
    this.root.hidden = false;
    restartAnimation(this.result, "show");
    this.resultUntil = this.clock.at(now) + DUEL_RESULT_MS;
  }

  /** True when the server's message about the end is overdue: it was lost with the connection. */
  isOver(now: number): boolean {
    return this.fightAt > 0 && now > this.endsAt + END_WITHIN_MS;
  }

  /** @frame */
  frame(now: number): void {
    const seen = this.clock.at(now);
    if (this.resultUntil > 0 && seen >= this.resultUntil) {
      this.resultUntil = 0;
      this.result.hidden = true;
      this.root.hidden = this.fightAt === 0;
    }
    if (this.fightAt === 0) return;
    const untilFight = this.fightAt - now;
    this.drawCount(untilFight);
    this.drawStatus(untilFight > 0 ? -1 : Math.max(0, Math.ceil((this.endsAt - now) / 1000)));
    this.drawWarning(this.outUntil > 0 ? Math.max(0, Math.ceil((this.outUntil - now) / 1000)) : -1);
  }

  private drawCount(ms: number): void {
    const count = ms > 0 ? Math.ceil(ms / 1000) : ms >= -CALL_MS ? 0 : -1;
    if (count === this.drawnCount) return;
    this.drawnCount = count;
    const text = duelCountdownText(ms);
    this.count.textContent = text;
    this.count.hidden = text === "";
    if (text === "") return;
    this.count.classList.toggle("go", count === 0);
    restartAnimation(this.count, "tick");
    this.onCount(count === 0);
  }

  /** -1 before the fight. */
  private drawStatus(seconds: number): void {
    if (seconds === this.drawnStatus) return;
    this.drawnStatus = seconds;
    this.status.textContent = duelStatusText(this.opponent, seconds);
    this.status.hidden = false;
  }

  /** -1 inside the ring. */
  private drawWarning(seconds: number): void {
    if (seconds === this.drawnWarning) return;
    this.drawnWarning = seconds;
    this.warning.textContent = duelReturnText(seconds);
    this.warning.hidden = seconds < 0;
  }

  private forgetDrawn(): void {
    this.drawnCount = this.drawnStatus = this.drawnWarning = Number.NaN;
  }
}

/** "" when the call to fight is over. */
function duelCountdownText(ms: number): string {
  return ms >= -CALL_MS ? fightCountdownText(ms) : "";
}

/** `seconds`: left to fight, or -1 before the fight. */
function duelStatusText(opponent: string, seconds: number): string {
  const left = seconds < 0 ? "hazırlan" : `${formatMinSec(seconds * 1000)} · /teslim: pes et`;
  return `Düello: ${opponent} · ${left}`;
}

function duelReturnText(seconds: number): string {
  return `Düello alanına dön: ${seconds}`;
}
