// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ArenaEvent, ArenaView } from "#shared/protocol/world/arena";
import { ArenaHud } from "./arena-hud";
import { arenaEventRows, formatClock } from "./arena-rows";
import { EventBadge } from "./event-badge";

const text = (selector: string) => document.querySelector(selector)?.textContent;
const view = (more: Partial<ArenaView>): ArenaView => ({
  kind: "daily",
  bossName: "Ejder",
  participants: 12,
  hp: 400_000,
  maxHp: 1_000_000,
  phase: "fight",
  startsAt: 0,
  endsAt: 600_000,
  top: [],
  me: { rank: 0, damage: 0, minDamage: 5000, claimed: false },
  ...more,
});

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  document.body.replaceChildren();
});
afterEach(() => void vi.useRealTimers());

test("before the boss wakes", () => {
  const hud = new ArenaHud(document.body, (id) => id);
  hud.set(view({ phase: "gathering", startsAt: 65_000 }), 5000);
  expect([text(".arena-hp-text"), text(".an-empty"), text(".arena-timer")]).toEqual([
    "Can: 1.000.000",
    "Boss uyanınca vur!",
    "Boss 1:00 sonra uyanıyor",
  ]);
  hud.set(view({ phase: "won" }), 0);
  expect(text(".arena-timer")).toBe("Boss yenildi!");
});

test("too little damage names the least one", () => {
  const hud = new ArenaHud(document.body, (id) => id);
  hud.set(view({ me: { rank: 7, damage: 4200, minDamage: 5000, claimed: true } }), 0);
  expect(text(".arena-me")).toBe(
    "Sen: 7. – 4.200 hasar (ödül için en az 5.000) · Bugün bu boss'tan ödül aldın, yarın tekrar.",
  );
});

test("a result is closed by no click that was meant for the boss, and then stays closed", () => {
  const hud = new ArenaHud(document.body, () => "Sandık");
  const result = {
    outcome: "won" as const,
    totalDamage: 9,
    top: [],
    me: { rank: 1, damage: 9, pct: 100 },
    claimed: false,
    items: [{ itemId: "chest", qty: 2, box: true }],
    gold: 0,
    xp: 50,
    vipPoints: 0,
  };
  hud.set(view({ phase: "won", result }), 0);
  expect(text(".arena-result .box span")).toBe("2× Sandık");
  const close = document.querySelector<HTMLButtonElement>(".arena-result button")!;
  const press = (timeStamp: number) => {
    const event = new PointerEvent("pointerdown", { bubbles: true });
    close.dispatchEvent(Object.defineProperty(event, "timeStamp", { value: timeStamp }));
    close.click();
  };
  press(performance.now());
  expect(document.querySelectorAll(".arena-result:not([hidden])")).toHaveLength(1);
  press(performance.now() + 1000);
  hud.set(view({ phase: "won", result, hp: 0 }), 0);
  expect(document.querySelectorAll(".arena-result:not([hidden])")).toHaveLength(0);
  hud.set(view({ phase: "won", result, startsAt: 1 }), 0); // the result of the next fight
  expect(document.querySelectorAll(".arena-result:not([hidden])")).toHaveLength(1);
});

test.each([
  { event: { open: true, vipOnly: true, phase: "gathering" }, vip: false, disabled: "Yalnız VIP" },
  { event: { open: true, vipOnly: true, phase: "fight" }, vip: true, disabled: null },
  { event: { open: false, phase: "over" }, vip: true, disabled: "Bitti" },
  { event: { open: false, phase: "closed" }, vip: true, disabled: "Kapalı" },
])("$event", ({ event, vip, disabled }) => {
  const all = {
    kind: "a",
    name: "",
    bossName: "",
    opensAt: 0,
    startsAt: 0,
    endsAt: 0,
    vipOnly: false,
    ...event,
  } as ArenaEvent;
  expect(arenaEventRows([all], 0, vip)[0]?.disabled).toBe(disabled);
});

test("an event leaves when it ends, or when the world does", () => {
  const arrivedAt = performance.now();
  vi.advanceTimersByTime(1000); // the events arrived while the world was still loading
  const notice = vi.fn();
  const badge = new EventBadge(document.body, notice);
  const events = {
    serverNow: 1000,
    active: [{ id: "a", kind: "altin" as const, name: "Altın Saat", factor: 1.5, endsAt: 4000 }],
  };
  badge.set(events, arrivedAt);
  expect(text(".event-name")).toContain("1,5");
  document.querySelector<HTMLElement>(".event-pill")?.click();
  expect(notice).toHaveBeenCalledWith(text(".event-name"));
  vi.advanceTimersByTime(2000);
  expect(document.querySelector<HTMLElement>(".event-badge")?.hidden).toBe(true);
  expect(vi.getTimerCount()).toBe(0);
  badge.set({ ...events, serverNow: 0 }, performance.now());
  document.body.replaceChildren();
  vi.advanceTimersByTime(1000);
  expect(document.querySelector(".event-badge")).toBeNull();
  expect(vi.getTimerCount()).toBe(0);
});

test("long waits count hours", () => {
  expect([59_001, 3_599_000, 3_600_000, 3_965_000].map(formatClock)).toEqual(["1:00", "59:59", "1:00:00", "1:06:05"]);
});
