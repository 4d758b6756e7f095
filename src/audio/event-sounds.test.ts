import { expect, test, vi } from "vitest";
import { GameEventBus } from "#control/game-events";
import { bindEventSounds, castSoundKeys, type EventSoundContext, soundKeysForEvent } from "./event-sounds";

const players = new Map([
  ["me", "warrior"],
  ["mage", "mage"],
] as const);
const context: EventSoundContext = {
  selfId: "me",
  classOf: (id) => players.get(id as "me") ?? null,
  isStone: (id) => id === "stone",
};
const hit = { sourceId: "wolf", targetId: "me", crit: false, skillId: null, self: true };

test.each([
  { change: {}, keys: ["hit.monster", "hurt.self"] },
  { change: { crit: true }, keys: ["crit", "crit.metal", "hurt.self"] },
  { change: { dot: true }, keys: ["hurt.self"] },
  { change: { sourceId: "me", targetId: "wolf", dot: true }, keys: [] },
  { change: { sourceId: "me", targetId: "stone" }, keys: ["hit.stone"] },
  { change: { sourceId: "mage", targetId: "stone", self: false }, keys: ["hit.mage"] },
  {
    change: { sourceId: "me", targetId: "wolf", skillId: "warrior_slam" },
    keys: ["hit.warrior", "skill.warrior_slam"],
  },
])("a hit $change sounds as $keys", ({ change, keys }) => {
  expect(soundKeysForEvent("hit", { ...hit, ...change }, context)).toEqual(keys);
});

test("loot is heard only when it falls now and is worth it", () => {
  const drop = { id: "d", x: 0, z: 0, rarity: "epic", fresh: true, tier: null } as const;
  expect(soundKeysForEvent("lootDrop", drop, context)).toEqual(["loot.rare"]);
  expect(soundKeysForEvent("lootDrop", { ...drop, fresh: false }, context)).toEqual([]);
  expect(soundKeysForEvent("lootDrop", { ...drop, rarity: "common", tier: "nadir" }, context)).toEqual([
    "loot.legendary",
  ]);
});

test("a cast has its own sounds and those of the hit", () => {
  expect(castSoundKeys("mage_fire")).toEqual(["cast.mage_fire"]);
  expect(castSoundKeys("warrior_quake")).toEqual([
    "cast.warrior_quake",
    "cast.warrior_quake.2",
    "impact.warrior_quake",
    "impact.warrior_quake.2",
  ]);
  expect(castSoundKeys("yeni_beceri")).toEqual([]);
});

test("others are quieter with distance, and their quick swings sound once", () => {
  const events = new GameEventBus();
  const play = vi.fn(() => true);
  let now = 1000;
  const gains = new Map([
    ["mage", 0.5],
    ["far", 0],
  ]);
  const near = (id: string) => id === "mage";
  const gainAt = (id: string) => gains.get(id) ?? 0;
  const unbind = bindEventSounds(events, { play }, { ...context, near, gainAt }, () => now);
  const swing = { sourceId: "mage", skillId: null, castMs: 0, self: false };

  events.emit("cast", swing);
  now += 100;
  events.emit("cast", swing);
  expect(play.mock.calls).toEqual([["swing.mage", 0.3, 1, "other", 0]]);

  play.mockClear();
  events.emit("cast", { ...swing, skillId: "mage_ice", castMs: 1000 });
  expect(play).toHaveBeenCalledTimes(2);
  const [, , , , delay] = play.mock.calls[1] as unknown as [string, number, number, string, number];
  expect(delay).toBeCloseTo(0.5, 0);

  play.mockClear();
  events.emit("cast", { ...swing, sourceId: "far" });
  events.emit("hit", { ...hit, sourceId: "far", targetId: "wolf", self: false });
  expect(play).not.toHaveBeenCalled();
  events.emit("hit", { ...hit, sourceId: "mage", targetId: "far", self: false });
  expect(play.mock.calls).toEqual([["hit.mage", 0.225, 1, "otherHit"]]);

  unbind();
  events.emit("whisper", {});
  expect(play).toHaveBeenCalledOnce();
});

test("a skill that hits many sounds once", () => {
  const events = new GameEventBus();
  const play = vi.fn((_key: string) => true);
  bindEventSounds(events, { play }, context, () => 5);
  for (const targetId of ["a", "b", "c"])
    events.emit("hit", { sourceId: "me", targetId, crit: false, skillId: "warrior_slam", self: true });
  expect(play.mock.calls.filter(([key]) => key === "skill.warrior_slam").length).toBe(1);
});
