import { withKeyNames } from "#control/input/key-placeholders";
import { appendEl } from "#platform/page/elements";
import type { AutoHuntView } from "#shared/protocol/world/auto-hunt";
import { hoursMinutesText, shortDuration } from "#shared/time-texts";
import { autoHuntLeftMs, autoHuntResetText, groupBudgetRows } from "./auto-hunt-texts";

const HOUR = 3_600_000;

/** How much of the day's hunting time is left, and what VIP would add. */
export class HuntBudget {
  readonly el = appendEl("div", "ah-budget");
  private readonly left = appendEl("div", "ah-budget-left", this.el);
  private readonly track = appendEl("div", "ah-budget-track", this.el);
  private readonly bar = appendEl("div", "ah-budget-bar", this.track);
  private readonly reset = appendEl("div", "ah-budget-reset", this.el);
  private readonly hours = appendEl("div", "ah-hours", this.el);
  private key = "";

  constructor(
    /** The short form on the button. */
    private readonly short: HTMLElement,
  ) {
    this.el.hidden = true;
  }

  /** `time`: server clock. */
  show(view: AutoHuntView | null, time: number): void {
    const budget = view?.budgetMs ?? 0;
    if (!view || budget <= 0) {
      this.el.hidden = true;
      this.short.textContent = "";
      this.key = "";
      return;
    }
    const leftMs = autoHuntLeftMs(view, time);
    const locked = !view.allowed && !view.exhausted && !view.on;
    const resetText = autoHuntResetText(view, time);
    const hours = view.hoursTable.map((row) => row.hours);
    const key = [shortDuration(leftMs), resetText, locked, view.vipLevel, budget, hours].join("|");
    if (key === this.key) return;
    this.key = key;
    const used = leftMs === 0 && !locked;
    this.short.textContent = locked ? "" : used ? "00:00'da" : shortDuration(leftMs);
    this.el.hidden = false;
    this.el.classList.toggle("used", used);
    const vip = view.vipLevel > 0 ? `VIP ${view.vipLevel}` : "VIP'siz";
    this.left.textContent = locked
      ? "Günlük Oto Av süresi VIP seviyene göre değişir."
      : `Bugün kalan: ${hoursMinutesText(leftMs)} / ${Math.round(budget / HOUR)} sa (${vip})`;
    this.track.hidden = locked;
    this.bar.style.width = `${locked ? 0 : Math.round((leftMs / budget) * 100)}%`;
    const about = used
      ? `Bugünkü süren doldu. ${resetText}`
      : "Süre yalnız Oto Av açıkken azalır; hesabındaki bütün karakterler aynı süreyi kullanır.";
    this.reset.textContent =
      view.vipLevel > 0 ? about : withKeyNames(`${about} VIP ile günlük süren uzar (Mağaza, {shop}).`);
    this.listHours(view, locked);
  }

  private listHours({ hoursTable, vipLevel }: AutoHuntView, locked: boolean): void {
    this.hours.replaceChildren(
      appendEl("div", "ah-hours-title", null, "Günlük Oto Av süresi (herkese açık; VIP ile uzar)"),
    );
    for (const { label, hours, from, to } of groupBudgetRows(hoursTable)) {
      const cell = appendEl("div", "ah-hours-cell", this.hours);
      cell.classList.toggle("mine", !locked && vipLevel >= from && vipLevel <= to);
      appendEl("span", null, cell, label);
      appendEl("b", null, cell, `${hours} sa`);
    }
  }
}
