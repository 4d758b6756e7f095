/** The fight against a world boss: its life, the time, who hit how much, and what it brought. */
import { appendEl } from "../../boot/page/elements";
import { formatCount } from "../../shared/number-texts";
import type { ArenaResult, ArenaView } from "../../shared/protocol/world/arena";
import { BOSS_REWARD_CLAIMED_TEXT } from "../../shared/social/event-texts";
import { iconUrl } from "../items/item-icon";
import { formatClock } from "./arena-rows";
import "./arena.css";

/** Offsets are server clock minus `Date.now()`, taken when `arenaEvents` arrived. */
export class ArenaHud {
  private readonly el: HTMLElement;
  private readonly title: HTMLElement;
  private readonly fill: HTMLElement;
  private readonly hpText: HTMLElement;
  private readonly timer: HTMLElement;
  private readonly list: HTMLElement;
  private readonly own: HTMLElement;
  private readonly rewards: HTMLElement;

  private view: ArenaView | null = null;
  private offset = 0;
  private rankingKey = "";
  private timerText = "";
  private result: HTMLElement | null = null;
  private resultKey = "";

  constructor(
    private readonly host: HTMLElement,
    private readonly itemName: (itemId: string) => string,
  ) {
    this.el = appendEl("div", "arena-hud", host);
    this.el.hidden = true;
    this.title = appendEl("div", "arena-title", this.el);
    this.fill = appendEl("div", null, appendEl("div", "arena-hp", this.el));
    this.hpText = appendEl("div", "arena-hp-text", this.el);
    this.timer = appendEl("div", "arena-timer", this.el);
    appendEl("div", "arena-head", this.el, "Hasar sıralaması");
    this.list = appendEl("ol", "arena-list", this.el);
    this.own = appendEl("div", "arena-me", this.el);
    this.rewards = appendEl("div", "arena-rewards", this.el);
  }

  set(view: ArenaView, offset: number): void {
    const { bossName, participants, hp, maxHp, phase, kind, top, me, rewards, result, startsAt } = view;
    this.view = view;
    this.offset = offset;
    this.el.hidden = false;
    this.el.classList.toggle("vip", kind === "vip");
    this.title.textContent = `${bossName} · ${participants} kişi`;
    const share = maxHp > 0 ? Math.min(100, Math.max(0, (hp / maxHp) * 100)) : 0;
    this.fill.style.width = `${share.toFixed(1)}%`;
    this.hpText.textContent =
      phase === "gathering" ? `Can: ${formatCount(maxHp)}` : `${formatCount(hp)} / ${formatCount(maxHp)}`;
    const rankingKey = JSON.stringify([top, me, rewards, phase === "gathering", result !== undefined]);
    if (rankingKey !== this.rankingKey) {
      this.rankingKey = rankingKey;
      this.showRanking(view);
    }
    if (result) this.showResult(view, result, `${startsAt}:${result.outcome}`);
    this.tick(Date.now());
  }

  /** Every frame; `Date.now()`. */
  tick(now: number): void {
    if (!this.view) return;
    const text = timerText(this.view, now + this.offset);
    if (text === this.timerText) return;
    this.timerText = text;
    this.timer.textContent = text;
  }

  private showRanking({ top, me, rewards = [], phase, result }: ArenaView): void {
    this.list.replaceChildren(
      ...top.map(({ rank, name, damage, vip }) => {
        const row = appendEl("li");
        appendEl("span", `an-name${vip > 0 ? " vip-name" : ""}`, row, `${rank}. ${name}`);
        appendEl("span", "an-dmg", row, formatCount(damage));
        return row;
      }),
    );
    if (top.length === 0) {
      appendEl("li", "an-empty", this.list, phase === "gathering" ? "Boss uyanınca vur!" : "Henüz hasar yok");
    }
    const claimed = me.claimed && !result;
    this.own.textContent = ownText(me) + (claimed ? ` · ${BOSS_REWARD_CLAIMED_TEXT}` : "");
    this.own.classList.toggle("claimed", claimed);
    this.rewards.hidden = rewards.length === 0;
    this.rewards.replaceChildren(...rewards.map((text) => appendEl("div", null, null, text)));
  }

