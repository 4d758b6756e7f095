import { expect, test, vi } from "vitest";
import { MonsterDeathWatcher, type WatchedMonster } from "./monster-death-watcher";

const monster = (type: string, dead = false): WatchedMonster => ({ state: { type, dead }, avatar: { x: 3, z: 4 } });
const isBoss = (type: string) => type === "boss";

test.each([
  { end: "dies in view", after: [["a", monster("boss", true)]], deaths: 1 },
  { end: "is gone right after a blow", hitAt: 1000, after: [], deaths: 1 },
  { end: "walks out of view", hitAt: 400, after: [], deaths: 0 },
  { end: "was never hit", after: [], deaths: 0 },
] as { end: string; hitAt?: number; after: [string, WatchedMonster][]; deaths: number }[])(
  "a boss that $end",
  ({ hitAt, after, deaths }) => {
    const watcher = new MonsterDeathWatcher();
    const onDeath = vi.fn();
    watcher.update(
      new Map([
        ["a", monster("boss")],
        ["b", monster("wolf")],
      ]),
      isBoss,
      0,
      onDeath,
    );
    if (hitAt !== undefined) watcher.noteHit("a", hitAt);
    watcher.update(new Map(after), isBoss, 2000, onDeath);
    watcher.update(new Map(after), isBoss, 2016, onDeath);
    expect(onDeath).toHaveBeenCalledTimes(deaths);
    if (deaths) expect(onDeath).toHaveBeenCalledWith(3, 4);
  },
);
