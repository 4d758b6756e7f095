// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { GuildWarLive } from "#shared/protocol/social/guild-war";
import { GuildWarHud } from "./guild-war-hud";

const NOW = Date.now();
const live = (change: Partial<GuildWarLive> = {}): GuildWarLive => ({
  now: NOW,
  phase: "fight",
  fightAt: NOW,
  endsAt: NOW + 90_000,
  protectedUntil: 0,
  mySide: 1,
  names: ["Atlılar", "Kurtlar"],
  present: [3, 4],
  score: [0, 0],
  killTarget: 30,
  me: { kills: 0, deaths: 0 },
  feed: [],
  result: null,
  ...change,
});
const el = (selector: string) => document.querySelector<HTMLElement>(selector)!;

let hud: GuildWarHud;
beforeEach(() => {
  document.body.replaceChildren();
  hud = new GuildWarHud(document.body);
});

test("the own guild stands on the left, whatever its side", () => {
  expect(hud.enemyGuild).toBeNull();
  hud.set(live());
  expect([hud.enemyGuild, el(".war-name.mine").textContent, el(".war-bar-fill").style.width]).toEqual([
    "Atlılar",
    "Kurtlar (4)",
    "50.0%",
  ]);
  hud.set(live({ score: [1, 3] }));
  expect([el(".war-score.mine").textContent, el(".war-bar-fill").style.width]).toEqual(["3", "75.0%"]);
});

test("the time that a message waited for the world has passed", () => {
  vi.useFakeTimers({ now: NOW + 20_000 });
  hud.set(live({ phase: "prepare", fightAt: NOW + 30_000 }), performance.now() - 20_000);
  expect(el(".war-timer").textContent).toContain("0:10");
  vi.useRealTimers();
});

test("only the last five kills are told", () => {
  const kill = (at: number) => ({ at, killer: `K${at}`, victim: "V", side: 0 as const });
  hud.set(live({ feed: [1, 2, 3, 4, 5, 6, 7, 8].map(kill) }));
  expect([...document.querySelectorAll(".war-kill.theirs b")].map((b) => b.textContent)).toEqual(
    "K4 K5 K6 K7 K8".split(" "),
  );
});

test.each([
  { reason: "end" as const, winner: null, title: "Berabere" },
  { reason: "end" as const, winner: 1 as const, title: "Zafer!" },
  { reason: "cancel" as const, winner: 0 as const, title: "Savaş iptal" },
])("a war that ended by $reason for $winner: $title", ({ reason, winner, title }) => {
  const result = { reason, winner, top: [], lines: [] };
  hud.set(live({ phase: "ended", result }));
  expect([el(".wr-title").textContent, el(".war-timer").textContent]).toEqual([title, "Savaş bitti"]);
  el(".wr-end").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  el(".wr-end button").click(); // was meant for a foe
  expect(el(".war-result").hidden).toBe(false);
  el(".wr-end").dispatchEvent(
    Object.defineProperty(new PointerEvent("pointerdown", { bubbles: true }), "timeStamp", {
      value: performance.now() + 1000,
    }),
  );
  el(".wr-end button").click();
  hud.set(live({ phase: "ended", result }));
  expect([...document.querySelectorAll<HTMLElement>(".war-result")].map((panel) => panel.hidden)).toEqual([true]);
});
