import type { SeasonReward } from "#shared/protocol/progress/season";
import type { Task } from "../store/task-log";

const DAY = 86_400_000;
const SEASON_MS = 60 * DAY;
const GRACE_MS = 4 * DAY;
/** The first season begins when the server starts: a restart forgets all progress. */
const FIRST_AT = Date.now();

export const SEASON_LEVELS = 20;
export const POINTS_PER_LEVEL = 1_000;
/** Points from kills that a day gives at most. */
export const PLAY_CAP = 500;

const NAMES = ["Gök Kurdun Yolu", "Altın Elma Yolu", "Ejder Nefesi Yolu"];

export interface SeasonDates {
  number: number;
  name: string;
  phase: "active" | "grace";
  endsAt: number;
}

export function seasonAt(now: number): SeasonDates {
  const number = Math.max(0, Math.floor((now - FIRST_AT) / SEASON_MS));
  const closesAt = FIRST_AT + (number + 1) * SEASON_MS;
  const overAt = closesAt - GRACE_MS;
  const phase = now < overAt ? "active" : "grace";
  return { number, name: NAMES[number % NAMES.length]!, phase, endsAt: phase === "active" ? overAt : closesAt };
}

export interface SeasonTaskDef extends Task {
  name: string;
  /** Season points. */
  xp: number;
}

export const SEASON_TASKS: SeasonTaskDef[] = [
  { id: "avci", name: "50 canavar kes", period: "daily", deed: "kill", target: 50, xp: 250 },
  { id: "tas", name: "2 metin taşı kır", period: "daily", deed: "stone", target: 2, xp: 200 },
  { id: "ocak", name: "3 eşya üret", period: "daily", deed: "craft", target: 3, xp: 150 },
  { id: "ors", name: "Bir eşyayı yükselt", period: "daily", deed: "upgrade", target: 1, xp: 150 },
  { id: "bey", name: "5 boss kes", period: "weekly", deed: "boss", target: 5, xp: 900 },
  { id: "soz", name: "10 görev teslim et", period: "weekly", deed: "quest", target: 10, xp: 800 },
];

const FREE: Omit<SeasonReward, "level" | "track">[] = [
  { itemId: "hp_m", qty: 20 },
  { gold: 2_000 },
  { itemId: "enchant_add", qty: 2 },
  { itemId: "pet_food_big", qty: 5 },
  { itemId: "u_steel", qty: 3 },
];
const PREMIUM: Omit<SeasonReward, "level" | "track">[] = [
  { itemId: "ring_storm", qty: 1, days: 30 },
  { itemId: "stone_box", qty: 3 },
  { itemId: "wglow_buz", qty: 1, days: 30 },
  { itemId: "protection", qty: 3 },
  { itemId: "xp_scroll", qty: 3 },
  { itemId: "costume_yolcu", qty: 1, days: 30 },
  { itemId: "s_wheel_ticket", qty: 5 },
  { itemId: "mastery_stone", qty: 2 },
  { itemId: "title_golge", qty: 1 },
  { itemId: "costume_gece", qty: 1 },
];

/** Free on every level, premium on every second. */
export const SEASON_REWARDS: SeasonReward[] = Array.from({ length: SEASON_LEVELS }, (_, index): SeasonReward[] => {
  const level = index + 1;
  const free = { level, track: "free", ...FREE[index % FREE.length] } as const;
  return level % 2 === 0 ? [free, { level, track: "premium", ...PREMIUM[level / 2 - 1] }] : [free];
}).flat();