  /** Once for each fight: whoever has closed it does not see it again. */
  private showResult(view: ArenaView, result: ArenaResult, key: string): void {
    if (key === this.resultKey) return;
    this.resultKey = key;
    this.result?.remove();
    const panel = appendEl("div", `arena-result${view.kind === "vip" ? " vip" : ""}`, this.host);
    this.result = panel;
    appendEl("div", "arena-title", panel, view.bossName + (result.outcome === "won" ? " yenildi!" : " kaçtı!"));
    appendEl("div", null, panel, `${view.participants} kişi · toplam ${formatCount(result.totalDamage)} hasar`);
    const list = appendEl("ol", "ar-top", panel);
    for (const { rank, name, damage, pct, vip } of result.top) {
      const row = appendEl("li", rank === result.me.rank ? "me" : null, list);
      appendEl("span", null, row, `${rank}.`);
      appendEl("span", `an-name${vip > 0 ? " vip-name" : ""}`, row, name);
      appendEl("span", "an-dmg", row, formatCount(damage));
      appendEl("span", null, row, `%${pct.toFixed(1)}`);
    }
    const { rank, damage, pct } = result.me;
    const own =
      rank > 0
        ? `Senin sıran: ${rank}. · ${formatCount(damage)} hasar (%${pct.toFixed(1)})`
        : "Bu savaşta hasar vermedin.";
    appendEl("div", "arena-me", panel, own);
    this.appendRewards(panel, result);
    appendEl("button", null, panel, "Kapat").onclick = () => {
      panel.hidden = true;
    };
  }

  private appendRewards(panel: HTMLElement, result: ArenaResult): void {
    const { items, gold, xp, vipPoints, title, titleHours = 0, note, claimed } = result;
    const box = appendEl("div", "arena-rewards", panel);
    appendEl("div", "arena-head", box, "Ödüllerin");
    if (note) appendEl("div", claimed ? "claimed" : null, box, note);
    for (const item of items) {
      const row = appendEl("div", item.box ? "box" : null, box);
      const icon = appendEl("img", null, row);
      icon.src = iconUrl(item.itemId);
      icon.alt = "";
      appendEl("span", null, row, (item.qty > 1 ? `${item.qty}× ` : "") + this.itemName(item.itemId));
      if (item.box) appendEl("small", null, row, "Pazar Kutusu");
    }
    const lines = [
      gold > 0 && `+${formatCount(gold)} altın`,
      xp > 0 && `+${formatCount(xp)} tecrübe`,
      vipPoints > 0 && `+${formatCount(vipPoints)} VIP puanı`,
      title && `"${title}" unvanı (${titleHours} saat)`,
    ];
    for (const line of lines) if (line) appendEl("div", null, box, line);
    if (items.length === 0) return;
    const inBox = "Envanterin dolu olduğu için bazı ödüller Pazar Kutusu'nda: bir Pazarcı'dan al.";
    const hint = items.some((item) => item.box) ? inBox : "Sandıklar envanterinde: açmak için tıkla.";
    appendEl("div", "hint", panel, hint);
  }
}

function ownText({ rank, damage, minDamage }: ArenaView["me"]): string {
  const least = `ödül için en az ${formatCount(minDamage)}`;
  if (rank <= 0) return `Sen: henüz hasar yok (${least})`;
  return `Sen: ${rank}. – ${formatCount(damage)} hasar${damage < minDamage ? ` (${least})` : ""}`;
}

function timerText({ phase, startsAt, endsAt, closesAt }: ArenaView, now: number): string {
  if (phase === "gathering") return `Boss ${formatClock(startsAt - now)} sonra uyanıyor`;
  if (phase === "fight") return `Kaçmasına ${formatClock(endsAt - now)}`;
  const end = phase === "won" ? "Boss yenildi!" : "Boss kaçtı!";
  return closesAt ? `${end} · ${formatClock(closesAt - now)} sonra dönüş` : end;
}
