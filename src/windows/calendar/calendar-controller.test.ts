// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { testRequests } from "#platform/server/test-requests";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { CalendarView } from "#shared/protocol/progress/calendar";
import { holdPress } from "#testing/hold-press";
import { CalendarController } from "./calendar-controller";
import { calendarCellState, restDoubleBlocker, restDurationText } from "./calendar-model";

const view = (change: Partial<CalendarView> = {}): CalendarView => ({
  position: 5,
  claimedToday: false,
  streak: 7,
  streakRewards: [
    { day: 7, rewards: [{ itemId: "scroll", qty: 1 }] },
    { day: 14, rewards: [{ itemId: "scroll", qty: 3 }] },
  ],
  boxes: Array.from({ length: 28 }, () => [{ itemId: "scroll", qty: 2, days: 7 }]),
  nextDayMs: 5_400_000,
  vip: false,
  vipExtra: [],
  ...change,
});

const make = () => {
  const calls = { send: vi.fn(), notice: vi.fn(), system: vi.fn(), onWaiting: vi.fn() };
  const map = { items: { scroll: { name: "Parşömen" } } } as unknown as MapInfo;
  const requests = testRequests(calls.send);
  const calendar = new CalendarController({ host: document.body, map, ...calls, ...requests });
  return { ...calls, pending: requests.pending, calendar };
};
const text = (selector: string) => document.querySelector(selector)?.textContent;
const click = (selector: string) => document.querySelector<HTMLElement>(selector)!.click();

beforeEach(() => document.body.replaceChildren());

test.each([
  { position: 0, claimedToday: true, states: { 0: "future", 26: "future", 27: "claimedToday" } },
  { position: 5, claimedToday: false, states: { 4: "claimed", 5: "today", 6: "future" } },
  { position: 5, claimedToday: true, states: { 3: "claimed", 4: "claimedToday", 5: "future" } },
])("box $position is next, claimed today: $claimedToday", ({ states, ...about }) => {
  for (const [box, state] of Object.entries(states)) expect(calendarCellState(about, Number(box))).toBe(state);
});

test("today's box is claimed once, and again after a refusal", () => {
  const { calendar, send, pending, notice, system, onWaiting } = make();
  calendar.toggleCalendar();
  const now = performance.now();
  calendar.onCalendar(view(), now);
  expect(onWaiting).toHaveBeenLastCalledWith(true);
  expect(text(".cal-head")).toBe("Seri: 7 gün · 14. gün seri ödülü: 3 × Parşömen");
  expect(document.querySelectorAll(".cal-chip.reached")).toHaveLength(1);
  calendar.frame(now);
  expect(text(".cal-foot")).toContain("1 sa 30 dk sonra");
  calendar.frame(now + 60_000);
  expect(text(".cal-foot")).toContain("1 sa 29 dk sonra");

  click(".cal-box.today");
  click(".cal-box.today");
  expect(send.mock.calls.map(([type]) => type)).toEqual(["calendarView", "calendarClaim"]);
  pending.resolve("calendarClaim");
  calendar.onResult({ action: "calendarClaim", ok: false, message: "Çantan dolu" });
  expect(notice).toHaveBeenCalledWith("Çantan dolu", "error");
  expect(system).not.toHaveBeenCalled();
  click(".cal-box.today");
  expect(send).toHaveBeenCalledTimes(3);
  calendar.onCalendar(view({ position: 6, claimedToday: true }));
  expect(onWaiting).toHaveBeenLastCalledWith(false);
});

test("a rested character's reward is paid double only with money and a right left; Escape puts it off", () => {
  const { calendar, send } = make();
  const rest = { ms: 7_200_000, capMs: 7_200_000, xp: 12_500, gold: 900, doublePrice: 40, doublesLeft: 1 };
  calendar.onRest(rest);
  expect(text(".rest-text")).toContain("2 saat dinlendin (dinlenme dolu)");
  click(".rest-double");
  expect(send).not.toHaveBeenCalled();
  calendar.setSelf({ premium: 40 });
  click(".rest-double");
  click(".rest-take");
  expect(send.mock.calls).toEqual([["restCollect", { double: true }]]);
  calendar.toggleCalendar();
  expect([calendar.escape(), calendar.escape(), calendar.escape()]).toEqual([true, true, false]);
  expect(restDoubleBlocker({ ...rest, doublesLeft: 0 }, 999)).toContain("haftada 1");
  expect([restDurationText(59_000), restDurationText(5_400_000)]).toEqual(["0 dakika", "1 saat 30 dakika"]);
});

test("two quick taps ask once, though the button is drawn out of use only after them", async () => {
  const { calendar, send } = make();
  calendar.onRest({ ms: 7_200_000, capMs: 7_200_000, xp: 1, gold: 1, doublePrice: 40, doublesLeft: 2 });
  calendar.setSelf({ premium: 80 });
  const letGo = holdPress(document.querySelector(".dialog")!);
  click(".rest-double");
  click(".rest-double");
  expect(send).toHaveBeenCalledTimes(1);
  letGo();
  await vi.waitFor(() => expect(document.querySelector<HTMLButtonElement>(".rest-double")?.disabled).toBe(true));
});

test("a thumb that taps as the reward comes up pays nothing, however often it comes up", () => {
  vi.useFakeTimers();
  const { calendar, send } = make();
  calendar.setSelf({ premium: 80 });
  const tap = () => {
    const double = document.querySelector(".rest-double")!;
    double.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    double.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  };
  for (let time = 1; time <= 2; time++) {
    calendar.onRest({ ms: 7_200_000, capMs: 7_200_000, xp: 1, gold: 1, doublePrice: 40, doublesLeft: 2 });
    tap();
    expect(send).not.toHaveBeenCalled();
    calendar.escape();
    vi.advanceTimersByTime(5000);
  }
  calendar.onRest({ ms: 7_200_000, capMs: 7_200_000, xp: 1, gold: 1, doublePrice: 40, doublesLeft: 2 });
  vi.advanceTimersByTime(501);
  tap();
  expect(send).toHaveBeenCalledExactlyOnceWith("restCollect", { double: true });
  vi.useRealTimers();
});
