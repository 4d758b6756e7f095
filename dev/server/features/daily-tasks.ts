import type { DailyTask } from "#shared/protocol/progress/daily-tasks";
import type { CharId, ServerTime } from "#shared/protocol/words";
import { nothing, record, whole } from "../checks";
import { xpToNext } from "../content/classes";
import { DAILY_TASKS, type DailyTaskDef, WEEKLY_TASK } from "../content/daily-tasks";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { grantXp } from "../simulation/experience";
import { exchange, newItem } from "../store/bag";
import { TaskLog } from "../store/task-log";
import { dayOf, nextMidnight, nextMonday, weekOf } from "../store/turkish-days";
import { deliver } from "./mail";

const TASKS_A_DAY = 5;

/** The rewards follow the level that the player had when the day's tasks were drawn. */
interface Diary {
  drawnAt: ServerTime;
  level: number;
  log: TaskLog;
}

class Diaries {
  private readonly byOwner = new Map<CharId, Diary>();

  of(player: Player, now: number): Diary {
    const { id, level } = player.character;
    const last = this.byOwner.get(id);
    if (last && dayOf(last.drawnAt) === dayOf(now)) return last;
    const diary = { drawnAt: now, level, log: last?.log ?? new TaskLog() };
    this.byOwner.set(id, diary);
    if (last) payLeft(player, last, now);
    return diary;
  }
}

on("dailyView", nothing, show);
whenChanged((_, now) => dayOf(now), show);

function show(player: Player): void {
  player.send("daily", viewOf(player));
}

on("dailyClaim", record({ index: whole(0, TASKS_A_DAY) }), (player, { index }) => {
  const now = Date.now();
  const { level, log } = diaryOf(player, now);
  const task = tasksOf(now)[index];
  const entry = task && log.of(task, now);
  const answer = (ok: boolean, message: string) => player.send("progressResult", { action: "dailyClaim", ok, message });
  if (!player.isNear(player.room.info.questNpc)) return answer(false, "Ödülü almak için Bekçi'nin yanına git");
  if (!task || !entry || entry.progress < task.target) return answer(false, "Bu görev henüz bitmedi");
  if (entry.claimed) return answer(false, "Bu ödülü zaten aldın");
  const { xp, gold, itemId, itemQty } = rewardOf(task, level);
  const items = itemId ? [newItem(itemId, itemQty, { bound: true })] : [];
  if (!exchange(player.character, [], items)) return answer(false, "Çantan dolu");
  entry.claimed = true;
  player.character.gold += gold;
  grantXp(player, xp);
  player.show("daily", viewOf(player));
  answer(true, `Görev ödülü alındı: ${task.text}`);
});

when("did", (player, deed) => {
  const now = Date.now();
  for (const { text, period } of diaryOf(player, now).log.count(tasksOf(now), deed, now)) {
    const kind = period === "weekly" ? "Haftalık" : "Günlük";
    player.send("progressNotice", { text: `${kind} görev bitti (${text}). Ödülün Bekçi'de.` });
    show(player);
  }
});

/** Draws the day's tasks on arrival, which also pays yesterday's rewards. */
when("arrived", (player) => {
  diaryOf(player, Date.now());
});

/** Pays the rewards that were never fetched, when the tasks change. */
function payLeft(player: Player, { drawnAt, level, log }: Diary, now: number): void {
  for (const task of tasksOf(drawnAt)) {
    const entry = log.of(task, drawnAt);
    const goesOn = task.period === "weekly" && weekOf(drawnAt) === weekOf(now);
    if (goesOn || entry.claimed || entry.progress < task.target) continue;
    entry.claimed = true;
    const { xp, gold, itemId, itemQty } = rewardOf(task, level);
    if (itemId) deliver(player, [newItem(itemId, itemQty, { bound: true })], "Günlük görevler");
    player.character.gold += gold;
    grantXp(player, xp);
    player.changed();
    player.send("progressNotice", { text: `Almadığın görev ödülü verildi (${task.text})` });
  }
}

function diaryOf(player: Player, now: number): Diary {
  return player.world.part(Diaries).of(player, now);
}

/** The weekly one last. */
function tasksOf(now: number): DailyTaskDef[] {
  const first = dayOf(now) % DAILY_TASKS.length;
  return [...[...DAILY_TASKS.slice(first), ...DAILY_TASKS].slice(0, TASKS_A_DAY), WEEKLY_TASK];
}

function rewardOf({ xpPercent, goldPerLevel, itemId = "", itemQty = 0 }: DailyTaskDef, level: number) {
  return { xp: Math.round((xpToNext(level) * xpPercent) / 100), gold: goldPerLevel * level, itemId, itemQty };
}

function viewOf(player: Player) {
  const now = Date.now();
  const { level, log } = diaryOf(player, now);
  const rows = tasksOf(now).map((task, index): DailyTask => {
    const { progress, claimed } = log.of(task, now);
    const { text, period, target: count } = task;
    return { index, period, text, progress, count, claimed, ...rewardOf(task, level) };
  });
  const weekly = rows.pop() ?? null;
  return { level, dayMs: nextMidnight(now) - now, weekMs: nextMonday(now) - now, tasks: rows, weekly };
}
