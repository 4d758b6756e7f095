import { expect, test } from "vitest";
import { DebuffTimers } from "./debuff-timers";

const NONE = new Set<string>();
const ids = (timers: DebuffTimers, now: number) => timers.active(now).map(({ id }) => id);

test("a cured ailment goes at once, a fresh one waits for the server's list", () => {
  const timers = new DebuffTimers();
  timers.start("poison", 9000, 0, 2);
  timers.start("stun", 4000, 0);
  timers.keep(NONE, false, 1000);
  expect(ids(timers, 1000)).toEqual(["poison", "stun"]);
  timers.keep(new Set(["poison"]), true, 1200);
  timers.keep(NONE, true, 1300);
  expect(ids(timers, 1300)).toEqual(["stun"]);
  expect(timers.active(1000)[0]).toMatchObject({ leftMs: 3000, fraction: 0.75 });
  expect(ids(timers, 4000)).toEqual([]);
});

test("one that the server never lists ends after its grace", () => {
  const timers = new DebuffTimers();
  timers.start("burn", 9000, 0);
  timers.keep(NONE, false, 1500);
  expect(ids(timers, 1500)).toEqual([]);
});

test("a stun told before the server's list waits for it, and ends with it", () => {
  const timers = new DebuffTimers();
  timers.start("stun", 3000, 0);
  timers.keep(NONE, false, 40);
  timers.keep(NONE, true, 80);
  expect(ids(timers, 80)).toEqual(["stun"]);
  timers.keep(NONE, false, 900);
  expect(ids(timers, 900)).toEqual([]);
});
