import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import type { BossCastMessage, CastShape } from "#shared/protocol/combat-messages";
import type { MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { ParticleTextures } from "#world/particles/particle-textures";
import { BossFx } from "./boss-fx";
import type { BossFxEntry } from "./boss-fx-entry";

const circle: CastShape = { kind: "circle", x: 3, z: 4, facing: 0, radius: 4 };
const slam: BossCastMessage = {
  bossId: "bear",
  skillId: "slam",
  name: "Gürz",
  type: "slam",
  theme: "nature",
  ms: 1000,
  shapes: [circle, circle, circle],
};

let scene: Scene;
let fx: BossFx;
const onEnrage = vi.fn();
let inView: boolean;
const monsters = new Map<string, BossFxEntry<MonsterState>>();
const players = new Map<string, BossFxEntry<PlayerState>>();

beforeEach(() => {
  scene = new Scene(new NullEngine());
  const texture = new Texture(null, scene);
  onEnrage.mockReset();
  inView = true;
  fx = new BossFx(scene, { get: () => texture } as unknown as ParticleTextures, "high", onEnrage);
  const avatar = {
    x: 1,
    z: 2,
    height: 1.7,
    root: { isEnabled: () => inView },
    mouthPoint: () => ({ x: 1, y: 3, z: 2 }),
  };
  monsters.clear();
  players.clear();
  monsters.set("bear", {
    avatar,
    state: { type: "bear", dead: false, shielded: false, enraged: false } as MonsterState,
  });
  players.set("hero", { avatar, state: { dead: false, stunned: false, status: "" } as PlayerState });
});

const count = (name: string) => scene.meshes.filter((mesh) => mesh.isEnabled() && mesh.name.startsWith(name)).length;
const system = (name: string) => scene.particleSystems.find((one) => one.name === name) as ParticleSystem;
const released = () => [system("bossFxGlow").manualEmitCount, system("bossFxDust").manualEmitCount];
const end = (landed: boolean, now: number) => fx.end({ bossId: "bear", skillId: "slam", landed }, now);

test("markers last until the attack lands, flash and go", () => {
  fx.cast(slam, 0);
  fx.update(500, monsters);
  expect([count("bossTelegraph_fill"), count("bossTelegraph_rim")]).toEqual([3, 3]);
  expect(scene.getMeshByName("bossTelegraph_fill")?.scaling.x).toBe(0.5);
  end(true, 1000);
  fx.update(1210, monsters);
  expect([count("bossTelegraph_fill"), count("bossTelegraph_rim")]).toEqual([3, 0]);
  expect(scene.getMeshByName("bossTelegraph_fill")?.visibility).toBeCloseTo(0.25);
  expect(released()).toEqual([108, 66]);
  // the next cast leaves the flash alone, and a line begins at its place
  fx.cast({ ...slam, shapes: [{ ...circle, kind: "line", facing: Math.PI / 2, width: 1 }] }, 1210);
  const line = scene.meshes.findLast(({ name }) => name === "bossTelegraph_base")!;
  line.computeWorldMatrix(true);
  expect(line.getBoundingInfo().boundingBox.centerWorld).toMatchObject({ x: expect.closeTo(3), z: expect.closeTo(6) });
  expect(count("bossTelegraph_fill")).toBe(4);
  fx.update(1421, monsters);
  expect(count("bossTelegraph_fill")).toBe(1);
});

test.each([
  { rule: "broken off", act: () => end(false, 500) },
  { rule: "replaced by an attack without an area", act: () => fx.cast({ ...slam, shapes: [] }, 500) },
  { rule: "never ended", act: () => fx.update(2501, monsters) },
])("an attack that is $rule leaves nothing", ({ act }) => {
  fx.cast(slam, 0);
  act();
  expect([count("bossTelegraph"), ...released()]).toEqual([0, 0, 0]);
});

test("low quality and words that this client does not know", () => {
  fx.setQuality("low");
  fx.cast(slam, 0);
  end(true, 1000);
  expect(released()).toEqual([43, 26]);
  fx.cast({ ...slam, type: "constructor" as "slam", theme: "constructor" as "ice" }, 0);
  end(true, 1000);
  expect(released()).toEqual([43, 26]);
});

test("a heal shines round the boss instead of marking the ground", () => {
  fx.cast({ ...slam, type: "heal" }, 0);
  fx.update(100, monsters);
  expect([count("bossTelegraph"), count("bossHealShield")]).toEqual([0, 1]);
  expect(scene.getMeshByName("bossHealShield")?.position).toMatchObject({ x: 1, z: 2 });
  monsters.get("bear")!.state.dead = true;
  fx.update(200, monsters);
  expect(count("bossHealShield")).toBe(0);
});

test("a burning cone comes with fire out of the mouth, until a moment after its flash", () => {
  const cone: BossCastMessage = {
    ...slam,
    type: "cone",
    theme: "fire",
    ms: 2000,
    shapes: [{ ...circle, angleDeg: 60 }],
  };
  const rate = (now: number) => {
    fx.update(now, monsters);
    return system("bossFxBreath")?.emitRate ?? 0;
  };
  fx.cast({ ...cone, theme: "ice" }, 0);
  expect(rate(1900)).toBe(0);
  fx.cast(cone, 0);
  expect([rate(1350), rate(1351)]).toEqual([0, 260]);
  end(true, 2000);
  expect([rate(2400), rate(2440), rate(2451)]).toEqual([260, 260, 0]);
});

test("rage and shields of monsters follow their state", () => {
  const { state } = monsters.get("bear")!;
  state.enraged = state.shielded = true;
  for (let now = 0; now < 100; now += 20) fx.update(now, monsters);
  expect(onEnrage.mock.calls).toEqual([[1, 2]]);
  expect([count("aura"), count("bossImmuneBubble")]).toEqual([2, 1]);
  expect(scene.getMeshByName("bossImmuneBubble")?.scaling.y).toBe(1.25);
  monsters.clear();
  fx.update(100, monsters);
  expect([count("aura"), count("bossImmuneBubble"), system("bossAuraEmbers")]).toEqual([0, 0, undefined]);
});

test("what a player suffers from shows on the body until it ends", () => {
  const { state } = players.get("hero")!;
  const show = (change: Partial<PlayerState>) => {
    Object.assign(state, change);
    fx.updateStatuses(0, players);
    fx.updateStuns(0, players);
    return [...fx.info.statuses, ...fx.info.stunned];
  };
  expect(show({ status: "poison:3,slow", stunned: true })).toEqual(["hero|poison", "hero|slow", "hero"]);
  expect(["poisonBubble", "slowShard", "stunStar"].map(count)).toEqual([6, 4, 4]);
  expect(show({ status: "poison:2,silence", stunned: false })).toEqual(["hero|poison", "hero|silence"]);
  expect(["poisonBubble", "slowShard", "stunStar"].map(count)).toEqual([6, 0, 0]);
  expect(show({ dead: true })).toEqual([]);
});

test("nothing hangs round a body that is not drawn", () => {
  Object.assign(monsters.get("bear")!.state, { enraged: true, shielded: true });
  Object.assign(players.get("hero")!.state, { stunned: true, status: "poison" });
  const drawn = (visible: boolean) => {
    inView = visible;
    fx.update(0, monsters);
    fx.updateStuns(0, players);
    fx.updateStatuses(0, players);
    return ["aura", "bossImmuneBubble", "stunStar", "poisonBubble"].map(count);
  };
  expect([drawn(false), drawn(true), drawn(false)]).toEqual([
    [0, 0, 0, 0],
    [2, 1, 4, 6],
    [0, 0, 0, 0],
  ]);
});
