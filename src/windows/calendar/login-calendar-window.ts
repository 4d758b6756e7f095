import "./calendar.css";
import { appendEl } from "#platform/page/elements";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { CalendarReward, CalendarView } from "#shared/protocol/progress/calendar";
import { formatHoursMinutes } from "#shared/time-texts";
import { GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import { makeItemIcon } from "#ui/items/item-icon";
import { CALENDAR } from "./calendar-entry";
import { calendarCellState, calendarRewardText } from "./calendar-model";

const STREAK_LABEL =
  "Seri ödülleri (her gün almayı sürdür; bir gün kaçarsa seri sıfırlanır, takvim kaldığı yerden sürer):";

/** Four weeks of small presents; only today's can be taken. */
export class LoginCalendarWindow extends GameWindow {
  private readonly head: HTMLElement;
  private readonly grid: HTMLElement;
  private readonly streak: HTMLElement;
  private readonly foot: HTMLElement;
  private view: CalendarView | null = null;
  private nextDayAt = 0;
  private minutesLeft = -1;

  constructor(
    host: HTMLElement,
    private readonly map: MapInfo,
    private readonly handlers: { claim(): void; ask(): void },
  ) {
    super(host, "calendar", CALENDAR.name, "calendar");
    this.head = appendEl("div", "cal-head", this.root);
    this.grid = appendEl("div", "cal-grid", this.root);
    this.streak = appendEl("div", "cal-streak", this.root);
    this.foot = appendEl("div", "cal-foot", this.root);
  }

  override ask(): void {
    this.handlers.ask();
  }

  /** `arrivedAt`: page clock. */
  setView(view: CalendarView, arrivedAt: number): void {
    this.view = view;
    this.nextDayAt = arrivedAt + view.nextDayMs;
    this.draw();
  }

  /** @frame The text changes once a minute. */
  frame(now: number): void {
    const { view } = this;
    if (!view || !this.isOpen) return;
    const minutes = Math.ceil((this.nextDayAt - now) / 60_000);
    if (minutes === this.minutesLeft) return;
    if (minutes < 0 && this.minutesLeft >= 0) this.ask(); // a new day has begun
    this.minutesLeft = minutes;
    const what = view.claimedToday ? "Yarının kutusu" : "Bugünün kutusu bitiyor";
    const vip = view.vip && view.vipExtra.length > 0 ? ` · VIP her gün ek: ${this.rewards(view.vipExtra)}` : "";
    const left = formatHoursMinutes(this.nextDayAt - now);
    this.foot.textContent = `${what}: ${left} sonra (00:00 Türkiye saati)${vip}. Hepsi hediye.`;
  }

  protected override draw(): void {
    const { view } = this;
    if (!this.isOpen) return;
    if (!view) {
      this.head.textContent = "Takvim yükleniyor…";
      return;
    }
    redrawFor(this.root, () => {
      this.drawHead(view);
      this.grid.replaceChildren(...view.boxes.map((rewards, box) => this.makeBox(view, rewards, box)));
      this.drawStreak(view);
    });
    this.minutesLeft = -1;
    this.frame(performance.now());
  }

  private drawHead({ streak, streakRewards }: CalendarView): void {
    const next = streakRewards.find(({ day }) => day > streak);
    this.head.replaceChildren(
      appendEl("b", null, null, streak > 0 ? `Seri: ${streak} gün` : "Seri: yok"),
      next ? ` · ${next.day}. gün seri ödülü: ${this.rewards(next.rewards)}` : "",
    );
  }

  private makeBox(view: CalendarView, rewards: readonly CalendarReward[], index: number): HTMLElement {
    const state = calendarCellState(view, index);
    const day = index + 1;
    const isToday = state === "today";
    const box = appendEl(isToday ? "button" : "div", `cal-box ${state}`);
    box.dataset.day = String(day);
    box.title = `${day}. gün: ${this.rewards(rewards)}${isToday ? " — almak için tıkla" : ""}`;
    appendEl("span", "cal-day", box, String(day));
    const [face] = rewards;
    if (face) {
      const icon = appendEl("span", "cal-icon", box);
      if (!face.itemId) icon.textContent = "EP";
      else if (ownEntry(this.map.items, face.itemId)) icon.append(makeItemIcon(this.map, face.itemId));
      if (face.qty > 1) appendEl("span", "cal-qty", box, `×${face.qty}`);
    }
    if (state === "claimed" || state === "claimedToday") appendEl("span", "cal-tick", box, "✓");
    if (box instanceof HTMLButtonElement) {
      box.disabled = this.busy;
      box.onclick = () => this.handlers.claim();
    }
    return box;
  }

  private drawStreak({ streak, streakRewards }: CalendarView): void {
    this.streak.replaceChildren(appendEl("span", "cal-streak-label", null, STREAK_LABEL));
    for (const { day, rewards } of streakRewards) {
      const chip = appendEl("span", streak >= day ? "cal-chip reached" : "cal-chip", this.streak, String(day));
      chip.title = `Seri ${day}. gün: ${this.rewards(rewards)}`;
    }
  }

  private rewards(rewards: readonly CalendarReward[]): string {
    return calendarRewardText(this.map, rewards);
  }
}
