// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { defaultAutoHuntSettings } from "#shared/character/auto-hunt-defaults";
import type { SkillDef } from "#shared/protocol/catalogue/skills";
import type { AutoHuntView } from "#shared/protocol/world/auto-hunt";
import { AutoHuntPanel } from "./auto-hunt-panel";
import { autoHuntLeftMs, groupBudgetRows } from "./auto-hunt-texts";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const view = (change: Partial<AutoHuntView> = {}): AutoHuntView => ({
  on: false,
  allowed: true,
  exhausted: false,
  lock: "",
  settings: defaultAutoHuntSettings(),
  now: Date.now(),
  startedAt: Date.now(),
  kills: 0,
  items: 0,
  gold: 0,
  usedMs: 145 * MINUTE,
  budgetMs: 4 * HOUR,
  resetAt: Date.now() + 10 * HOUR,
  vipLevel: 0,
  hoursTable: [{ level: 0, hours: 4 }],
  ...change,
});
const skill = (name: string, keySlot?: number, kind = "melee") => ({ name, cls: "mage", keySlot, kind }) as SkillDef;

const start = () => {
  const calls = { send: vi.fn(), notice: vi.fn(), system: vi.fn(), openShop: vi.fn(), stopWalking: vi.fn() };
  const skills = {
    mist: skill("Sis"),
    ice: skill("Buz", 2),
    calm: skill("Huzur", 3, "passive"),
    fire: skill("Ateş", 1),
    frost: skill("Ayaz", 2),
  };
  const at = { host: document.body, bar: document.body, skills, cls: () => "mage" as const };
  return { ...calls, panel: new AutoHuntPanel({ ...at, ...calls }) };
};
const text = (selector: string) => document.querySelector(selector)?.textContent;
const click = (selector: string) => document.querySelector<HTMLElement>(selector)!.click();

beforeEach(() => vi.useFakeTimers({ now: 1_000_000_000 }));
afterEach(() => {
  document.body.replaceChildren();
  vi.useRealTimers();
});

test("changes are saved once the player rests, or before a start, and no view undoes them", () => {
  const { panel, send } = start();
  panel.toggle();
  expect([text(".ah-state"), send.mock.calls.length]).toEqual(["KAPALI", 0]);
  panel.onView(view());
  expect([text(".ah-left"), text(".ah-budget-left")]).toEqual(["1sa 35dk", "Bugün kalan: 1 sa 35 dk / 4 sa (VIP'siz)"]);
  const slider = document.querySelector<HTMLInputElement>("input[type=range]")!;
  for (const percent of ["50", "55", "60"]) {
    slider.value = percent;
    slider.dispatchEvent(new Event("input"));
    vi.advanceTimersByTime(300);
  }
  panel.onView(view());
  expect([slider.value, text(".ah-range-out"), send.mock.calls.length]).toEqual(["60", "%60 altı", 0]);
  vi.advanceTimersByTime(50);
  expect(send.mock.calls).toMatchObject([["autoHuntSettings", { settings: { hpPct: 60 } }]]);

  expect([...document.querySelectorAll(".ah-skills > label")].map((label) => label.textContent)).toEqual([
    "1. Ateş",
    "2. Buz",
    "2. Ayaz",
    "Sis",
  ]);
  click(".ah-skills input[value=ice]");
  panel.toggle();
  const settings = expect.objectContaining({ skillsOff: ["ice"] });
  expect(send.mock.calls.slice(1)).toEqual([
    ["autoHuntSettings", { settings }],
    ["autoHuntStart", { settings }],
  ]);
  vi.advanceTimersByTime(1_000);
  expect(send).toHaveBeenCalledTimes(3);
});

test("a chase ends before the run begins, because its next step would end the run", () => {
  const { panel, send, stopWalking } = start();
  panel.onView(view());
  panel.toggle();
  expect(stopWalking).toHaveBeenCalledBefore(send);
});

test("news from before a change does not take it back", () => {
  const { panel, send } = start();
  panel.onView(view());
  const slider = document.querySelector<HTMLInputElement>("input[type=range]")!;
  slider.value = "70";
  slider.dispatchEvent(new Event("input"));
  vi.advanceTimersByTime(3_000); // a slow line
  panel.onView(view({ kills: 1 }));
  expect(slider.value).toBe("70");
  click(".ah-skills input[value=ice]");
  vi.advanceTimersByTime(400);
  expect(send).toHaveBeenLastCalledWith("autoHuntSettings", {
    settings: expect.objectContaining({ hpPct: 70, skillsOff: ["ice"] }),
  });
  vi.advanceTimersByTime(5_000);
  panel.onView(view());
  expect(slider.value).toBe("40");
});

