import { testRequests } from "#platform/server/test-requests";
import { CalendarController } from "#windows/calendar/calendar-controller";
import { ProgressController } from "#windows/progress/progress-controller";
import { dailyQuestsHook } from "#windows/quests/daily-quests-hook";
import { QuestJournal } from "#windows/quests/quest-journal";
import { SeasonController } from "#windows/season/season-controller";
import { CALENDAR_BOXES, STREAK_REWARDS, VIP_EXTRA } from "../../server/content/calendar";
import { SEASON_REWARDS } from "../../server/content/season";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  calendar: (display, stage) => showCalendar(display, stage),
  rest: (display, stage) => showRest(display, stage),
  achievements: (display, stage) => showProgress(display, stage).toggle(),
  daily: showDaily,
  season: showSeason,
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

function makeCalendar({ hud, chat }: Display, { map, log }: Stage): CalendarController {
  return new CalendarController({
    host: hud.root,
    map,
    ...testRequests(log),
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => chat.addSystem(text),
    onWaiting: (waiting) => log("waiting", waiting),
  });
}

function showCalendar(display: Display, stage: Stage): void {
  const calendar = makeCalendar(display, stage);
  calendar.toggleCalendar();
  calendar.onCalendar({
    position: 9,
    claimedToday: false,
    streak: 8,
    streakRewards: STREAK_REWARDS,
    boxes: CALENDAR_BOXES,
    nextDayMs: 27_000_000,
    vip: true,
    vipExtra: VIP_EXTRA,
  });
}

function showRest(display: Display, stage: Stage): void {
  const calendar = makeCalendar(display, stage);
  calendar.setSelf({ premium: 100 });
  const hour = 3_600_000;
  calendar.onRest({ ms: 8 * hour, capMs: 8 * hour, xp: 184_500, gold: 12_640, doublePrice: 40, doublesLeft: 1 });
}

function showDaily(display: Display, stage: Stage): void {
  showProgress(display, stage);
  dailyQuestsHook.openDaily?.();
}

function showProgress({ hud, chat }: Display, { map, log }: Stage): ProgressController {
  const journal = new QuestJournal(
    hud.root,
    () => {},
    () => {},
  );
  const progress = new ProgressController({
    host: hud.root,
    ...testRequests(log),
    journal,
    rankings: { addTab: () => {}, openInspect: () => {} },
    itemName: (id) => map.items[id]?.name ?? id,
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => chat.addSystem(text),
    onWaiting: (count) => log("waiting", count),
  });
  const task = { period: "daily" as const, claimed: false, xp: 4_200, gold: 800, itemId: "hp_l", itemQty: 5 };
  progress.onDaily({
    level: 84,
    dayMs: 27_000_000,
    weekMs: 290_000_000,
    tasks: [
      { ...task, index: 0, text: "Ayaz Yaylası'nda 40 yeti kes", progress: 40, count: 40 },
      { ...task, index: 1, text: "3 metin taşı kır", progress: 1, count: 3 },
      { ...task, index: 2, text: "10 iksir iç", progress: 10, count: 10, claimed: true },
    ],
    weekly: { ...task, index: 9, period: "weekly", text: "5 boss yen", progress: 2, count: 5 },
  });
  const reward = { xp: 0, gold: 0, itemId: "", itemQty: 0 };
  const entry = { ...reward, points: 10, target: 100, unlockedAt: 0, claimed: false, title: "", titleColor: "#ffffff" };
  progress.onAchievements({
    points: 1_240,
    title: "wolf",
    list: [
      {
        ...entry,
        id: "first",
        name: "İlk Kan",
        description: "Bir canavar kes.",
        category: "Av",
        progress: 1,
        target: 1,
      },
      {
        ...entry,
        id: "wolf",
        name: "Kurt Avcısı",
        description: "100 kurt kes.",
        category: "Av",
        progress: 100,
        unlockedAt: Date.now(),
        title: "Bozkırın Oğlu",
        titleColor: "#7fd0ff",
        gold: 5_000,
        itemId: "stone_box",
        itemQty: 2,
      },
      {
        ...entry,
        id: "boss",
        name: "Dev Deviren",
        description: "50 boss yen.",
        category: "Boss",
        progress: 31,
        target: 50,
      },
      { ...entry, id: "smith", name: "Usta Eli", description: "Bir eşyayı +9 yap.", category: "Demirci", progress: 0 },
    ],
  });
  progress.onUnlock({ name: "Kurt Avcısı", points: 25, title: "Bozkırın Oğlu", reward: true });
  return progress;
}

function showSeason({ hud, chat }: Display, { map, tooltip, log }: Stage): void {
  const season = new SeasonController({
    host: hud.root,
    map,
    tooltip,
    ...testRequests(log),
    notice: (text, kind) => hud.notice(text, kind),
    system: (text) => chat.addSystem(text),
    onWaiting: (count) => log("waiting", count),
    buyPremium: (product) => log("buy", product),
    product: () => null,
  });
  season.setSelf({ premium: 420 });
  season.toggle();
  const task = { progress: 20, target: 50, xp: 250, done: false };
  season.onSeason({
    phase: "active",
    name: "Gök Kurdun Yolu",
    msLeft: 3_000_000_000,
    level: 7,
    levels: 20,
    inLevel: 640,
    need: 1_000,
    premium: false,
    price: 600,
    rewards: SEASON_REWARDS,
    claimed: [1, 2, 3, 4, 5].map((level) => `${level}:free`),
    play: 120,
    playCap: 500,
    tasks: [
      { ...task, id: "a", name: "50 canavar kes", period: "daily" },
      { ...task, id: "b", name: "2 metin taşı kır", period: "daily", progress: 2, target: 2, done: true },
      { ...task, id: "c", name: "3 boss kes", period: "weekly", progress: 1, target: 3, xp: 800 },
      { ...task, id: "d", name: "Bir zindanı bitir", period: "weekly", progress: 0, target: 1, xp: 1_000 },
    ],
    dailyMs: 27_000_000,
    weeklyMs: 290_000_000,
  });
}
