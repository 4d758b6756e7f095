// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { SentRequest } from "#platform/server/pending-requests";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { DropState, PlayerState } from "#shared/protocol/room-state";
import type { SelfView } from "#shared/protocol/self-view";
import {
  CombatController,
  type CombatEntities,
  type CombatHud,
  type CombatNumbers,
  type CombatOptions,
  type CombatSkillBar,
} from "./combat-controller";

const skill = (keySlot: number, more = {}) => ({
  name: `Skill ${keySlot}`,
  cls: "warrior",
  kind: "damage",
  keySlot,
  maxLevel: 10,
  mpCost: 10,
  cooldownMs: 5000,
  castMs: 1000,
  baseMultiplier: 1,
  multiplierPerLevel: 0,
  effects: [],
  ...more,
});
const map = {
  rules: { pickupRange: 2.5, respawnSeconds: 10, attackSpeedCap: 100, feel: { pickupHoldMs: 200 } },
  classes: { warrior: { attackRange: 2, attackIntervalMs: 800 } },
  skills: { slash: skill(1), bolt: skill(2, { spell: { shape: "single" } }), late: skill(3, { minLevel: 20 }) },
} as unknown as MapInfo;

let me: PlayerState;
let held: boolean;
let cutOff: boolean;
let clockOffset: number;
let drops: Record<string, Partial<DropState>>;
let combat: CombatController;
let hud: { [K in keyof CombatHud]: ReturnType<typeof vi.fn> };
let send: ReturnType<typeof vi.fn>;
let entities: { [K in keyof CombatEntities]: ReturnType<typeof vi.fn> };
let numbers: { [K in keyof CombatNumbers]: CombatNumbers[K] };

beforeEach(() => {
  me = { mp: 100, dead: false, mounted: false, inArena: false } as PlayerState;
  held = cutOff = false;
  clockOffset = 0;
  drops = {};
  hud = { notice: vi.fn(), setPrompt: vi.fn(), setDeath: vi.fn(), setBoss: vi.fn() };
  send = vi.fn();
  entities = {
    aimTargets: vi.fn(() => [{ x: 0, z: 3, r: 0.5 }]),
    dropPoints: vi.fn(() => Object.entries(drops).map(([id, { x = 0, z = 0 }]) => ({ id, x, z }))),
    drop: vi.fn((id: string) => ({ ownerId: "", sharedWith: "", lockUntil: 0, x: 0, z: 0, ...drops[id] })),
    dropName: vi.fn((drop: DropState) => drop.itemId),
    anchor: vi.fn((id: string, out) => Object.assign(out, { x: id === "far" ? 35 : 0, y: 1, z: 0 })),
    nearestBoss: vi.fn(() => null),
    selfSkill: vi.fn(),
    endSelfSkill: vi.fn(),
    selfSwing: vi.fn(),
    onDamage: vi.fn(),
    onCast: vi.fn(),
  };
  numbers = { showHits: true, spawn: vi.fn(), spawnText: vi.fn() };
  const bar: CombatSkillBar = { update: vi.fn(), setCast: vi.fn(), flash: vi.fn() };
  const options = {
    map,
    hud,
    entities,
    numbers,
    send,
    selfId: "me",
    me: () => me,
    pos: () => ({ x: 0, z: 0 }),
    self: () =>
      ({ level: 10, skills: { slash: 1, bolt: 1, late: 1 }, stats: { attackSpeedPct: 0 } }) as unknown as SelfView,
    isCutOff: () => cutOff,
    isSilent: () => false,
    serverNow: () => Date.now() + clockOffset,
    cameraFacing: () => 0,
    faceNow: vi.fn(),
    attackHeld: () => held,
    autoFacing: () => null,
    targetId: () => null,
    skillTarget: () => "wolf",
    bossCast: () => null,
    makeSkillBar: () => bar,
  } as unknown as CombatOptions<CombatSkillBar>;
  combat = new CombatController(options, document.body, "warrior");
});

