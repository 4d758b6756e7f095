import { beforeEach, expect, test } from "vitest";
import type { DamageMessage } from "#shared/protocol/combat-messages";
import type { ClassId } from "#shared/protocol/words";
import { isMeleeFxSkill, MeleeFxScript } from "./melee-fx-script";

const CLASSES = new Map<string, ClassId>([
  ["alp", "warrior"],
  ["yel", "assassin"],
]);

let script: MeleeFxScript;
beforeEach(() => {
  script = new MeleeFxScript({
    classOf: (id) => CLASSES.get(id) ?? "",
    area: (skillId) => (skillId === "warrior_quake" ? { radius: 7, angleDeg: 360 } : null),
  });
});

const hit = (change: Partial<DamageMessage>): DamageMessage => ({
  sourceId: "alp",
  targetId: "wolf",
  amount: 10,
  crit: false,
  ...change,
});
const drawn = (change: Partial<DamageMessage>, now = 1000) =>
  script.damage(hit(change), now).map(({ call }) => call.fx);

test("effects of a cast land with the blow", () => {
  const at = { id: "alp" };
  expect(script.cast({ sourceId: "alp", skillId: "warrior_cleave" })).toEqual([
    { delayMs: 0, call: { fx: "cleave", at, radius: 4, ms: 2159, hitAtMs: 1809 } },
  ]);
  expect(script.cast({ sourceId: "alp", skillId: "warrior_quake", castMs: 1200 })).toEqual([
    { delayMs: 840, call: { fx: "quake", at, radius: 7 } },
  ]);
  expect(script.cast({ sourceId: "yel", skillId: "assassin_fan", castMs: 1000 })).toMatchObject([
    { delayMs: 650, call: { radius: 5, angleDeg: 90 } },
  ]);
});

test("a shadow step needs its way; basic attacks and other skills draw nothing", () => {
  const dash = { fromX: 1, fromZ: 2, toX: 3, toZ: 4 };
  expect(script.cast({ sourceId: "yel", skillId: "assassin_shadowstep" })).toEqual([]);
  expect(script.cast({ sourceId: "yel", skillId: "assassin_shadowstep", dash })).toEqual([
    { delayMs: 0, call: { fx: "shadowStep", from: { x: 1, z: 2 }, to: { x: 3, z: 4 } } },
  ]);
  expect(script.cast({ sourceId: "alp" })).toEqual([]);
  expect(script.cast({ sourceId: "alp", skillId: "mage_fire" })).toEqual([]);
  expect(["assassin_stab", "mage_fire", "", "constructor"].map(isMeleeFxSkill)).toEqual([true, false, false, false]);
});

test("a blow on several victims is one slam, and the next blow another", () => {
  const skillId = "warrior_slam";
  expect(drawn({ skillId }, 1000)).toEqual(["slam", "skillHit"]);
  expect(drawn({ skillId, targetId: "bear" }, 1250)).toEqual(["skillHit"]);
  expect(drawn({ skillId }, 1300)).toEqual(["slam", "skillHit"]);
  expect(drawn({ skillId, sourceId: "other" }, 1300)).toEqual(["slam", "skillHit"]);
});

test.each([
  {
    what: "an assassin's finisher",
    change: { sourceId: "yel", skillId: "assassin_finisher" },
    fx: ["xSlash", "skillHit"],
  },
  { what: "a critical basic attack of an assassin", change: { sourceId: "yel", crit: true }, fx: ["critFlash"] },
  { what: "one of a warrior", change: { crit: true }, fx: [] },
  { what: "a monster's hit on an assassin", change: { sourceId: "wolf", targetId: "yel" }, fx: [] },
])("$what", ({ change, fx }) => {
  expect(drawn(change)).toEqual(fx);
});

test("armour glints at most every 450 ms", () => {
  const times = [0, 200, 400, 600, 800, 1000, 1200];
  const shimmers = times.filter((now) => drawn({ sourceId: "wolf", targetId: "alp" }, now).length > 0);
  expect(shimmers).toEqual([0, 600, 1200]);
});
