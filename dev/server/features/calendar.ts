import type { CalendarReward } from "#shared/protocol/progress/calendar";
import type { CharId } from "#shared/protocol/words";
import { nothing } from "../checks";
import { CALENDAR_BOXES, STREAK_REWARDS, VIP_EXTRA } from "../content/calendar";
import { ITEMS } from "../content/items/catalogue";
import { done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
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

on("calendarView", nothing, (player) => {
  player.send("calendar", viewOf(player));
});

on("calendarClaim", nothing, (player) => {
  const { character, world } = player;
  const page = world.part(Calendars).of(character.id);
  const today = dayOf(Date.now());
  if (page.lastDay === today) return refused("Bugünün kutusunu zaten aldın");
  page.streak = page.lastDay === today - 1 ? page.streak + 1 : 1;
  page.lastDay = today;
  const rewards = [
    ...CALENDAR_BOXES[page.position]!,
    ...(STREAK_REWARDS.find(({ day }) => day === page.streak)?.rewards ?? []),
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

when("joined", (player) => player.send("calendar", viewOf(player)));

function named({ itemId, qty, premium }: CalendarReward): string {
  return itemId ? `${qty} × ${ITEMS[itemId]?.name}` : `${premium} Ejder Parası`;
}

/** A missed day ends the streak; the boxes go on where they were. */
function viewOf({ world, character }: Player) {
  const now = Date.now();
  const today = dayOf(now);
  const { position, streak, lastDay } = world.part(Calendars).of(character.id);
  return {
    position,
    claimedToday: lastDay === today,
    streak: lastDay >= today - 1 ? streak : 0,
    streakRewards: STREAK_REWARDS,
    boxes: CALENDAR_BOXES,
    nextDayMs: nextMidnight(now) - now,
    vip: vipOf(character.account).active,
    vipExtra: VIP_EXTRA,
  };
}
