// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { SeasonReward, SeasonTrack, SeasonView } from "#shared/protocol/progress/season";
import { TEST_MAP } from "#testing/test-items";
import { ItemTooltip } from "#ui/items/item-tooltip";
import { SeasonController } from "./season-controller";
import { seasonCellState, seasonReadyCount } from "./season-model";

const DAY = 86_400_000;
const reward = (level: number, track: SeasonTrack): SeasonReward => ({ level, track, gold: 1_500 });
const view = (change: Partial<SeasonView> = {}): SeasonView => ({
  phase: "active",
  name: "Gök Kurdun Yolu",
  msLeft: 2 * DAY + 5_400_000,
  level: 3,
  levels: 6,
  inLevel: 250,
  need: 1_000,
  premium: true,
  price: 600,
  rewards: [1, 2, 3].map((level) => reward(level, "free")).concat(reward(2, "premium"), reward(5, "premium")),
  claimed: ["1:free"],
  play: 0,
  playCap: 500,
  tasks: [],
  dailyMs: 3_600_000,
  weeklyMs: DAY,
  ...change,
});

const start = () => {
  const calls = { send: vi.fn(), notice: vi.fn(), system: vi.fn(), onWaiting: vi.fn(), buyPremium: vi.fn() };
  const product = { id: "premium_pass" } as never;
  const tooltip = new ItemTooltip(document.body, TEST_MAP);
  const at = { host: document.body, map: TEST_MAP, tooltip, product: () => product };
  const season = new SeasonController({ ...at, ...calls });
  return { ...calls, product, season };
};
const find = (selector: string) => document.querySelector<HTMLButtonElement>(selector)!;

beforeEach(() => document.body.replaceChildren());

test.each([
  { phase: "grace", premium: false, free: "ready", paid: "locked", next: "future" },
  { phase: "before", premium: true, free: "closed", paid: "closed", next: "closed" },
  { phase: "active", premium: true, free: "ready", paid: "ready", next: "future" },
] as const)("in phase $phase, premium $premium", ({ phase, premium, free, paid, next }) => {
  const season = view({ phase, premium });
  expect(seasonCellState(season, 1, "free")).toBe("claimed");
  expect(seasonCellState(season, 2, "free")).toBe(free);
  expect(seasonCellState(season, 2, "premium")).toBe(paid);
  expect(seasonCellState(season, 4, "free")).toBe(next);
});

test("what is ready can be claimed, one thing after the other; clocks alone rebuild nothing", () => {
  const { season, send, onWaiting, system } = start();
  season.toggle();
  season.onSeason(view());
  expect([seasonReadyCount(view()), onWaiting.mock.lastCall]).toEqual([3, [3]]);
  expect(find(".sz-all").textContent).toBe("Hepsini Al (3)");
  expect(find(".sz-time").textContent).toBe("Bitimine 2 gün 1 sa");
  const cell = find(".sz-cell.ready");
  season.onSeason(view({ msLeft: DAY + 60_000, dailyMs: 5 }));
  expect(cell.isConnected).toBe(true);
  season.frame(performance.now());
  expect(find(".sz-time").textContent).toBe("Bitimine 1 gün 0 sa");

  find("button.premium").click();
  find("button.free").click();
  expect(send.mock.calls).toEqual([
    ["seasonView", {}],
    ["seasonClaim", { level: 2, track: "premium" }],
    ["seasonClaim", { level: 2, track: "free" }],
  ]);
  season.onResult({ ok: true, message: "1.500 altın" });
  expect(system).toHaveBeenCalledWith("Sezon Yolu — 1.500 altın");
  find(".sz-all").click();
  expect(send).toHaveBeenLastCalledWith("seasonClaimAll", {});
});

test("the premium track is for sale while the season runs, to those who can pay", () => {
  const { season, buyPremium, product } = start();
  season.toggle();
  season.onSeason(view({ premium: false, need: 0 }));
  expect(find(".sz-points").textContent).toBe("En üst seviye");
  expect([find(".sz-buy").disabled, find(".sz-buy").title]).toEqual([true, "Yeterli Ejder Paran yok (0 EP)"]);
  season.setSelf({ premium: 600 });
  find(".sz-buy").click();
  expect(buyPremium).toHaveBeenCalledWith(product);
  season.onSeason(view({ premium: false, phase: "grace" }));
  expect(find(".sz-buy")).toBeNull();
});

test("between two seasons there are no tasks", () => {
  const { season } = start();
  season.toggle();
  season.onSeason(view({ phase: "none" }));
  season.frame(performance.now());
  expect(find(".sz-tasks").textContent).toBe("");
});

test("an open window asks for news every three seconds, a closed one never", () => {
  const { season, send } = start();
  season.frame(1e9);
  season.toggle();
  const now = performance.now();
  season.frame(now + 2_900);
  season.frame(now + 3_100);
  season.frame(now + 3_200);
  expect(send).toHaveBeenCalledTimes(2);
});
