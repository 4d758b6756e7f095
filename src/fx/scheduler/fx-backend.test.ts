import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import type { ParticleTextures } from "#world/particles/particle-textures";
import { FxBackend } from "./fx-backend";
import { FX_KINDS } from "./fx-kinds";
import { FxScheduler } from "./fx-scheduler";

let scene: Scene;
let backend: FxBackend;
let fx: FxScheduler;

beforeEach(() => {
  scene = new Scene(new NullEngine());
  const texture = new Texture(null, scene);
  backend = new FxBackend(scene, { get: () => texture } as unknown as ParticleTextures, () => {}, "high");
  fx = new FxScheduler(backend, { locate: () => false, focus() {}, skillSize: () => 4 });
});

const shown = (name: string) => scene.meshes.filter((mesh) => mesh.isEnabled() && mesh.name.startsWith(name));
const system = (name: string) => scene.particleSystems.find((one) => one.name.startsWith(name)) as ParticleSystem;
const burstOf = (kind: string) => {
  const root = scene.transformNodes.find((node) => node.name.startsWith(`fx_${kind}_`) && node.isEnabled());
  return system(`${root?.name}_burst0`);
};

test("what is prepared builds nothing while it plays, and all of it hides again", () => {
  for (const kind of FX_KINDS) fx.prepare(kind);
  const built = [scene.meshes.length, scene.materials.length, scene.particleSystems.length];
  expect(shown("fx_")).toHaveLength(0);
  for (let n = 0; n < 100; n++) {
    fx.playAt(n % 2 ? "shockwave" : "levelUp", n, n);
    fx.update(0.05);
  }
  fx.update(2);
  expect(shown("fx_")).toHaveLength(0);
  expect([scene.meshes.length, scene.materials.length, scene.particleSystems.length]).toEqual(built);
});

test.each([
  { variant: 1, star: 1 },
  { variant: 7, star: 0 },
])("a hit of variant $variant shows one star", ({ variant, star }) => {
  fx.playAt("hit", 0, 0, 0, 1, variant);
  const stars = scene.meshes.filter((mesh) => mesh.parent?.isEnabled() && mesh.name.startsWith("fx_hit"));
  expect(stars.map((mesh) => mesh.isEnabled())).toEqual([0, 1, 2].map((index) => index === star));
});

test("a wide skill grows its ring and its sparks with its size", () => {
  fx.playAt("spin", 0, 0, 0, 4);
  fx.update(0.549);
  expect(shown("fx_spin")[0]?.scaling.x).toBeCloseTo(12.8, 1);
  expect(burstOf("spin").particleEmitterType).toMatchObject({ radius: 2.4 });
});

test("low quality has fewer particles and no marks on the ground", () => {
  fx.playAt("shockwave", 0, 0);
  expect(shown("fx_decal").map((mesh) => mesh.scaling.x)).toEqual([2.5]);
  backend.setQuality("low");
  fx.playAt("shockwave", 0, 0);
  expect(shown("fx_decal")).toHaveLength(0);
  fx.playAt("levelUp", 0, 0);
  expect(burstOf("levelUp").manualEmitCount).toBe(12);
});

test("the sparks of each hit start where it was, and the 12th hit of a frame drops the first", () => {
  const sparks = system("fx_hitSparks");
  const places = () => sparks.particles.map((particle) => Math.round(Math.abs(particle.position.x) / 10));
  for (let n = 0; n < 3; n++) fx.playAt(n === 1 ? "crit" : "hit", 10 * n, 0);
  sparks.animate(true);
  expect(places()).toEqual([...Array(8).fill(0), ...Array(16).fill(1), ...Array(8).fill(2)]);
  for (let n = 0; n < 12; n++) fx.playAt("hit", 10 * n, 0);
  expect(sparks.manualEmitCount).toBe(11 * 8);
  sparks.reset();
  sparks.animate(true);
  expect([places().length, Math.min(...places()), Math.max(...places())]).toEqual([88, 1, 11]);
});
