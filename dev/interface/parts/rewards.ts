import { CalendarController } from "../../../src/windows/calendar/calendar-controller";
import { CALENDAR_BOXES, STREAK_REWARDS, VIP_EXTRA } from "../../server/content/calendar";
import { buildDisplay, type Display } from "../display";
import type { Stage } from "../stage";

const WAYS: Record<string, (display: Display, stage: Stage) => void> = {
  calendar: (display, stage) => showCalendar(display, stage),
  rest: (display, stage) => showRest(display, stage),
};

export const ways = Object.keys(WAYS);

export function show(stage: Stage, way: string): void {
  WAYS[way]?.(buildDisplay(stage), stage);
}

function makeCalendar({ hud, chat }: Display, { map, log }: Stage): CalendarController {
  return new CalendarController({
    host: hud.root,
    map,
    send: log,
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
