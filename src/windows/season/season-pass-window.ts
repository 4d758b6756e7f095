import "./season.css";
import { appendEl } from "#platform/page/elements";
import { formatCount } from "#shared/number-texts";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { SeasonTask, SeasonTrack, SeasonView } from "#shared/protocol/progress/season";
import { formatHoursMinutes, seasonTimeText } from "#shared/time-texts";
import { GameWindow } from "#ui/frame/game-window";
import { redrawFor } from "#ui/frame/redraw";
import type { ItemTooltip } from "#ui/items/item-tooltip";
import { SEASON } from "./season-entry";
import { seasonReadyCount } from "./season-model";
import { SeasonTrackView } from "./season-track";

const GRACE_TEXT =
  "Sezon bitti: görevler ve puan durdu. Ulaştığın seviyelerin ödüllerini bu süre içinde al; süre bitince yeni sezon başlar.";
const ACTIVE_TEXT =
  "Görevlerle ve canavar keserek sezon puanı topla; her 1.000 puan bir seviye. Ödüller tıklayınca envantere hediye olarak gelir. Seviye satın alınmaz.";
const TIME_PREFIXES: Partial<Record<SeasonView["phase"], string>> = {
  before: "Başlamasına",
  grace: "Sezon bitti · ödülleri toplamak için",
};

export interface SeasonHandlers {
  claim(level: number, track: SeasonTrack): void;
  claimAll(): void;
  buyPremium(): void;
}

export class SeasonPassWindow extends GameWindow {
  private readonly head: HTMLElement;
  private readonly track: SeasonTrackView;
  private readonly tasks: HTMLElement;
  private readonly foot: HTMLElement;
  private readonly time = appendEl("span", "sz-time");
  private view: SeasonView | null = null;
  private viewKey = "";
  private arrivedAt = 0;
  private minutesLeft = Number.NaN;
  private balance = 0;
  private hasScrolled = false;

  constructor(
    host: HTMLElement,
    map: MapInfo,
    private readonly tooltip: ItemTooltip,
    private readonly handlers: SeasonHandlers,
  ) {
    super(host, "season", SEASON.name, "season");
    this.head = appendEl("div", "sz-head", this.root);
    this.track = new SeasonTrackView(map, tooltip, (level, track) => handlers.claim(level, track));
    this.root.append(this.track.el);
    this.tasks = appendEl("div", "sz-tasks", this.root);
    this.foot = appendEl("div", "sz-foot", this.root);
  }

  /** Draws only when more than the countdowns has changed. */
  setView(view: SeasonView, arrivedAt: number): void {
    this.view = view;
    this.arrivedAt = arrivedAt;
    const key = JSON.stringify({ ...view, msLeft: 0, dailyMs: 0, weeklyMs: 0 });
    if (key === this.viewKey) return;
    this.viewKey = key;
    this.draw();
  }

  setBalance(balance: number): void {
    if (balance === this.balance) return;
    this.balance = balance;
    this.draw();
  }

  /** @frame The text changes once a minute. */
  frame(now: number): void {
    const { view } = this;
    if (!view || view.phase === "none" || !this.isOpen) return;
    const left = Math.max(0, view.msLeft - (now - this.arrivedAt));
    const minutes = Math.ceil(left / 60_000);
    if (minutes === this.minutesLeft) return;
    this.minutesLeft = minutes;
    this.time.textContent = `${TIME_PREFIXES[view.phase] ?? "Bitimine"} ${seasonTimeText(left)}`;
    this.drawTasks(view); // their titles say when they are renewed
  }

  protected override opened(): void {
    this.hasScrolled = false;
    this.draw();
  }

  protected override closed(): void {
    this.tooltip.hide();
  }

