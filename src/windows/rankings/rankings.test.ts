// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { PowerRankRow, RankingsView } from "#shared/protocol/social/rankings";
import { GameWindow } from "#ui/frame/game-window";
import { ProfileRows } from "./profile-rows";
import { RankingsWindow } from "./rankings-window";

const preview = vi.hoisted(() => ({ show: vi.fn(), stop: vi.fn() }));
vi.mock("#entities/preview/character-preview", () => ({
  CharacterPreview: class {
    show = preview.show;
    stop = preview.stop;
  },
}));

const DAY = 86_400_000;
const row = (rank: number, change: Partial<PowerRankRow> = {}): PowerRankRow => ({
  rank,
  charId: rank + 100,
  name: `P${rank}`,
  flag: "",
  cls: "mage",
  level: 50,
  guild: "",
  power: 12_500,
  ...change,
});
const view = (change: Partial<RankingsView> = {}): RankingsView => ({
  power: [row(1, { power: null }), row(2, { guild: "Kurtlar" })],
  guilds: [],
  me: { rank: 1, power: null },
  myGuild: { rank: 0, xp: 40 },
  firstLook: null,
  highlightTop: 3,
  updatedAt: 0,
  ...change,
});
const send = vi.fn();
const texts = (selector: string) => [...document.querySelectorAll(selector)].map((el) => el.textContent);

beforeEach(() => {
  vi.clearAllMocks();
  document.body.replaceChildren();
});

test("the open window asks for the new places when they are due", () => {
  vi.useFakeTimers();
  const rankings = new RankingsWindow(document.body, { items: {} } as MapInfo, send, vi.fn());
  rankings.open();
  rankings.set(view({ nextAt: 60_000 }), 0);
  send.mockClear();
  vi.advanceTimersByTime(55_000);
  expect(send).not.toHaveBeenCalled();
  vi.advanceTimersByTime(20_000);
  expect(send).toHaveBeenCalledWith("rankings", {});
  vi.useRealTimers();
});

test("hidden power stays hidden, and whoever stands in the list can be looked at", () => {
  const inspect = vi.fn();
  const rankings = new RankingsWindow(document.body, { items: {} } as MapInfo, send, inspect);
  rankings.open();
  rankings.set(view({ updatedAt: 1_000, nextAt: 601_000 }), 500_000);
  expect(texts(".rk-click > .rk-sg")).toEqual(["Gizli", "12.500"]);
  expect(texts(".rk-click > .rk-guild")).toEqual(["—", "Kurtlar"]);
  expect(texts(".rk-first-guild, .rk-first-sg, .rk-mine, .rk-refresh")).toEqual([
    "Loncasız",
    "SG Gizli",
    "Sen: 1. – SG Gizli",
    "Loncan bir sonraki yenilemede sıralamaya girecek.",
    "Sıralama 10 dakikada bir yenilenir · 2 dk sonra yenilenir",
  ]);
  document.querySelector<HTMLElement>(".rk-click:last-child")!.click();
  expect(inspect).toHaveBeenCalledExactlyOnceWith(102, "P2");
  const lateClock = 990;
  rankings.set(view({ updatedAt: 1_000, nextAt: 601_000 }), lateClock);
  expect(texts(".rk-refresh")).toEqual(["Sıralama 10 dakikada bir yenilenir · 10 dk sonra yenilenir"]);
});

test("the figure turns only while it is seen", () => {
  const rankings = new RankingsWindow(document.body, { items: {} } as MapInfo, send, vi.fn());
  const onShow = vi.fn();
  rankings.addTab("boss", "Boss", document.createElement("div"), onShow);
  rankings.set(view(), 0);
  expect(preview.show).not.toHaveBeenCalled();
  rankings.open();
  expect(preview.show).toHaveBeenCalledOnce();
  preview.stop.mockClear();
  rankings.setTab("boss");
  expect([preview.stop, onShow].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  rankings.setTab("power");
  expect(preview.show).toHaveBeenCalledTimes(2);

  const stage = document.querySelector<HTMLElement>(".rk-first")!;
  const stopsIn = (display: string) => {
    stage.style.display = display;
    preview.stop.mockClear();
    dispatchEvent(new Event("resize")); // a phone is turned
    return preview.stop.mock.calls.length > 0;
  };
  expect([stopsIn("none"), stopsIn("")]).toEqual([true, false]);
});

test("a flag can be changed again when its time has come, after a question", async () => {
  const options = new GameWindow(document.body, "options-window", "Ayarlar", null);
  const rows = new ProfileRows(document.body, options, send);
  const select = document.querySelector<HTMLSelectElement>(".flag-select")!;
  const choose = (flag: string) => {
    select.value = flag;
    select.dispatchEvent(new Event("change"));
  };
  choose("de"); // before the profile has arrived
  rows.set({ flag: "tr", sgHidden: false, now: 0, flagChangeAt: 1.5 * DAY });
  options.open();
  expect([select.value, select.disabled, texts(".opt-flag-note")[0]]).toEqual([
    "tr",
    true,
    "Bayrak 2 gün sonra yeniden değiştirilebilir (şu an: Türkiye).",
  ]);
  rows.set({ flag: "tr", sgHidden: false, now: DAY, flagChangeAt: DAY });
  expect(select.disabled).toBe(false);
  choose("tr");
  const answer = async (flag: string, choice: "no" | "yes") => {
    choose(flag);
    document.querySelector<HTMLElement>(`.dialog-${choice}`)?.click();
    await Promise.resolve();
  };
  await answer("de", "no");
  expect([send.mock.calls, select.value]).toEqual([[], "tr"]);
  await answer("az", "yes");
  expect(send.mock.calls).toEqual([["profileSet", { flag: "az" }]]);
});
