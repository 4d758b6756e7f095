import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import { SKILL_FX_SKINS, skillFxSkin, tintBySkin } from "./skill-fx-skins";
import { SpriteFx } from "./sprite-fx";

/** Makes the protected methods callable. */
class Workshop extends SpriteFx {
  override sprite = super.sprite;
  override job = super.job;
  override emit = super.emit;
  override n = super.n;
}

let scene: Scene;
let fx: Workshop;
let now = 0;
vi.spyOn(performance, "now").mockImplementation(() => now);

beforeEach(() => {
  now = 1000;
  scene = new Scene(new NullEngine());
  fx = new Workshop(scene, "high");
});

function frameAt(time: number): void {
  now = time;
  fx.update();
}

const glow = () => fx.sprite("bill", "glow_ball", "add", [1, 1, 1]);

test("an effect is placed at once, moved every frame and ends with its time", () => {
  const seen: number[] = [];
  const end = vi.fn();
  const sprite = glow();
  fx.job(400, [sprite], (p) => seen.push(p), end);
  frameAt(1100);
  frameAt(1399);
  expect(seen).toEqual([0, 0.25, 0.9975]);
  expect([end.mock.calls.length, sprite.mesh.isEnabled()]).toEqual([0, true]);
  frameAt(1400);
  expect([end.mock.calls.length, sprite.mesh.isEnabled(), seen.length]).toEqual([1, false, 3]);
});

test("after a stall effects go on in a short step", () => {
  const steps: number[] = [];
  fx.job(5000, [], (_p, dt) => steps.push(dt));
  frameAt(3000);
  expect(steps).toEqual([0, 0.1]);
});

test("the 25th sprite of a kind ends the oldest effect, without its end, and nobody loses a step", () => {
  const steps = new Map<number, number>();
  const end = vi.fn();
  const partner = fx.sprite("ground", "frost", "add", [1, 1, 1]);
  for (let k = 0; k < 24; k++) {
    now = 1000 + k;
    fx.job(5000, k === 0 ? [glow(), partner] : [glow()], () => steps.set(k, (steps.get(k) ?? 0) + 1), end);
  }
  let started = false;
  fx.job(5000, [], () => {
    if (now < 2000 || started) return;
    started = true;
    fx.job(5000, [glow()], () => steps.set(24, (steps.get(24) ?? 0) + 1));
  });
  frameAt(2000);
  frameAt(2016);
  expect(partner.mesh.isEnabled()).toBe(false);
  expect(end).not.toHaveBeenCalled();
  // the first one was stepped in the frame in which it was taken over
  expect([...steps.values()]).toEqual([2, ...Array(23).fill(3), 3]);
});

test("an effect that fails is dropped, and the others go on", () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  const step = vi.fn();
  fx.skin = skillFxSkin("w_buz");
  fx.job(500, [], (p) => {
    if (p > 0) throw new Error("broken");
  });
  fx.skin = null;
  fx.job(500, [], step);
  frameAt(1016);
  frameAt(1032);
  expect([step.mock.calls.length, warn.mock.calls.length, fx.skin]).toEqual([3, 1, null]);
});

test("a cell of an atlas counts from the top left", () => {
  const sprite = fx.sprite("billY", "blood_2x2", "add", [1, 1, 1], 5);
  const { uOffset, vOffset, uScale, vScale } = (sprite.mesh.material as StandardMaterial).diffuseTexture as Texture;
  expect([uOffset, vOffset, uScale, vScale]).toEqual([0.5, 0.5, 0.5, 0.5]);
});

test.each([
  { quality: "low", count: 0, most: 0 },
  { quality: "low", count: 1, most: 1 },
  { quality: "low", count: 10, most: 4 },
  { quality: "high", count: 2.6, most: 3 },
] as const)("$quality quality lets $most of $count particles go", ({ quality, count, most }) => {
  fx.setQuality(quality);
  expect(fx.n(count)).toBe(most);
});

test("bursts of a preset share a system, which holds no more than its capacity; a skin has its own", () => {
  fx.emit("spark:fire", { x: 50, y: 1, z: 0 }, 200, 0.5, 0, 1, 0, 1);
  fx.emit("spark:fire", { x: -50, y: 1, z: 0 }, 100, 0.5, 0, 1, 0, 1);
  fx.skin = skillFxSkin("m_mavi");
  fx.emit("spark:fire", { x: 0, y: 1, z: 0 }, 5, 0.5, 0, 1, 0, 1);
  fx.skin = null;
  expect(scene.particleSystems).toHaveLength(2);
  const [plain, skinned] = scene.particleSystems as [ParticleSystem, ParticleSystem];
  frameAt(1016);
  plain.animate(true);
  skinned.animate(true);
  expect([plain.particles.length, skinned.particles.length]).toEqual([260, 5]);
  const right = plain.particles.filter(({ position }) => Math.abs(position.x - 50) < 1).length;
  const left = plain.particles.filter(({ position }) => Math.abs(position.x + 50) < 1).length;
  expect(right + left).toBe(260);
  expect(right).toBeGreaterThan(left);
  expect(skinned.color2.b).toBeGreaterThan(skinned.color2.r);

  frameAt(1032);
  expect(plain.manualEmitCount).toBe(0);
  for (let frame = 0; frame < 100; frame++) plain.animate(true);
  expect([plain.particles.length, plain.isStarted()]).toEqual([0, false]);
});

test("fire begins with the first cell of its sprite sheet and burns upwards", () => {
  fx.emit("fire", { x: 0, y: 1, z: 0 }, 1, 0.5, 0, 1, 0, 1);
  fx.emit("spark:ice", { x: 0, y: 1, z: 0 }, 1, 0.5, 0, 1, 0, 1);
  // The engine counts the cells of a sprite sheet downwards from v = 0, but draws other particles from the bottom up.
  const standsOnItsHead = scene.particleSystems.map(({ particleTexture }) => !(particleTexture as Texture).invertY);
  expect(standsOnItsHead).toEqual([true, false]);
});

test("a skin takes white as its core, colours as its glow and dim greys between", () => {
  const skin = SKILL_FX_SKINS.get("w_alev")!;
  const [r] = tintBySkin(skin, [0.5, 0.5, 0.5]);
  expect(tintBySkin(skin, [1, 1, 1])).toEqual(skin.core);
  expect(tintBySkin(skin, [1, 0, 0])).toEqual(skin.glow);
  expect(r).toBeCloseTo(0.725 + (1 - 0.725) * 0.25);
  expect(skillFxSkin("constructor")).toBeNull();
});

test("nothing of it stays in the scene", () => {
  fx.job(500, [glow(), fx.sprite("billY", "lightning_4x1", "add", [1, 1, 1])], () => {});
  fx.emit("fire", { x: 0, y: 0, z: 0 }, 3, 0, 0, 1, 0, 1);
  fx.dispose();
  scene.onBeforeRenderObservable.notifyObservers(scene);
  expect([scene.meshes, scene.materials, scene.textures, scene.particleSystems].map(({ length }) => length)).toEqual([
    0, 0, 0, 0,
  ]);
});
