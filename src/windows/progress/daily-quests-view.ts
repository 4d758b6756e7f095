import { appendEl } from "#platform/page/elements";
import type { DailyTask, DailyView } from "#shared/protocol/progress/daily-tasks";
import { daysHoursMinutesText } from "#shared/time-texts";
import { redrawFor } from "#ui/frame/redraw";
import { progressBar, rewardText } from "./progress-bits";

const FOOT_TEXT =
  "Görevler her gün 00:00'da (Türkiye saati), haftalık görev Pazartesi yenilenir. Ödüller herhangi bir kasabadaki Bekçi'den alınır; eşyalar hediyedir (satılamaz, takas edilemez).";

export function isTaskDone({ progress, count }: DailyTask): boolean {
  return progress >= count;
}

/** Fills the journal's page of daily tasks. */
export class DailyQuestsView {
  private view: DailyView | null = null;
  private arrivedAt = 0;

  constructor(
    private readonly host: HTMLElement,
    private readonly claim: (index: number) => void,
    private readonly itemName: (itemId: string) => string,
  ) {
    this.draw();
  }

  setView(view: DailyView): void {
    this.view = view;
    this.arrivedAt = performance.now();
    this.draw();
  }

  private draw(): void {
    redrawFor(this.host, () => {
      this.host.replaceChildren();
      if (this.view) this.fill(this.view);
      else appendEl("div", "dq-note", this.host, "Yükleniyor…");
    });
  }

  private fill({ level, dayMs, weekMs, tasks, weekly }: DailyView): void {
    const { host } = this;
    const since = performance.now() - this.arrivedAt;
    const head = appendEl("div", "dq-head", host);
    appendEl("span", null, head, `Sv. ${level} için seçildi`);
    appendEl("span", null, head, `Yeni görevler: ${daysHoursMinutesText(dayMs - since)}`);
    appendEl("div", "dq-section", host, "Bugünün Görevleri");
    if (tasks.length === 0) appendEl("div", "dq-note", host, "Bugün için görev yok.");
    for (const task of tasks) this.addTask(task);
    if (weekly) {
      appendEl("div", "dq-section", host, `Haftalık Görev · ${daysHoursMinutesText(weekMs - since)} kaldı`);
      this.addTask(weekly);
    }
    appendEl("div", "dq-note", host, FOOT_TEXT);
  }

  private addTask(task: DailyTask): void {
    const { index, period, text, progress, count, claimed } = task;
    const isDone = isTaskDone(task);
    const block = appendEl("div", "dq-task", this.host);
    block.classList.toggle("done", isDone);
    block.classList.toggle("claimed", claimed);
    block.classList.toggle("weekly", period === "weekly");
    appendEl("div", "dq-text", block, text);
    const row = appendEl("div", "dq-row", block);
    row.append(progressBar(progress, count));
    const hand = appendEl(
      "button",
      isDone && !claimed ? "primary" : null,
      row,
      claimed ? "Teslim edildi" : "Teslim Et",
    );
    hand.disabled = claimed || !isDone;
    hand.title = isDone ? "Bekçi'nin yanında teslim et" : "Önce görevi bitir";
    hand.onclick = () => this.claim(index);
    appendEl("div", "dq-reward", block, `Ödül: ${rewardText(task, this.itemName) || "—"}`);
  }
}
