/** The running fight of a world boss arena: its life, the clock, who hits hardest, and at the end the spoils. */
import { appendEl } from "#platform/page/elements";
import { formatCount } from "#shared/number-texts";
import type { ArenaView } from "#shared/protocol/world/arena";
import { BOSS_REWARD_CLAIMED_TEXT } from "#shared/social/event-texts";
import { buildArenaResult } from "./arena-result";
import { formatClock } from "./arena-rows";
import { DomWriter } from "./dom-writer";
import { hudPart } from "./lanes";
import "./arena.css";

export class ArenaHud {
  private readonly dom = new DomWriter();
  private readonly el: HTMLElement;
  private readonly title: HTMLElement;
  private readonly fill: HTMLElement;
  private readonly hp: HTMLElement;
  private readonly timer: HTMLElement;
  private readonly list: HTMLElement;
  private readonly own: HTMLElement;
  private readonly rewards: HTMLElement;

  private view: ArenaView | null = null;
  private offset = 0;
  private shownSeconds = -1;
  private shownRanking = "";
  private result: HTMLElement | null = null;
  private panelKey = "";

  constructor(
    private readonly host: HTMLElement,
    private readonly itemName: (itemId: string) => string,
  ) {
    this.el = hudPart("arena-hud", host);
    this.el.hidden = true;
    this.title = appendEl("div", "arena-title", this.el);
    this.fill = appendEl("div", "fill", appendEl("div", "arena-hp", this.el));
    this.hp = appendEl("div", "arena-hp-text", this.el);
    this.timer = appendEl("div", "arena-timer", this.el);
    appendEl("div", "arena-head", this.el, "Hasar sıralaması");
    this.list = appendEl("ol", "arena-list", this.el);
    this.own = appendEl("div", "arena-me", this.el);
    this.rewards = appendEl("div", "arena-rewards", this.el);
  }

  /** The offset is the server's clock minus `Date.now()`, taken when `arenaEvents` arrived. */
  set(view: ArenaView, offset: number): void {
    const { dom } = this;
    this.view = view;
    this.offset = offset;
    this.shownSeconds = -1;
    this.el.hidden = false;
    this.host.classList.add("in-arena");
    this.el.classList.toggle("vip", view.kind === "vip");
    dom.setText(this.title, `${view.bossName} · ${formatCount(view.participants)} kişi`);
    dom.setWidth(this.fill, view.maxHp > 0 ? (view.hp / view.maxHp) * 100 : 0);
    const maxHp = formatCount(view.maxHp);
    dom.setText(this.hp, view.phase === "gathering" ? `Can: ${maxHp}` : `${formatCount(view.hp)} / ${maxHp}`);
    this.showRanking(view);
    this.showResult(view);
    this.tick(Date.now());
  }

  /** @frame `Date.now()`. */
  tick(now: number): void {
    const { view } = this;
    if (!view) return;
    const left = phaseEnd(view) - (now + this.offset);
    const seconds = Math.max(0, Math.ceil(left / 1000));
    if (seconds === this.shownSeconds) return;
    this.shownSeconds = seconds;
    this.dom.setText(this.timer, timerText(view, left));
  }

  private showRanking({ top, me, rewards = [], phase, result }: ArenaView): void {
    const isGathering = phase === "gathering";
    const isClaimed = me.claimed && !result;
    const key = JSON.stringify([top, me, rewards, isGathering, isClaimed]);
    if (key === this.shownRanking) return;
    this.shownRanking = key;
    const rows = top.map(({ rank, name, damage, vip }) => {
      const row = appendEl("li");
      appendEl("span", vip > 0 ? "an-name vip-name" : "an-name", row, `${rank}. ${name}`);
      appendEl("span", "an-dmg", row, formatCount(damage));
      return row;
    });
    const nobody = isGathering ? "Boss uyanınca vur!" : "Henüz hasar yok";
    this.list.replaceChildren(...(rows.length > 0 ? rows : [appendEl("li", "an-empty", null, nobody)]));
    this.own.textContent = ownText(me) + (isClaimed ? ` · ${BOSS_REWARD_CLAIMED_TEXT}` : "");
    this.own.classList.toggle("claimed", isClaimed);
    this.rewards.hidden = rewards.length === 0;
    this.rewards.replaceChildren(...rewards.map((reward) => appendEl("div", null, null, reward)));
  }

  /** Shows each result only once, so that it doesn't come back after the player has closed it. */
  private showResult(view: ArenaView): void {
    if (!view.result) return;
    const key = `${view.startsAt}:${view.result.outcome}`;
    if (key === this.panelKey) return;
    this.panelKey = key;
    this.result?.remove();
    this.result = buildArenaResult(view, view.result, this.itemName);
    this.host.append(this.result);
  }
}

function ownText({ rank, damage, minDamage }: ArenaView["me"]): string {
  const least = `(ödül için en az ${formatCount(minDamage)})`;
  if (rank <= 0) return `Sen: henüz hasar yok ${least}`;
  return `Sen: ${rank}. – ${formatCount(damage)} hasar${damage < minDamage ? ` ${least}` : ""}`;
}

function phaseEnd({ phase, startsAt, endsAt, closesAt = 0 }: ArenaView): number {
  if (phase === "gathering") return startsAt;
  return phase === "fight" ? endsAt : closesAt;
}

function timerText({ phase, closesAt }: ArenaView, left: number): string {
  if (phase === "gathering") return `Boss ${formatClock(left)} sonra uyanıyor`;
  if (phase === "fight") return `Kaçmasına ${formatClock(left)}`;
  const end = phase === "won" ? "Boss yenildi!" : "Boss kaçtı!";
  return closesAt ? `${end} · ${formatClock(left)} sonra dönüş` : end;
}