const asked = (type: "skill" | "pickup", payload: object, sentAt: number) =>
  ({ type, payload, sentAt, items: [] }) as unknown as SentRequest;
const sent = (type: string) => send.mock.calls.filter(([name]) => name === type).map(([, payload]) => payload);

test("a key close to the end of a cast is kept, an earlier one is not", () => {
  combat.useSkill(0, 0);
  combat.useSkill(1, 700);
  combat.frame(1000);
  expect(sent("skill")).toEqual([{ skillId: "slash" }]);
  combat.useSkill(0, 6000);
  combat.useSkill(1, 6800);
  combat.useSkill(0, 6900);
  combat.frame(6999);
  expect(sent("skill")).toHaveLength(2);
  combat.frame(7000);
  expect(sent("skill")[2]).toEqual({ skillId: "bolt", targetId: "wolf" });
});

test("until the blow of a skill falls, the character follows an enemy that walks aside, beyond the normal reach", () => {
  const enemy = { x: 0, z: 5, r: 0.5 };
  entities.aimTargets.mockReturnValue([enemy]);
  held = true;
  combat.syncAttack(0);
  combat.useSkill(0, 0);
  Object.assign(enemy, { x: -5, z: 0 });
  expect(combat.standingFacing(2, 900)).toBeCloseTo(Math.PI);
  expect(combat.standingFacing(2, 1000)).toBe(0); // where the camera looks
});

test("a refused skill is free again at once, with its cast, and strikes no blow", () => {
  combat.useSkill(0, 0);
  combat.onResult(
    { action: "skill", ok: false, message: "Hedef çok uzak" },
    asked("skill", { skillId: "slash" }, 0),
    80,
  );
  expect(hud.notice).toHaveBeenLastCalledWith("Hedef çok uzak", "error");
  expect(entities.endSelfSkill).toHaveBeenCalledExactlyOnceWith("slash", 80);
  combat.useSkill(0, 100);
  expect(sent("skill")).toHaveLength(2);
});

test("skills that are pressed while the line is down do not fall on whoever is there afterwards", () => {
  drops = { a: { x: 1 } };
  cutOff = true;
  combat.useSkill(0, 0);
  combat.loot.pickup();
  expect(send).not.toHaveBeenCalled();
  cutOff = false;
  combat.useSkill(0, 100);
  expect(sent("skill")).toHaveLength(1);
});

test("what the server casts by itself locks the keys, but waits for no answer", () => {
  const cast = { sourceId: "me", skillId: "slash", castMs: 1000 };
  combat.onCast(cast, 0);
  combat.showOwnCast(cast, 0);
  combat.useSkill(1, 500);
  expect(send).not.toHaveBeenCalled();
  combat.useSkill(1, 1100);
  combat.onResult({ action: "skill", ok: false }, asked("skill", { skillId: "bolt" }, 1100), 1200);
  expect(["slash", "bolt"].map((id) => combat.cooldowns.isCooling(id, 1300))).toEqual([true, false]);
});

test("on a slow line the answer to a key does not lock the keys again", () => {
  combat.useSkill(0, 0);
  combat.onCast({ sourceId: "me", skillId: "slash", castMs: 1000 }, 1100);
  combat.useSkill(1, 1200);
  expect(sent("skill")).toHaveLength(2);
});

test.each([
  { why: "too little mana", change: { mp: 5 }, slot: 0, text: "Yetersiz mana" },
  { why: "level too low", change: {}, slot: 2, text: "Bu beceri 20. seviyede açılır" },
  { why: "dead", change: { dead: true }, slot: 0, text: null },
])("nothing is sent when $why", ({ change, slot, text }) => {
  Object.assign(me, change);
  combat.useSkill(slot, 0);
  expect(send).not.toHaveBeenCalled();
  if (text) expect(hud.notice).toHaveBeenCalledWith(text, "error");
  else expect(hud.notice).not.toHaveBeenCalled();
});

