import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { BossCastTracker } from "#fx/boss/boss-cast-tracker";
import type { WorldSession } from "#session/session-state";
import type { BossCastMessage, CastShape } from "#shared/protocol/combat-messages";
import { registerBossMessages } from "./boss-messages";

const playNear = vi.fn();
const shake = vi.fn();
const endFx = vi.fn();
let say: (type: string, message: unknown) => void;
let session: WorldSession;

const circle = (x: number): CastShape => ({ kind: "circle", x, z: 0, facing: 0, radius: 3 });
const slam: BossCastMessage = {
  bossId: "bear",
  skillId: "slam",
  name: "Gürz",
  type: "slam",
  theme: "nature",
  ms: 1000,
  shapes: [circle(40), circle(10)],
};

beforeEach(() => {
  vi.stubGlobal("document", { hidden: false });
  playNear.mockReset();
  shake.mockReset();
  const handlers = new Map<string, (message: unknown) => void>();
  say = (type, message) => handlers.get(type)!(message);
  session = {
    inbox: { onMessage: (type: string, handler: (message: unknown) => void) => handlers.set(type, handler) },
    bossCasts: new BossCastTracker(),
    position: { x: 0, z: 0 },
    world: { camera: { shake: { start: shake } } },
    parts: { playNear, bossFx: { cast() {}, end: endFx }, entities: { bossCast() {} } },
  } as unknown as WorldSession;
  registerBossMessages(session);
});
afterEach(() => vi.unstubAllGlobals());

const end = (change = {}) => say("bossCastEnd", { bossId: "bear", skillId: "slam", landed: true, ...change });

test("an attack is heard where it begins, and where it lands nearest to the player", () => {
  say("bossCast", slam);
  end();
  expect(playNear.mock.calls).toEqual([
    ["boss.cast", 40, 0],
    ["boss.slam", 10, 0],
  ]);
  end();
  expect(playNear).toHaveBeenCalledTimes(2);
});

test.each([
  { rule: "near the edge of the attack", x: -7, change: {}, type: "slam", shakes: 1 },
  { rule: "too far away", x: -7.1, change: {}, type: "slam", shakes: 0 },
  { rule: "an attack that does not hit the ground", x: 0, change: {}, type: "heal", shakes: 0 },
  { rule: "broken off", x: 0, change: { landed: false }, type: "slam", shakes: 0 },
  { rule: "the end of another attack", x: 0, change: { skillId: "cone" }, type: "slam", shakes: 0 },
])("the ground shakes $shakes times: $rule", ({ x, change, type, shakes }) => {
  session.position!.x = x;
  say("bossCast", { ...slam, type });
  end(change);
  expect(shake).toHaveBeenCalledTimes(shakes);
});

test.each([true, false])("what lands on a page whose hidden is %s", (hidden) => {
  vi.stubGlobal("document", { hidden });
  say("bossCast", slam);
  end();
  expect(endFx.mock.lastCall![0].landed).toBe(!hidden);
});

test("the late end of one attack leaves the next one announced", () => {
  endFx.mockReset();
  say("bossCast", slam);
  say("bossCast", { ...slam, skillId: "cone", name: "Nefes" });
  end({ landed: false });
  expect(session.bossCasts.get("bear", performance.now())?.name).toBe("Nefes");
  expect(endFx).not.toHaveBeenCalled();
});

test("the cast bar is there even while the world still loads", () => {
  session.parts = null;
  say("bossCast", slam);
  expect(session.bossCasts.get("bear", performance.now())?.name).toBe("Gürz");
  end();
  expect(session.bossCasts.get("bear", performance.now())).toBeNull();
});
