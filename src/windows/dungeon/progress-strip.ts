/** Inside a dungeon: stage, lives and time left, and at the end the seconds until the way home. */

import { isTouchUi } from "#control/input/touch-ui";
import { appendEl, setText } from "#platform/page/elements";
import type { DungeonRun } from "#shared/protocol/world/dungeon";
import { deathCountdownText, dungeonCompleteText } from "#shared/quests/dungeon-texts";
import { clockText } from "#shared/time-texts";
import { hudPart } from "#ui/hud/lanes";
import { dungeonStageText } from "./dungeon-texts";

/** With less than this many ms left, the time is shown as urgent. */
const HURRY_BELOW = 180_000;
const WAY_OUT = "Hemen çıkmak için Esc → Zindandan Çık.";
/** Phones have no Escape key: there a button opens the same menu. */
const WAY_OUT_TOUCH = "Hemen çıkmak için Menü → Zindandan Çık.";

export interface StripTexts {
  stage: string;
  lives: string;
  time: string;
  /** Null before the way home opens. */
  exit: string | null;
}

export class ProgressStrip {
  private readonly stage: HTMLElement;
  private readonly lives: HTMLElement;
  private readonly time: HTMLElement;
  private readonly exit: HTMLElement;
  private readonly countdown: HTMLElement;
  private readonly reward: HTMLElement;
  private readonly wayOut: HTMLElement;

  constructor(host: HTMLElement, dungeon: string) {
    const strip = hudPart("dz-strip", host);
    appendEl("span", "dz-name", strip, dungeon);
    this.stage = appendEl("span", "dz-stage", strip);
    this.lives = appendEl("span", "dz-lives", strip);
    this.time = appendEl("span", "dz-time", strip, "--:--");
    this.exit = hudPart("dz-exit", host);
    this.exit.hidden = true;
    this.countdown = appendEl("div", "dz-countdown", this.exit);
    const hint = appendEl("small", null, this.exit);
    this.reward = appendEl("span", null, hint);
    this.wayOut = appendEl("span", null, hint);
  }

  get texts(): StripTexts {
    return {
      stage: this.stage.textContent,
      lives: this.lives.textContent,
      time: this.time.textContent,
      exit: this.exit.hidden ? null : this.countdown.textContent,
    };
  }

  show(run: DungeonRun): void {
    this.stage.textContent = dungeonStageText(run);
    this.lives.textContent = `Can hakkı: ${run.livesLeft}/${run.lives}`;
    this.lives.classList.toggle("dz-lives-low", run.livesLeft <= 1);
  }

  /** @frame With the server's time. */
  frame(run: DungeonRun, serverNow: number, hasChestsInBag = true): void {
    const { cleared, endsAt, exitAt, outAt } = run;
    const left = (cleared ? exitAt : endsAt) - serverNow;
    setText(this.time, clockText(left));
    const hurry = !cleared && left < HURRY_BELOW;
    if (this.time.classList.contains("dz-hurry") !== hurry) this.time.classList.toggle("dz-hurry", hurry);

    const leaving = outAt > 0 || cleared;
    if (this.exit.hidden === leaving) this.exit.hidden = !leaving;
    if (!leaving) return;
    const out = outAt > 0;
    setText(
      this.countdown,
      out ? deathCountdownText((outAt - serverNow) / 1000) : dungeonCompleteText((exitAt - serverNow) / 1000),
    );
    const chests = hasChestsInBag ? "Sandıkların envanterinde. " : "";
    setText(this.reward, out ? "Bu zindandan artık ödül alamazsın. " : chests);
    setText(this.wayOut, isTouchUi() ? WAY_OUT_TOUCH : WAY_OUT);
  }
}
