import { PREMIUM_PASS_ID, passClaimKey } from "#shared/economy/season-pass";
import { goldAmountText } from "#shared/number-texts";
import type { ItemInstance } from "#shared/protocol/items";
import type { SeasonReward, SeasonTrack } from "#shared/protocol/progress/season";
import type { CharId } from "#shared/protocol/words";
import { nothing, oneOf, record, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { PLAY_CAP, POINTS_PER_LEVEL, SEASON_LEVELS, SEASON_REWARDS, SEASON_TASKS, seasonAt } from "../content/season";
import { PREMIUM_SHOP } from "../content/shop";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { exchange, newItem } from "../store/bag";
import { TaskLog } from "../store/task-log";
import { nextMidnight, nextMonday } from "../store/turkish-days";
import { deliver } from "./mail";

const DAY = 86_400_000;

interface Journey {
  season: number;
  points: number;
  premium: boolean;
  claimed: string[];
  tasks: TaskLog;
}

class Seasons {
  readonly journeys = new Map<CharId, Journey>();
}

const PLAY = { id: "play", period: "daily" } as const;

on("seasonView", nothing, show);

on("seasonClaim", record({ level: whole(1, SEASON_LEVELS), track: oneOf("free", "premium") }), (player, request) => {
  const { level, track } = request;
  const reason = whyNot(journeyOf(player), level, track);
  if (reason) return refused(reason);
  const text = claim(player, level, track);
  if (text === null) return refused("Çantan dolu");
  player.show("season", viewOf(player));
  return done({ message: `${level}. seviye ödülü: ${text}` });
});

on("seasonClaimAll", nothing, (player) => {
  const journey = journeyOf(player);
  const ready = SEASON_REWARDS.filter(({ level, track }) => whyNot(journey, level, track) === null);
  if (ready.length === 0) return refused("Alınacak ödül yok");
  const taken = ready.map(({ level, track }) => claim(player, level, track)).filter((text) => text !== null);
  if (taken.length === 0) return refused("Çantan dolu");
  player.show("season", viewOf(player));
  const rest = taken.length < ready.length ? " (çantan doldu, kalanlar bekliyor)" : "";
  return done({ message: `${taken.length} ödül alındı${rest}` });
});

when("joined", show);
whenChanged((_, now) => {
  const { number, phase } = seasonAt(now);
  return `${number} ${phase}`;
}, show);

function show(player: Player): void {
  player.send("season", viewOf(player));
}

when("did", (player, deed) => {
  const now = Date.now();
  if (seasonAt(now).phase !== "active") return;
  const journey = journeyOf(player);
  const before = levelOf(journey);
  const play = journey.tasks.of(PLAY, now);
  if (deed === "kill" && play.progress < PLAY_CAP) {
    play.progress += 1;
    journey.points += 1;
  }
  for (const { xp, name } of journey.tasks.count(SEASON_TASKS, deed, now)) {
    journey.points += xp;
    player.send("progressNotice", { text: `Sezon görevi tamam: ${name} (+${xp} puan)` });
  }
  if (levelOf(journey) > before) show(player);
});

/** False when it is open already, or the season is over. */
export function openPremiumTrack(player: Player): boolean {
  const journey = journeyOf(player);
  if (journey.premium || seasonAt(Date.now()).phase !== "active") return false;
  journey.premium = true;
  player.show("season", viewOf(player));
  return true;
}

/** The character's progress in this season. In a new season it starts again, and old rewards are paid. */
function journeyOf(player: Player): Journey {
  const { journeys } = player.world.part(Seasons);
  const { id } = player.character;
  const season = seasonAt(Date.now()).number;
  const last = journeys.get(id);
  if (last?.season === season) return last;
  const journey = { season, points: 0, premium: false, claimed: [], tasks: new TaskLog() };
  journeys.set(id, journey);
  if (last) payLeft(player, last);
  return journey;
}

/** What was reached, and perhaps paid for, is not lost with the season. */
function payLeft(player: Player, last: Journey): void {
  const left = SEASON_REWARDS.filter(({ level, track }) => whyNot(last, level, track) === null);
  if (left.length === 0) return;
  player.character.gold += left.reduce((sum, { gold = 0 }) => sum + gold, 0);
  const isMailed = deliver(player, left.flatMap(itemsOf), "Sezon Yolu");
  player.changed();
  const where = isMailed ? " (posta kutunda)" : "";
  player.send("progressNotice", { text: `Geçen sezondan almadığın ${left.length} ödül verildi${where}` });
}

function levelOf({ points }: Journey): number {
  return Math.min(SEASON_LEVELS, Math.floor(points / POINTS_PER_LEVEL));
}

function rewardOf(level: number, track: SeasonTrack): SeasonReward | undefined {
  return SEASON_REWARDS.find((reward) => reward.level === level && reward.track === track);
}

function whyNot(journey: Journey, level: number, track: SeasonTrack): string | null {
  if (!rewardOf(level, track)) return "Bu seviyede ödül yok";
  if (journey.claimed.includes(passClaimKey(level, track))) return "Bu ödülü zaten aldın";
  if (levelOf(journey) < level) return "Bu seviyeye henüz ulaşmadın";
  return track === "premium" && !journey.premium ? "Premium Sezon Yolu kapalı" : null;
}

function itemsOf({ itemId, qty = 1, days }: SeasonReward): ItemInstance[] {
  const expiry = days ? { expiresAt: Date.now() + days * DAY } : {};
  return itemId ? [newItem(itemId, qty, { bound: true, ...expiry })] : [];
}

/** Returns the given reward; null when it finds no room. */
function claim(player: Player, level: number, track: SeasonTrack): string | null {
  const reward = rewardOf(level, track)!;
  const { itemId, qty = 1, gold = 0 } = reward;
  if (!exchange(player.character, [], itemsOf(reward))) return null;
  player.character.gold += gold;
  journeyOf(player).claimed.push(passClaimKey(level, track));
  return itemId ? `${qty} × ${ITEMS[itemId]?.name}` : goldAmountText(gold);
}

function viewOf(player: Player) {
  const now = Date.now();
  const { phase, name, endsAt } = seasonAt(now);
  const journey = journeyOf(player);
  const level = levelOf(journey);
  const isTop = level === SEASON_LEVELS;
  return {
    phase,
    name,
    msLeft: endsAt - now,
    level,
    levels: SEASON_LEVELS,
    inLevel: isTop ? 0 : journey.points - level * POINTS_PER_LEVEL,
    need: isTop ? 0 : POINTS_PER_LEVEL,
    premium: journey.premium,
    price: PREMIUM_SHOP.find(({ id }) => id === PREMIUM_PASS_ID)?.price ?? 0,
    rewards: SEASON_REWARDS,
    claimed: journey.claimed,
    play: journey.tasks.of(PLAY, now).progress,
    playCap: PLAY_CAP,
    tasks: SEASON_TASKS.map((task) => {
      const { progress } = journey.tasks.of(task, now);
      const { id, name: title, period, target, xp } = task;
      return { id, name: title, period, target, xp, progress, done: progress >= target };
    }),
    dailyMs: nextMidnight(now) - now,
    weeklyMs: nextMonday(now) - now,
  };
}
