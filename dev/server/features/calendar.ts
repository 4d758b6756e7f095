import type { CalendarReward } from "#shared/protocol/progress/calendar";
import type { CharId } from "#shared/protocol/words";
import { nothing } from "../checks";
import { CALENDAR_BOXES, STREAK_REWARDS, VIP_EXTRA } from "../content/calendar";
import { ITEMS } from "../content/items/catalogue";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { whenChanged } from "../room/when-changed";
import { newItem } from "../store/bag";
import { dayOf, nextMidnight } from "../store/turkish-days";
import { vipOf } from "../store/vip";
import { deliver } from "./mail";

const DAY = 86_400_000;

interface Page {
  position: number;
  streak: number;
  /** Day of the last box; 0 before the first. */
  lastDay: number;
}

class Calendars {
  private readonly pages = new Map<CharId, Page>();

  of(owner: CharId): Page {
    const page = this.pages.get(owner) ?? { position: 0, streak: 0, lastDay: 0 };
    this.pages.set(owner, page);
    return page;
  }
}

on("calendarView", nothing, show);

on("calendarClaim", nothing, (player) => {
  const { character, world } = player;
  const page = world.part(Calendars).of(character.id);
  const today = dayOf(Date.now());
  if (page.lastDay === today) return refused("Bugünün kutusunu zaten aldın");
  page.streak = page.lastDay === today - 1 ? page.streak + 1 : 1;
  page.lastDay = today;
  const rewards = [
    ...CALENDAR_BOXES[page.position]!,
    ...(streakRewards(page.streak - 1).find(({ day }) => day === page.streak)?.rewards ?? []),
    ...(vipOf(character.account).active ? VIP_EXTRA : []),
  ];
  page.position = (page.position + 1) % CALENDAR_BOXES.length;
  const premium = rewards.reduce((sum, reward) => sum + (reward.premium ?? 0), 0);
  character.account.premium += premium;
  const items = rewards.flatMap(({ itemId, qty, days }) =>
    itemId ? [newItem(itemId, qty, { bound: true, ...(days && { expiresAt: Date.now() + days * DAY }) })] : [],
  );
  const isMailed = deliver(player, items, "Giriş Takvimi");
  player.show("calendar", viewOf(player));
  return done({ message: `Bugünün kutusu: ${rewards.map(named).join(", ")}${isMailed ? " (posta kutunda)" : ""}` });
});

when("joined", show);
whenChanged(({ character }, now) => `${dayOf(now)} ${vipOf(character.account, now).active}`, show);

function show(player: Player): void {
  player.send("calendar", viewOf(player));
}

function named({ itemId, qty, premium }: CalendarReward): string {
  return itemId ? `${qty} × ${ITEMS[itemId]?.name}` : `${premium} Ejder Parası`;
}

/** The rewards repeat after the last one: a player who never misses a day must not get less than others. */
function streakRewards(streak: number): typeof STREAK_REWARDS {
  const length = STREAK_REWARDS.at(-1)!.day;
  const past = Math.floor(streak / length) * length;
  return STREAK_REWARDS.map(({ day, rewards }) => ({ day: past + day, rewards }));
}

/** A missed day ends the streak; the boxes go on where they were. */
function viewOf({ world, character }: Player) {
  const now = Date.now();
  const today = dayOf(now);
  const { position, streak: latest, lastDay } = world.part(Calendars).of(character.id);
  const streak = lastDay >= today - 1 ? latest : 0;
  return {
    position,
    claimedToday: lastDay === today,
    streak,
    streakRewards: streakRewards(streak),
    boxes: CALENDAR_BOXES,
    nextDayMs: nextMidnight(now) - now,
    vip: vipOf(character.account).active,
    vipExtra: VIP_EXTRA,
  };
}