  protected override draw(): void {
    const { view } = this;
    if (!this.isOpen) return;
    if (!view || view.phase === "none") {
      this.head.textContent = view ? "Şu an Sezon Yolu yok." : "Sezon Yolu yükleniyor…";
      for (const part of [this.track.el, this.tasks, this.foot]) part.replaceChildren();
      return;
    }
    this.tooltip.hide();
    redrawFor(this.root, () => {
      this.drawHead(view);
      this.track.draw(view);
      if (!this.hasScrolled) this.track.scrollToNext(view);
      this.hasScrolled = true;
    });
    this.foot.textContent = view.phase === "grace" ? GRACE_TEXT : ACTIVE_TEXT;
    this.minutesLeft = Number.NaN;
    this.frame(performance.now());
  }

  private drawHead(view: SeasonView): void {
    const { name, level, levels, inLevel, need } = view;
    this.head.replaceChildren();
    const title = appendEl("div", "sz-title", this.head);
    appendEl("b", "sz-name", title, name);
    title.append(this.time);
    const block = appendEl("div", "sz-level", this.head);
    appendEl("span", "sz-level-num", block, `Seviye ${level} / ${levels}`);
    addBar(block, "sz-bar", need > 0 ? inLevel / need : 1);
    const points = need > 0 ? `${formatCount(inLevel)} / ${formatCount(need)} puan` : "En üst seviye";
    appendEl("span", "sz-points", block, points);
    this.drawActions(view);
  }

  private drawActions(view: SeasonView): void {
    const { premium, phase, price } = view;
    const actions = appendEl("div", "sz-actions", this.head);
    const ready = seasonReadyCount(view);
    const all = appendEl("button", "primary sz-all", actions, ready > 0 ? `Hepsini Al (${ready})` : "Hepsini Al");
    all.disabled = ready === 0;
    all.onclick = () => this.handlers.claimAll();
    if (premium) appendEl("span", "sz-premium-on", actions, "Premium açık");
    else if (phase === "active" && price > 0) {
      const buy = appendEl("button", "sz-buy", actions, `Premium'u Aç · ${formatCount(price)} EP`);
      const balance = formatCount(this.balance);
      const isShort = this.balance < price;
      buy.disabled = isShort;
      buy.title = isShort ? `Yeterli Ejder Paran yok (${balance} EP)` : `Ejder Paran: ${balance}`;
      buy.onclick = () => this.handlers.buyPremium();
    }
  }

  private drawTasks({ tasks, dailyMs, weeklyMs, play, playCap }: SeasonView): void {
    this.tasks.replaceChildren();
    const since = performance.now() - this.arrivedAt;
    const daily = this.addTaskBox(`Günlük görevler · ${formatHoursMinutes(dailyMs - since)} sonra yenilenir`);
    const weekly = this.addTaskBox(`Haftalık görevler · ${seasonTimeText(weeklyMs - since)} sonra yenilenir`);
    for (const task of tasks) addTask(task.period === "daily" ? daily : weekly, task);
    const kills = appendEl("div", "sz-task play", daily);
    appendEl("span", "sz-task-name", kills, "Canavar kes (her biri 1 puan)");
    addBar(kills, "sz-mini", playCap > 0 ? play / playCap : 0);
    appendEl("span", "sz-task-count", kills, `${formatCount(play)} / ${formatCount(playCap)}`);
  }

  private addTaskBox(title: string): HTMLElement {
    const box = appendEl("div", "sz-task-box", this.tasks);
    appendEl("div", "sz-task-title", box, title);
    return box;
  }
}

function addTask(box: HTMLElement, { id, name, progress, target, xp, done }: SeasonTask): void {
  const row = appendEl("div", done ? "sz-task done" : "sz-task", box);
  row.dataset.id = id;
  appendEl("span", "sz-task-name", row, name);
  addBar(row, "sz-mini", target > 0 ? progress / target : 0);
  const points = `+${formatCount(xp)}`;
  const count = done ? `✓ ${points}` : `${formatCount(progress)} / ${formatCount(target)} · ${points}`;
  appendEl("span", "sz-task-count", row, count);
}

function addBar(parent: HTMLElement, className: string, share: number): void {
  const bar = appendEl("div", className, parent);
  appendEl("div", "sz-fill", bar).style.width = `${Math.min(100, share * 100)}%`;
}
