import { registerTitleColor } from "#entities/view/title-style";
import type { Notice } from "#platform/page/notice";
import type { Send } from "#platform/server/room-link";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import type { AchievementsView, AchievementUnlocked, ProgressResult } from "#shared/protocol/progress/achievements";
import type { DailyView } from "#shared/protocol/progress/daily-tasks";
import type { LeaderboardsMessage } from "#shared/protocol/progress/leaderboards";
import { dailyQuestsHook } from "#windows/quests/daily-quests-hook";
import type { QuestJournal } from "#windows/quests/quest-journal";
import type { RankingsWindow } from "#windows/rankings/rankings-window";
import { AchievementToast } from "./achievement-toast";
import { AchievementsWindow, isRewardWaiting } from "./achievements-window";
import { DailyQuestsView, isTaskDone } from "./daily-quests-view";
import { LEADERBOARDS, LeaderboardsView } from "./leaderboards-view";

const PROGRESS_REFRESH_MS = 3000;

export interface ProgressOptions {
  host: HTMLElement;
  send: Send;
  journal: Pick<QuestJournal, "dailyHost" | "onDailyShown" | "showTab" | "isOpen" | "tab">;
  rankings: Pick<RankingsWindow, "addTab" | "openInspect">;
  itemName(itemId: string): string;
  notice: Notice;
  system(text: string): void;
  /** Rewards to claim. */
  onWaiting(count: number): void;
}

/** Achievements, the journal's daily tasks and the boards of the best. */
export class ProgressController {
  private readonly achievements: AchievementsWindow;
  private readonly daily: DailyQuestsView;
  private readonly boards: LeaderboardsView;
  private readonly toast: AchievementToast;
  private readonly refresh: ReturnType<typeof setInterval>;
  private rewards = 0;
  private doneTasks = 0;

  constructor(private readonly options: ProgressOptions) {
    const { host, send, journal, rankings, itemName } = options;
    const askDaily = () => send("dailyView", EMPTY_PAYLOAD);
    const askAchievements = () => send("achievementsView", EMPTY_PAYLOAD);
    this.daily = new DailyQuestsView(journal.dailyHost, (index) => send("dailyClaim", { index }), itemName);
    journal.onDailyShown = askDaily;
    dailyQuestsHook.openDaily = () => journal.showTab("daily", true);
    this.achievements = new AchievementsWindow(host, {
      ask: askAchievements,
      claim: (id) => send("achievementClaim", { id }),
      wear: (id) => send("achievementTitle", { id }),
      itemName,
    });
    this.toast = new AchievementToast(host);
    this.boards = new LeaderboardsView((id, name) => rankings.openInspect(id, name));
    for (const { id, label } of LEADERBOARDS) {
      rankings.addTab(id, label, this.boards.pages.get(id)!, () => send("leaderboards", EMPTY_PAYLOAD));
    }
    askDaily();
    askAchievements();
    this.refresh = setInterval(() => {
      if (journal.isOpen && journal.tab === "daily") askDaily();
      if (this.achievements.isOpen) askAchievements();
    }, PROGRESS_REFRESH_MS);
  }

  onDaily(view: DailyView): void {
    this.daily.setView(view);
    const tasks = view.weekly ? [...view.tasks, view.weekly] : view.tasks;
    this.doneTasks = tasks.filter((task) => !task.claimed && isTaskDone(task)).length;
    this.badge();
  }

  onAchievements(view: AchievementsView): void {
    for (const { title, titleColor } of view.list) registerTitleColor(title, titleColor);
    this.achievements.setView(view);
    this.rewards = view.list.filter(isRewardWaiting).length;
    this.badge();
  }

  onLeaderboards(message: LeaderboardsMessage): void {
    this.boards.set(message);
  }

  onUnlock(unlocked: AchievementUnlocked): void {
    this.toast.push(unlocked);
    this.options.send("achievementsView", EMPTY_PAYLOAD);
  }

  /** @frame */
  frame(now: number): void {
    this.toast.update(now);
  }

  onNotice(text: string): void {
    this.options.system(text);
  }

  onResult({ ok, message }: ProgressResult): void {
    if (!message) return;
    if (ok) this.options.system(message);
    this.options.notice(message, ok ? "ok" : "error");
  }

  toggle(): void {
    this.achievements.toggle();
  }

  dispose(): void {
    clearInterval(this.refresh);
  }

  escape(): boolean {
    return this.achievements.close();
  }

  private badge(): void {
    this.options.onWaiting(this.doneTasks + this.rewards);
  }
}
