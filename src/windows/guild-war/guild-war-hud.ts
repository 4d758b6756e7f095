import "./guild-war.css";
import { dateAt } from "#platform/page/date-at";
import { appendEl } from "#platform/page/elements";
import type { GuildWarLive, GuildWarResult } from "#shared/protocol/social/guild-war";
import { warOutcome, warOutcomeText } from "#shared/social/guild-rules";
import { formatMinSec } from "#shared/time-texts";
import { enableWhenClicksPause } from "#ui/frame/on-press";
import { hudPart } from "#ui/hud/lanes";

/** Newest kills that are shown. */
const FEED_LINES = 5;

/** Score, time and kills on the battlefield of two guilds; the result at its end. */
export class GuildWarHud {
  private readonly root: HTMLElement;
  private readonly names: [mine: HTMLElement, enemy: HTMLElement];
  private readonly scores: [mine: HTMLElement, enemy: HTMLElement];
  private readonly fill: HTMLElement;
  private readonly timer: HTMLElement;
  private readonly target: HTMLElement;
  private readonly feed: HTMLElement;
  private readonly me: HTMLElement;
  private live: GuildWarLive | null = null;
  /** Server clock minus the page's. */
  private clockOffset = 0;
  private feedKey = "";
  /** Changes whenever the timer's text does. */
  private timerKey = Number.NaN;
  private hasResult = false;

  constructor(private readonly host: HTMLElement) {
    this.root = hudPart("war-hud", host);
    this.root.hidden = true;
    const head = appendEl("div", "war-head", this.root);
    const myName = appendEl("span", "war-name mine", head);
    const myScore = appendEl("b", "war-score mine", head);
    appendEl("span", "war-vs", head, "–");
    const enemyScore = appendEl("b", "war-score enemy", head);
    const enemyName = appendEl("span", "war-name enemy", head);
    this.names = [myName, enemyName];
    this.scores = [myScore, enemyScore];
    this.fill = appendEl("div", "war-bar-fill", appendEl("div", "war-bar", this.root));
    this.timer = appendEl("div", "war-timer", this.root);
    this.target = appendEl("div", "war-target", this.root);
    this.feed = hudPart("war-feed", host);
    this.me = appendEl("div", "war-me", this.root);
  }

  /** Null before the first `set`. */
  get enemyGuild(): string | null {
    return this.live && this.live.names[1 - this.live.mySide]!;
  }

  /** `arrivedAt`: page clock; the first message may have waited for the world. */
  set(live: GuildWarLive, arrivedAt = performance.now()): void {
    const { mySide, names, present, score, killTarget, me, result } = live;
    this.live = live;
    this.clockOffset = live.now - dateAt(arrivedAt);
    this.root.hidden = false;
    for (const [place, side] of [mySide, 1 - mySide].entries()) {
      this.names[place]!.textContent = `${names[side]} (${present[side]})`;
      this.scores[place]!.textContent = String(score[side]);
    }
    const kills = score[0] + score[1];
    this.fill.style.width = `${(kills > 0 ? (score[mySide] / kills) * 100 : 50).toFixed(1)}%`;
    this.target.textContent = `İlk ${killTarget} leş kazanır`;
    this.me.textContent = `Sen: ${me.kills} leş · ${me.deaths} ölüm`;
    this.drawFeed(live);
    if (result && !this.hasResult) this.showResult(live, result);
    this.timerKey = Number.NaN;
    this.tick(Date.now());
  }

  /** @frame With `Date.now()`. */
  tick(now: number): void {
    const { live } = this;
    if (!live) return;
    const time = now + this.clockOffset;
    const until = { prepare: live.fightAt, fight: live.endsAt, ended: live.closesAt ?? 0 }[live.phase];
    const isSafe = live.phase === "fight" && live.protectedUntil > time;
    const key = Math.max(0, Math.ceil((until - time) / 1000)) * 2 + (isSafe ? 1 : 0);
    if (key === this.timerKey) return;
    this.timerKey = key;
    this.timer.textContent = warPhaseText(live, time);
  }

  private drawFeed({ feed, mySide }: GuildWarLive): void {
    const key = feed.map(({ at, killer, victim }) => `${at}|${killer}|${victim}`).join("\n");
    if (key === this.feedKey) return;
    this.feedKey = key;
    this.feed.replaceChildren();
    for (const [index, { killer, victim, side }] of feed.slice(-FEED_LINES).entries()) {
      const line = appendEl("div", side === mySide ? "war-kill ours" : "war-kill theirs", this.feed);
      line.style.order = String(-index); // the newest first, as the last ones may find no room
      appendEl("b", null, line, killer);
      line.append(` ⚔ ${victim}`);
    }
  }

  private showResult({ mySide, names, score }: GuildWarLive, result: GuildWarResult): void {
    this.hasResult = true;
    const outcome = warOutcome(result, mySide);
    const panel = appendEl("div", `war-result ${outcome}`, this.host);
    appendEl("div", "wr-title", panel, warOutcomeText(outcome));
    appendEl("div", "wr-score", panel, `${names[0]} ${score[0]} – ${score[1]} ${names[1]}`);
    if (result.top.length > 0) {
      appendEl("div", "wr-head", panel, "En iyi savaşçılar (leş / ölüm)");
      const list = appendEl("ol", "wr-top", panel);
      for (const { name, kills, deaths, side } of result.top) {
        const row = appendEl("li", side === mySide ? "ours" : "theirs", list);
        appendEl("span", "wr-name", row, name);
        appendEl("span", "wr-kd", row, `${kills} / ${deaths}`);
      }
    }
    const lines = appendEl("div", "wr-lines", panel);
    for (const line of result.lines) appendEl("div", null, lines, line);
    const end = appendEl("div", "wr-end", panel);
    appendEl("button", null, end, "Kapat").onclick = () => {
      panel.hidden = true;
    };
    enableWhenClicksPause(panel, end);
  }
}

function warPhaseText({ phase, fightAt, endsAt, closesAt, protectedUntil }: GuildWarLive, time: number): string {
  if (phase === "prepare") return `Savaş ${formatMinSec(fightAt - time)} sonra başlıyor — hazırlan!`;
  if (phase === "fight") {
    return `Kalan süre: ${formatMinSec(endsAt - time)}${protectedUntil > time ? " · Koruma altındasın" : ""}`;
  }
  return closesAt ? `Savaş bitti · ${formatMinSec(closesAt - time)} sonra dönüş` : "Savaş bitti";
}