test("a run tells how it goes and what it brought, but only to those who saw it begin", () => {
  const { panel, system, notice } = start();
  panel.onView(view({ stopped: true, stopText: "Öldün." }));
  expect(system).not.toHaveBeenCalled();
  panel.onView(view({ on: true, kills: 1_200 }));
  panel.frame(performance.now());
  expect(text(".ah-status")).toBe("Oto Av: açık · Bugün kalan: 1 sa 35 dk · 1.200 canavar · 0 altın");
  const stopped = { stopped: true, stopText: "Öldün.", startedAt: Date.now() - 95 * MINUTE, kills: 7, gold: 50 };
  panel.onView(view(stopped));
  expect(notice).toHaveBeenLastCalledWith("Öldün.", "info");
  expect(system).toHaveBeenCalledWith("Öldün. Oto Av özeti: 1 sa 35 dk · 7 canavar · 50 altın · 0 eşya.");
  panel.frame(performance.now());
  expect(document.querySelector(".ah-status.summary")).not.toBeNull();
  panel.frame(performance.now() + 12_001);
  expect(document.querySelector<HTMLElement>(".ah-status")?.hidden).toBe(true);
});

test.each([
  { press: "that was to end a run begins no new one, when a step has just ended it", on: false, next: "autoHuntStart" },
  { press: "that was to begin a run on a slow line does not end it", on: true, next: "autoHuntStop" },
])("the press $press", ({ on, next }) => {
  const { panel, send } = start();
  panel.onView(view({ on: !on }));
  panel.onView(view({ on, stopped: !on }));
  vi.advanceTimersByTime(200);
  panel.toggle();
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(50);
  panel.toggle();
  expect(send).toHaveBeenCalledExactlyOnceWith(next, expect.anything());
});

test("a run that was stopped begins again with the very next press", () => {
  const { panel, send } = start();
  panel.onView(view({ on: true }));
  vi.advanceTimersByTime(1_000);
  panel.toggle();
  vi.advanceTimersByTime(60);
  panel.onView(view({ stopped: true }));
  vi.advanceTimersByTime(200);
  panel.toggle();
  expect(send.mock.calls.map(([type]) => type)).toEqual(["autoHuntStop", "autoHuntStart"]);
});

test("a double click on the gear opens the settings, and begins no run", () => {
  const { panel, send } = start();
  panel.onView(view());
  const gear = document.querySelector(".ah-gear")!;
  for (const detail of [1, 2]) gear.dispatchEvent(new MouseEvent("click", { detail, bubbles: true }));
  expect([panel.isOpen, send.mock.calls.length]).toEqual([true, 0]);
});

test("who may not hunt learns why", () => {
  const { panel, send, notice, openShop } = start();
  panel.onView(view({ allowed: false, lock: "VIP gerekli" }));
  panel.toggle();
  expect([notice.mock.lastCall, panel.isOpen, text(".ah-state")]).toEqual([["VIP gerekli", "info"], true, "VIP"]);
  click(".ah-shop");
  expect([openShop.mock.calls.length, panel.isOpen, send.mock.calls.length]).toEqual([1, false, 0]);
});

test("whoever has hunted all day may begin again after midnight, even if the server is silent", () => {
  const { panel, send } = start();
  panel.onView(view({ allowed: false, exhausted: true, usedMs: 4 * HOUR, resetAt: Date.now() + HOUR }));
  const press = (ms: number) => {
    vi.advanceTimersByTime(ms);
    panel.frame(performance.now());
    panel.toggle();
    return [text(".ah-state"), text(".ah-left"), send.mock.calls.length];
  };
  expect(press(HOUR - MINUTE)).toEqual(["BİTTİ", "00:00'da", 0]);
  expect(press(MINUTE)).toEqual(["KAPALI", "4sa", 1]);
});

test("the day's time starts anew at midnight, also in the middle of a run", () => {
  const about = { now: 0, usedMs: HOUR, resetAt: 2 * HOUR, budgetMs: 4 * HOUR };
  expect(autoHuntLeftMs({ ...about, on: true }, HOUR)).toBe(2 * HOUR);
  expect(autoHuntLeftMs({ ...about, on: true }, 2.5 * HOUR)).toBe(3.5 * HOUR);
  expect(autoHuntLeftMs({ ...about, on: false }, 2.5 * HOUR)).toBe(4 * HOUR);
});

test("VIP levels with the same hours share a row", () => {
  const table = [2, 3, 3, 4].map((hours, level) => ({ level, hours }));
  expect(groupBudgetRows(table).map(({ label, hours }) => `${label} ${hours}`)).toEqual([
    "Herkes 2",
    "VIP 1–2 3",
    "VIP 3 4",
  ]);
});
