import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setGroundHeightSource } from "#world/ground/ground-height";
import type { FxCue, MeleeFxCall, SpellFxCall } from "./cue-queue";
import type { Locate } from "./locate";
import { MeleeFxRunner } from "./melee-fx-runner";
import { SpellFxRunner } from "./spell-fx-runner";
import { MageFx } from "./sprites/mage-fx";
import { MeleeFx } from "./sprites/melee-fx";
import { skillFxSkin } from "./sprites/skill-fx-skins";

let scene: Scene;
let places: Record<string, number>;
const locate: Locate = (id, out) => {
  const x = places[id];
  if (x === undefined) return false;
  out.x = x;
  out.z = 0;
  out.facing = 1;
  return true;
};

beforeEach(() => {
  scene = new Scene(new NullEngine());
  places = { me: 0, wolf: 3 };
  setGroundHeightSource(() => 10, null);
});
afterEach(() => setGroundHeightSource(() => 0, null));

const now = <C>(...calls: C[]): FxCue<C>[] => calls.map((call) => ({ delayMs: 0, call }));

function spells(alive?: () => boolean) {
  const fx = new MageFx(scene, "high");
  return { fx, runner: new SpellFxRunner(scene, fx, locate, alive) };
}

test("cues wait until they are due, in the order in which they came, with their skin", () => {
  const { fx, runner } = spells();
  const seen: unknown[] = [];
  vi.spyOn(fx, "impact").mockImplementation(({ x }) => seen.push([x, fx.skin?.id]));
  const impact = (x: number): SpellFxCall => ({ fx: "impact", at: { x, z: 0 }, school: "ice" });
  const cues = [200, 100, 0, 500].map((delayMs) => ({ delayMs, call: impact(delayMs) }));
  runner.play(cues, 1000, skillFxSkin("m_mavi"));
  expect(seen).toEqual([[0, "m_mavi"]]);
  runner.flush(1099);
  expect(seen).toHaveLength(1);
  runner.flush(1200);
  expect(seen.slice(1)).toEqual([
    [200, "m_mavi"],
    [100, "m_mavi"],
  ]);
  expect(fx.skin).toBeNull();
  runner.dispose();
  runner.flush(2000);
  expect(seen).toHaveLength(3);
});

test("what was due while the page slept is not shown when it wakes", () => {
  const { fx, runner } = spells();
  const impact = vi.spyOn(fx, "impact").mockReturnValue();
  const call: SpellFxCall = { fx: "impact", at: { id: "me" }, school: "ice" };
  for (let at = 0; at < 60_000; at += 1000) runner.play([{ delayMs: 500, call }], at);
  runner.flush(60_000);
  expect(impact).toHaveBeenCalledTimes(1);
});

test("a failing effect harms neither its caller nor the next one", () => {
  const { fx, runner } = spells();
  vi.spyOn(console, "warn").mockReturnValue();
  vi.spyOn(fx, "iceRing").mockImplementation(() => {
    throw new Error("broken");
  });
  const impact = vi.spyOn(fx, "impact").mockReturnValue();
  const at = { id: "me" };
  runner.play(now<SpellFxCall>({ fx: "iceRing", at, radius: 4 }, { fx: "impact", at, school: "ice" }));
  expect([impact.mock.calls.length, fx.skin]).toEqual([1, null]);
});

test("spells meet bodies at the chest and places on the ground", () => {
  const { fx, runner } = spells();
  const heights: number[] = [];
  vi.spyOn(fx, "impact").mockImplementation(({ y }) => heights.push(y));
  vi.spyOn(fx, "iceRing").mockImplementation(({ y }) => heights.push(y));
  vi.spyOn(fx, "bolt").mockImplementation((from, to) => heights.push(from.y, to.y));
  runner.play(
    now<SpellFxCall>(
      { fx: "impact", at: { id: "wolf" }, school: "ice" },
      { fx: "impact", at: { x: 3, z: 0 }, school: "ice" },
      { fx: "impact", at: { id: "gone" }, school: "ice" },
      { fx: "iceRing", at: { id: "me" }, radius: 4 },
      { fx: "bolt", from: { id: "me" }, to: { id: "wolf" }, flyMs: 100, school: "arcane" },
    ),
  );
  expect(heights).toEqual([11.15, 10, 10, 11.35, 11.15]);
});

test("a lasting spell follows its victim for as long as it lives", () => {
  let alive = true;
  const { fx, runner } = spells(() => alive);
  const burn = vi.spyOn(fx, "burn").mockReturnValue();
  runner.play(now<SpellFxCall>({ fx: "burn", at: { id: "wolf" }, ms: 4000 }));
  const follow = burn.mock.calls[0]![2]!;
  const at = new Vector3();
  places.wolf = 8;
  expect([follow(at), at.x, at.y]).toEqual([true, 8, 11.15]);
  alive = false;
  expect(follow(at)).toBe(false);
});

const [me, wolf] = [{ id: "me" }, { id: "wolf" }];
const stab: MeleeFxCall = { fx: "stab", from: me, to: wolf };
const step: MeleeFxCall = { fx: "shadowStep", from: me, to: wolf };

test.each([
  { what: "a stab whose victim is near", call: stab, from: 70, to: 50, drawn: true },
  { what: "a stab whose victim is far", call: stab, from: 50, to: 70, drawn: false },
  { what: "a step that comes near", call: step, from: 70, to: 50, drawn: true },
  { what: "a step far away", call: step, from: 70, to: 65, drawn: false },
])("$what", ({ call, from, to, drawn }) => {
  const fx = new MeleeFx(scene, "high");
  const runner = new MeleeFxRunner(scene, fx, locate);
  const draws = [vi.spyOn(fx, "stab").mockReturnValue(), vi.spyOn(fx, "shadowStep").mockReturnValue()];
  places = { me: from, wolf: to };
  runner.play(now(call));
  expect(draws.flatMap(({ mock }) => mock.calls)).toHaveLength(1); // without a camera, nothing is too far away
  scene.activeCamera = new ArcRotateCamera("camera", 0, 1, 10, Vector3.Zero(), scene);
  runner.play(now(call));
  expect(draws.flatMap(({ mock }) => mock.calls)).toHaveLength(drawn ? 2 : 1);
});

test("a whirlwind goes with its warrior and stays where he was last seen", () => {
  const fx = new MeleeFx(scene, "high");
  const clock = vi.spyOn(performance, "now").mockReturnValue(1000);
  new MeleeFxRunner(scene, fx, locate).play(
    now<MeleeFxCall>({ fx: "cleave", at: me, radius: 4, ms: 900, hitAtMs: 400 }),
  );
  const at = (time: number) => {
    clock.mockReturnValue(time);
    fx.update();
    const shown = scene.meshes.filter((mesh) => mesh.isEnabled());
    const crescent = shown.find(({ name }) => name.includes("crescent"))!;
    return [crescent.position.x, shown.some(({ name }) => name.includes("ring_wave"))];
  };
  places.me = 2;
  expect(at(1399)).toEqual([2, false]);
  delete places.me;
  expect(at(1400)).toEqual([2, true]);
});
