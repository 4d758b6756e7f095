// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DuelView } from "#shared/protocol/social/duel";
import { DuelController } from "./duel-controller";

const VIEW: DuelView = {
  opponentId: "b",
  opponentName: "Bora",
  centre: { x: 4, z: 5 },
  radius: 12,
  countdownMs: 3_000,
  durationMs: 120_000,
};
const play = vi.fn();
const send = vi.fn();
const el = (selector: string) => document.querySelector<HTMLElement>(selector)!;
const shown = (selector: string) => (el(selector).hidden ? null : el(selector).textContent);

let duel: DuelController;
/** Plays on in steps of 100 ms. */
const wait = (ms: number): void => {
  for (let passed = 0; passed < ms; passed += 100) {
    vi.advanceTimersByTime(100);
    duel.frame(performance.now());
  }
};
beforeEach(() => {
  vi.useFakeTimers();
  vi.advanceTimersByTime(1_000);
  vi.clearAllMocks();
  document.body.replaceChildren();
  duel = new DuelController({
    host: document.body,
    promptsHost: document.body,
    hud: { notice: vi.fn() },
    chat: { addSystem: vi.fn() },
    send,
    play,
    setOpponent: vi.fn(),
    ring: { show: vi.fn(), hide: vi.fn(), update: vi.fn() },
    onBegin: vi.fn(),
  });
});
afterEach(() => {
  vi.useRealTimers();
});

test("the countdown is heard, ends with the call to fight, and makes room for the time left", () => {
  duel.onView({ view: VIEW });
  const counts = [0, 1_000, 1_000, 1_000, 1_200].map((ms) => {
    wait(ms);
    return shown(".duel-count");
  });
  expect(counts).toEqual(["3", "2", "1", "Dövüş!", null]);
  expect(play.mock.calls.flat()).toEqual(["duel.tick", "duel.tick", "duel.tick", "duel.start"]);
  expect(shown(".duel-status")).toBe("Düello: Bora · 1:59 · /teslim: pes et");
});

test("whoever leaves the ring is called back until he returns, or the duel is over", () => {
  duel.onView({ view: { ...VIEW, countdownMs: 0 } });
  duel.onEvent({ kind: "out", ms: 5_000 });
  wait(100);
  expect(shown(".duel-warn")).toBe("Düello alanına dön: 5");
  wait(6_000);
  expect(shown(".duel-warn")).toBe("Düello alanına dön: 0");
  duel.onEvent({ kind: "in" });
  wait(100);
  expect(shown(".duel-warn")).toBeNull();
  duel.onEvent({ kind: "out", ms: 5_000 });
  wait(100);
  duel.onView({ view: null });
  expect(shown(".duel-warn")).toBeNull();
});

test("the result outlives the duel", () => {
  duel.onView({ view: VIEW });
  play.mockClear();
  duel.onEvent({ kind: "end", verdict: "draw", banner: "Berabere", text: "Süre doldu" });
  duel.onView({ view: null });
  expect(play).toHaveBeenCalledExactlyOnceWith("duel.tick");
  wait(4_400);
  expect([shown(".duel-result-title"), el(".duel-result").hidden, shown(".duel-status")]).toEqual([
    "Berabere",
    false,
    null,
  ]);
  wait(100);
  expect(el(".duel-result").hidden).toBe(true);
});

test("a challenge waits on its card until it is answered or a duel begins", () => {
  duel.onEvent({ kind: "request", id: 1, name: "Can", ms: 30_000 });
  duel.onEvent({ kind: "request", id: 2, name: "Ece", ms: 30_000 });
  el(".duel-request .primary").click();
  expect(send).toHaveBeenCalledExactlyOnceWith("duelRespond", { id: 1, accept: true });
  duel.onView({ view: VIEW });
  expect(document.querySelector(".duel-request")).toBeNull();
});
