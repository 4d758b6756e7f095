import { beforeEach, expect, test } from "vitest";
import type { Pose } from "#fx/locate";
import type { DamageMessage } from "#shared/protocol/combat-messages";
import { FxScheduler, type FxSlot } from "./fx-scheduler";

let places: Record<string, Pose>;
let running: Map<number, FxSlot>;
let started: string[];
let flashing: Set<string>;
let fx: FxScheduler;
let timeScale: number;

beforeEach(() => {
  places = { hero: { x: 0, z: 0, facing: 1 }, wolf: { x: 0, z: 3, facing: 2 } };
  running = new Map();
  started = [];
  flashing = new Set();
  fx = new FxScheduler(
    {
      create() {},
      start(slot) {
        expect(running.has(slot.id)).toBe(false);
        running.set(slot.id, { ...slot });
        started.push(slot.kind);
      },
      draw(slot, progress) {
        expect(running.has(slot.id) && progress < 1).toBe(true);
      },
      stop: (slot) => void expect(running.delete(slot.id)).toBe(true),
      flash: (id, on) => void (on ? flashing.add(id) : flashing.delete(id)),
      tick() {},
      setTimeScale(scale) {
        timeScale = scale;
      },
    },
    {
      locate: (id, out) => Boolean(places[id] && Object.assign(out, places[id])),
      focus: (out) => Object.assign(out, { x: 0, z: 0 }),
      skillSize: () => 4,
      attacker: () => 2,
    },
  );
});

const hit = (change: Partial<DamageMessage> = {}) =>
  fx.onDamage({ sourceId: "hero", targetId: "wolf", amount: 5, crit: false, ...change });
const kinds = () => [...running.values()].map((slot) => slot.kind).sort();

test("a ninth hit takes over the oldest hit and leaves the others alone, even at the cap", () => {
  fx.setLimit(9);
  fx.playAt("teleport", 1, 1);
  for (let n = 0; n < 8; n++) fx.playAt("hit", n, 0);
  fx.playAt("hit", 8, 0);
  expect(fx.activeCount).toBe(9);
  const hits = [...running.values()].filter((slot) => slot.kind === "hit");
  expect(hits.map((slot) => slot.x).sort()).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
  expect(kinds()).toContain("teleport");
});

test("at the cap the oldest effect of any kind gives way", () => {
  fx.setLimit(2.7);
  fx.playAt("bossSpawn", 0, 0);
  fx.playAt("crit", 0, 0);
  fx.playAt("hit", 0, 0);
  expect(kinds()).toEqual(["crit", "hit"]);
  fx.setLimit(0);
  expect(kinds()).toEqual(["hit"]);
});

test("an effect runs for its time and can be played again", () => {
  fx.playAt("hit", 0, 0, 0, -1);
  expect([...running.values()][0]?.size).toBe(1);
  fx.update(0.2);
  fx.playAt("crit", 0, 0);
  fx.update(0.1);
  expect(kinds()).toEqual(["crit"]);
  fx.update(1);
  expect(running.size).toBe(0);
  fx.playAt("hit", 0, 0);
  expect(kinds()).toEqual(["hit"]);
});

test("a hit shows at the target, turned away from the attacker, and flashes it for a moment", () => {
  hit();
  expect([...running.values()][0]).toMatchObject({ kind: "hit", x: 0, z: 3, facing: Math.PI / 2, variant: 2 });
  fx.update(0.1);
  hit({ crit: true });
  fx.update(0.1);
  expect(flashing).toEqual(new Set(["wolf"]));
  fx.update(0.03);
  expect(flashing.size).toBe(0);
});

test.each([
  { at: 60, shown: ["hit"] },
  { at: 60.01, shown: [] },
])("a hit $at m from the camera target", ({ at, shown }) => {
  Object.assign(places, { wolf: { x: 0, z: at, facing: 0 } });
  hit();
  expect([kinds(), flashing.size]).toEqual([shown, shown.length]);
});

test("an area skill shows its effect once a burst of hits, counted from the first", () => {
  const spins = () => started.filter((kind) => kind === "spin").length;
  hit({ skillId: "warrior_cleave" });
  fx.update(0.1);
  hit({ skillId: "warrior_cleave" });
  expect(spins()).toBe(1);
  fx.update(0.06);
  hit({ skillId: "warrior_cleave", targetId: "gone" });
  expect([spins(), started.filter((kind) => kind === "hit").length]).toEqual([2, 2]);
  fx.skipSkill = () => true;
  fx.update(1);
  hit({ skillId: "warrior_cleave" });
  expect(spins()).toBe(2);
});

test("a dash shows at both ends as soon as one is near", () => {
  fx.onDash({ fromX: 70, fromZ: 0, toX: 50, toZ: 0 }, "");
  expect([...running.values()].map((slot) => slot.x)).toEqual([70, 50]);
  fx.onDash({ fromX: 70, fromZ: 0, toX: 61, toZ: 0 }, "");
  expect(running.size).toBe(2);
});

test("the 33rd to flash at once puts out the one that would end first", () => {
  for (let n = 0; n < 33; n++) {
    places[`wolf${n}`] = { x: n, z: 0, facing: 0 };
    hit({ targetId: `wolf${n}` });
    if (n === 0) fx.update(0.01);
  }
  expect([flashing.size, flashing.has("wolf0"), flashing.has("wolf32")]).toEqual([32, false, true]);
});

test("in slow motion an effect lasts longer, and its particles are told", () => {
  fx.timeScale = 0.5;
  fx.playAt("hit", 0, 0);
  fx.update(0.5);
  expect([fx.activeCount, timeScale]).toEqual([1, 0.5]);
  fx.update(0.2);
  expect(fx.activeCount).toBe(0);
});
