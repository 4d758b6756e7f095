import { expect, test } from "vitest";
import type { CastMessage, SpellMessage } from "#shared/protocol/combat-messages";
import { mageCastCues, spellCues, statusCues } from "./spell-cues";

const context = { classOf: () => "mage" as const, intervalOf: () => 800 };
const cast = (message: Partial<CastMessage>) => mageCastCues({ sourceId: "m", ...message }, context);
const spell = (skillId: string, targets: string[], radius?: number) => {
  const message: SpellMessage = { sourceId: "m", skillId, x: 5, z: 6, targets };
  return spellCues(radius === undefined ? message : { ...message, radius });
};

test("a bolt leaves the staff before the hit and arrives when the server says", () => {
  const flight = { targetId: "wolf", flyMs: 200 };
  const bolt = {
    delayMs: 440,
    call: { fx: "bolt", from: { id: "m" }, to: { id: "wolf" }, flyMs: 280, school: "arcane" },
  };
  expect(cast({ bolt: flight })).toEqual([bolt]);
  expect(cast({ ride: flight })).toEqual([bolt]);
  expect(mageCastCues({ sourceId: "w", ride: flight }, { ...context, classOf: () => "warrior" })).toEqual([]);
});

test("spells that are aimed draw a circle, and fire flies at the hit", () => {
  const aim = { targetId: "wolf", flyMs: 300, x: 5, z: 6 };
  expect(cast({ skillId: "mage_fire", castMs: 0, aim })).toEqual([
    { delayMs: 0, call: { fx: "castCircle", at: { id: "m" }, school: "fire", ms: 300 } },
    { delayMs: 765, call: { fx: "fireball", from: { id: "m" }, to: { id: "wolf" }, flyMs: 300 } },
  ]);
  expect(cast({ skillId: "mage_blood", castMs: 1000, aim }).map(({ call }) => call)).toMatchObject([
    { fx: "castCircle", at: { id: "m" }, school: "blood", ms: 1000 },
    { fx: "castCircle", at: { x: 5, z: 6 }, school: "blood", ms: 600 },
  ]);
  expect(cast({ skillId: "mage_ice" })).toEqual([]);
});

test("a spell shows on whom it hits", () => {
  const [pillar, ...drains] = spell("mage_blood", ["a", "b", "c", "d", "e", "f"]);
  expect(pillar).toEqual({ delayMs: 0, call: { fx: "bloodPillar", at: { x: 5, z: 6 }, radius: 3 } });
  expect(drains).toHaveLength(4);
  expect(drains[3]).toEqual({ delayMs: 120, call: { fx: "bloodDrain", from: { id: "d" }, to: { id: "m" }, ms: 600 } });
  expect(spell("mage_lightning", ["a", "b"]).map(({ call }) => call)).toEqual([
    { fx: "chainLightning", points: [{ id: "m" }, { id: "a" }, { id: "b" }] },
    { fx: "lightningStrike", at: { id: "a" } },
  ]);
  expect(spell("mage_lightning", [])).toEqual([]);
  expect(spell("mage_fire", [])).toEqual([]);
  expect(spell("mage_ice", [], 0)).toMatchObject([{ call: { fx: "iceRing", at: { id: "m" }, radius: 4 } }]);
  expect(spell("warrior_slam", ["a"])).toMatchObject([{ call: { fx: "impact", school: "arcane" } }]);
});

test.each([
  ["burn", "burn"],
  ["freeze", "freeze"],
  ["slow", "impact"],
] as const)("the status %s is drawn as %s", (kind, fx) => {
  expect(statusCues({ sourceId: "m", targetId: "a", kind, ms: 900 })).toMatchObject([
    { call: { fx, at: { id: "a" } } },
  ]);
});