test("a blow that was let go ends, though the first word of it got lost", () => {
  held = true;
  combat.frame(0);
  held = false;
  for (let now = 100; now < 3000; now += 100) combat.frame(now);
  expect(sent("attack")).toEqual([{ held: true }, { held: false }, { held: false }]);
});

test("who is stunned strikes nobody, and is not seen to", () => {
  held = true;
  me.stunned = true;
  for (let now = 0; now <= 2000; now += 100) combat.frame(now);
  expect(entities.selfSwing).not.toHaveBeenCalled();
  me.stunned = false;
  combat.frame(2100);
  expect(entities.selfSwing).toHaveBeenCalledOnce();
});

test("death lets go of the attack by itself, and a key still held strikes again after it", () => {
  held = true;
  combat.frame(0);
  combat.frame(400);
  expect(entities.selfSwing).toHaveBeenCalledTimes(1);
  me.dead = true;
  combat.frame(800);
  expect(hud.setDeath).toHaveBeenLastCalledWith(10, 800);
  combat.frame(1801);
  expect(hud.setDeath).toHaveBeenLastCalledWith(9, 1801);
  me.dead = false;
  combat.frame(9000);
  expect(sent("attack")).toEqual([{ held: true }, { held: true }]);
  combat.syncAttack(9100, true);
  expect(sent("attack")).toHaveLength(3);
});

test("the held key goes on picking up, past what was asked for and what belongs to others", () => {
  vi.spyOn(performance, "now").mockReturnValue(0);
  drops = {
    a: { x: 1, itemId: "Kılıç" },
    b: { x: 2, itemId: "Zırh" },
    locked: { x: 0.5, itemId: "Taç", ownerId: "other", lockUntil: Date.now() + 60_000 },
  };
  combat.loot.holdPickup(0, true);
  expect(sent("pickup")).toEqual([]);
  delete drops.locked;
  combat.loot.pickup();
  drops.locked = { x: 0.5, ownerId: "other", lockUntil: Date.now() + 60_000 };
  for (let now = 16; now < 380; now += 16) combat.loot.holdPickup(now, true);
  expect(sent("pickup")).toEqual([{ dropId: "a" }, { dropId: "b" }]);
  delete drops.a; // the room may remove the drop before the answer arrives
  combat.onResult({ action: "pickup", ok: true }, asked("pickup", { dropId: "a" }, 0), 390);
  expect(hud.notice).toHaveBeenLastCalledWith("Kılıç alındı", "ok");
  combat.onResult({ action: "pickup", ok: false, message: "Çantan dolu" }, asked("pickup", { dropId: "b" }, 350), 400);
  for (let now = 400; now < 4000; now += 16) combat.loot.holdPickup(now, true);
  expect(sent("pickup")).toHaveLength(2);
});

test("what is picked up has its own name, though a party hears of its gold by another word", () => {
  drops = {
    coins: { x: 1, itemId: "50 altın", gold: 50 },
    pelt: { x: 1.5, itemId: "Post" },
    ore: { x: 2, itemId: "Demir" },
  };
  for (let press = 0; press < 3; press++) combat.loot.pickup();
  drops = {}; // the room may remove the drops before the answers arrive
  combat.onResult({ action: "partyGold", ok: true, gold: 50 }, null, 100);
  const requests = ["coins", "pelt"].map((dropId) => asked("pickup", { dropId }, 0));
  for (const request of requests) combat.onResult({ action: "pickup", ok: true }, request, 100);
  expect(hud.notice.mock.calls.map(([text]) => text)).toEqual(["Post alındı", "Demir alındı"]);
});

