// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WorldRoom } from "#platform/server/room-link";
import { testRequests } from "#platform/server/test-requests";
import type { AchievementEntry } from "#shared/protocol/progress/achievements";
import type { DailyTask } from "#shared/protocol/progress/daily-tasks";
import { dailyQuestsHook } from "#windows/quests/daily-quests-hook";
import { QuestJournal } from "#windows/quests/quest-journal";
import { sortAchievements } from "./achievements-window";
import { ProgressMessageBuffer } from "./progress-buffer";
import { ProgressController } from "./progress-controller";

const entry = (id: string, change: Partial<AchievementEntry> = {}): AchievementEntry => ({
  id,
  name: id,
  description: "",
  category: "Av",
  points: 10,
  progress: 0,
  target: 10,
  unlockedAt: 0,
  claimed: false,
  title: "",
  titleColor: "#ffaa00",
  gold: 0,
  itemId: "",
  itemQty: 0,
  ...change,
});
const task = (index: number, progress: number, change: Partial<DailyTask> = {}): DailyTask => ({
  index,
  period: "daily",
  text: `Görev ${index}`,
  progress,
  count: 10,
  claimed: false,
  gold: 100,
  itemId: "",
  itemQty: 0,
  ...change,
});

function start() {
  const handlers = new Map<string, (payload: unknown) => void>();
  const room = { onMessage: (type: string, handler: never) => handlers.set(type, handler) } as unknown as WorldRoom;
  const say = (type: string, payload: unknown) => handlers.get(type)?.(payload);
  const calls = { send: vi.fn(), notice: vi.fn(), system: vi.fn(), onWaiting: vi.fn() };
  const rankings = { addTab: vi.fn(), openInspect: vi.fn() };
  const buffer = new ProgressMessageBuffer(room);
  const requests = testRequests(calls.send);
  const attach = () => {
    const host = document.body;
    const journal = new QuestJournal(host, {} as never, {} as never);
    const progress = new ProgressController({ host, journal, rankings, itemName: (id) => id, ...calls, ...requests });
    buffer.attach(progress);
    return { progress, journal };
  };
  return { ...calls, pending: requests.pending, rankings, say, attach };
}
const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
const press = (text: string) =>
  all("button")
    .find((button) => button.textContent === text)!
    .click();

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  dailyQuestsHook.openDaily = null;
  document.body.replaceChildren();
  vi.useRealTimers();
});

test("rewards wait on the badge; experience alone can be taken but does not call", () => {
  const { say, attach, send, pending, notice, onWaiting } = start();
  const list = [
    entry("half", { progress: 5 }),
    entry("xp", { unlockedAt: 5, xp: 900 }),
    entry("most", { progress: 9 }),
    entry("gold", { unlockedAt: 5, gold: 50 }),
    entry("odd", { target: 0, category: "Tuhaf" }),
  ];
  expect(sortAchievements(list).map(({ id }) => id)).toEqual(["gold", "most", "half", "odd", "xp"]);
  say("achievements", { points: 20, title: "gone", list });
  say("daily", { level: 5, dayMs: 1, weekMs: 1, tasks: [task(0, 12), task(1, 3)], weekly: task(9, 10) });
  const { progress } = attach();
  expect(onWaiting).toHaveBeenLastCalledWith(3);
  progress.toggle();
  expect(all(".ach-title-line")[0]?.textContent).toBe("Unvan: seviye unvanı");
  press("Tuhaf 0/1");
  expect(all(".ach-row")).toHaveLength(1);
  say("achievements", { points: 20, title: "", list: list.slice(0, 4) });
  expect(all(".ach-tabs .active")[0]?.textContent).toBe("Tümü 2/4");
  expect(all(".ach-actions")).toHaveLength(2);
  press("Ödülü Al");
  press("Ödülü Al");
  expect(send.mock.calls.filter(([type]) => type === "achievementClaim")).toEqual([
    ["achievementClaim", { id: "gold" }],
  ]);
  pending.resolve("achievementClaim");
  say("progressResult", { action: "achievementClaim", ok: false, message: "Çantan dolu" });
  expect(notice).toHaveBeenLastCalledWith("Çantan dolu", "error");
  press("Ödülü Al");
  expect(send).toHaveBeenLastCalledWith("achievementClaim", { id: "gold" });
});

test("the quest keeper's button opens the daily tasks, which stay fresh while they show", () => {
  const { say, attach, send } = start();
  const { journal } = attach();
  dailyQuestsHook.openDaily?.();
  expect([journal.isOpen, journal.tab]).toEqual([true, "daily"]);
  send.mockClear();
  vi.advanceTimersByTime(3000);
  expect(send.mock.calls.map(([type]) => type)).toEqual(["dailyView"]);
  say("daily", { level: 5, dayMs: 90_000_000, weekMs: 1, tasks: [task(0, 12), task(1, 3)], weekly: null });
  expect(all(".pg-text").map((text) => text.textContent)).toEqual(["10 / 10", "3 / 10"]);
  expect(all(".dq-head")[0]?.textContent).toContain("Yeni görevler: 1 gün 1 sa");
  for (const button of all(".dq-row > button")) button.click();
  expect(send.mock.calls.filter(([type]) => type === "dailyClaim")).toEqual([["dailyClaim", { index: 0 }]]);
});

test("achievements are celebrated one by one, at most five in a row", () => {
  const { say, attach } = start();
  for (let k = 0; k < 7; k++) say("achievementUnlocked", { name: `A${k}`, points: k, title: "", reward: false });
  const { progress } = attach();
  const seen: (string | null | undefined)[] = [];
  while (all(".ach-toast.show").length > 0) {
    seen.push(all(".ach-toast-name")[0]?.textContent);
    vi.advanceTimersByTime(3900);
    progress.frame(performance.now());
  }
  expect(seen).toEqual(["A0", "A2", "A3", "A4", "A5", "A6"]);
});

test("each board asks when it is shown, and leads to the gear of the best", () => {
  const { say, attach, send, rankings } = start();
  attach();
  const pages = rankings.addTab.mock.calls as [string, string, HTMLElement, () => void][];
  document.body.append(...pages.map(([, , page]) => page));
  expect(pages[0]?.[2].textContent).toContain("Yükleniyor…");
  pages[0]?.[3]();
  expect(send).toHaveBeenLastCalledWith("leaderboards", {});
  const rows = [{ rank: 1, id: 7, name: "Şirin", cls: "mage", value: 40, sub: 12_000 }];
  say("leaderboards", {
    boards: [
      { id: "level", rows, me: null },
      { id: "guildWar", rows: [], me: null },
    ],
  });
  expect(pages[0]?.[2].textContent).toContain("1.Şirin40—12.000Sen: sırada değilsin");
  expect(pages[3]?.[2].textContent).toContain("Henüz lonca savaşı kazanan yok.");
  all(".rk-row.top1")[0]?.click();
  expect(rankings.openInspect).toHaveBeenCalledWith(7, "Şirin");
});