test.each([
  { answer: { gold: 1285 }, text: "1.285 altın alındı" },
  { answer: {}, text: "2.569 altın alındı" },
])("of shared gold only the own part is named, if the server tells it: $text", ({ answer, text }) => {
  drops = { coins: { x: 1, itemId: "2.569 altın", gold: 2569 } };
  combat.loot.pickup();
  combat.onResult({ action: "pickup", ok: true, ...answer }, asked("pickup", { dropId: "coins" }, 0), 100);
  expect(hud.notice).toHaveBeenLastCalledWith(text, "ok");
});

test.each([
  { drop: { x: 1 }, prompt: ["[E] Al: Kılıç"], takeable: true },
  { drop: { x: 3.5 }, prompt: ["Kılıç — almak için yaklaş"], takeable: false },
  {
    drop: { x: 1, ownerId: "other", lockUntil: 4200 },
    prompt: ["Bu ganimet henüz senin değil — 5 sn", true],
    takeable: false,
  },
  { drop: { x: 1, ownerId: "other", sharedWith: "x,me", lockUntil: 4200 }, prompt: ["[E] Al: Kılıç"], takeable: true },
  { drop: { x: 9 }, prompt: [null], takeable: false },
])("the prompt for $drop", ({ drop, prompt, takeable }) => {
  vi.spyOn(Date, "now").mockReturnValue(0);
  drops = { a: { itemId: "Kılıç", ...drop } };
  combat.frame(0);
  expect(hud.setPrompt).toHaveBeenLastCalledWith(...prompt);
  expect(combat.loot.lootInReach).toBe(takeable);
  vi.restoreAllMocks();
});

test("offered loot takes the key, but not for ever with a full bag", () => {
  expect(combat.loot.takeOffered(0)).toBe(false);
  drops = { a: { x: 1, itemId: "Kılıç" } };
  combat.frame(0);
  expect(combat.loot.takeOffered(0)).toBe(true);
  combat.onResult({ action: "pickup", ok: false }, asked("pickup", { dropId: "a" }, 0), 100);
  expect([combat.loot.takeOffered(1000), combat.loot.takeOffered(1100)]).toEqual([false, true]);
});

test("who presses the key once more than there are finds uses nothing else by it", () => {
  drops = { a: { x: 1, itemId: "Kılıç" } };
  combat.frame(0);
  combat.loot.takeOffered(0);
  drops = {};
  combat.frame(100);
  expect([200, 400, 600].map((now) => combat.loot.takeOffered(now))).toEqual([true, true, false]);
});

test("an own find goes before a stranger's that lies nearer", () => {
  drops = { theirs: { ownerId: "other", lockUntil: Date.now() + 9000 }, mine: { x: 1, itemId: "Kılıç" } };
  combat.frame(0);
  expect(hud.setPrompt).toHaveBeenLastCalledWith("[E] Al: Kılıç");
  combat.loot.pickup();
  expect(sent("pickup")).toEqual([{ dropId: "mine" }]);
});

test("a lock ends by the server's clock, however wrong the device's is", () => {
  clockOffset = 600_000;
  drops = { a: { itemId: "Kılıç", ownerId: "other", lockUntil: Date.now() + clockOffset - 1 } };
  combat.frame(0);
  expect(hud.setPrompt).toHaveBeenLastCalledWith("[E] Al: Kılıç");
});

test.each([
  { hit: { targetId: "me", crit: true, blocked: true }, shown: ["Blok 120!", true, "hurt block"] },
  { hit: { sourceId: "me", pierce: true }, shown: ["Delici 120", false, "dealt pierce"] },
  { hit: { blocked: true }, shown: ["120", false, "other"] },
  { hit: { targetId: "far" }, shown: undefined },
])("$hit reads $shown", ({ hit, shown }) => {
  combat.onDamage({ sourceId: "a", targetId: "b", amount: 120, crit: false, ...hit } as never, 0);
  expect(vi.mocked(numbers.spawn).mock.lastCall?.slice(3, 6)).toEqual(shown);
});
