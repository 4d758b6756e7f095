import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import { EventFx } from "./event-fx";

let now = 0;
vi.spyOn(performance, "now").mockImplementation(() => now);

let scene: Scene;
let fx: EventFx;
const at = { x: 1, y: 2, z: 3 };

beforeEach(() => {
  now = 1000;
  scene = new Scene(new NullEngine());
  fx = new EventFx(scene, "high");
});

const wait = (ms: number) => {
  now += ms;
  fx.update(now);
};
const shown = (texture: string) =>
  scene.meshes.filter((mesh) => mesh.isEnabled() && mesh.name.includes(`|${texture}|`));
const particles = (preset: string) =>
  (scene.particleSystems.find(({ name }) => name === `mageFx_${preset}`) as ParticleSystem | undefined)
    ?.manualEmitCount;

test("each hit counts as an accent for as long as it shows, drawn or not", () => {
  fx.basicHit(at, "mage", false);
  fx.basicHit(at, "warrior", true, true);
  fx.skillImpact(at, [1, 0, 0]);
  expect([fx.accents, shown("crescent").length]).toEqual([3, 1]);
  wait(211);
  expect(fx.accents).toBe(2);
  // more streaks than there are sprites: accents whose sprites were taken over end all the same
  for (let n = 0; n < 30; n++) fx.basicHit(at, "assassin", false);
  wait(320);
  expect(fx.accents).toBe(0);
});

test("a new level shines on the runner and stays where he was last seen", () => {
  let point: typeof at | null = { ...at };
  fx.levelUp(() => point);
  point.x = 9;
  wait(300);
  expect(shown("beam_red~g").map(({ position }) => position.x)).toEqual([9, 9]);
  point = null;
  wait(300);
  expect(shown("ring_wave")[0]?.position.x).toBe(9);
  wait(1200);
  expect(scene.meshes.some((mesh) => mesh.isEnabled())).toBe(false);
});

test("a great upgrade is purple and lasts longer", () => {
  fx.upgradeOk(at, true);
  wait(1100);
  expect([shown("flare").length, particles("burst:purple"), particles("burst:gold")]).toEqual([1, 46, undefined]);
  wait(201);
  expect(shown("flare")).toHaveLength(0);
});

test("low quality leaves out second rings and most sparks", () => {
  fx.setQuality("low");
  fx.levelUp(() => at);
  fx.stoneBreak(at, [1, 0, 0]);
  wait(1);
  expect([shown("ring_spiky").length, particles("burst:gold")]).toEqual([0, 13]);
  const { emissiveColor } = shown("flare")[1]!.material as StandardMaterial;
  expect(emissiveColor.asArray()).toEqual([1, 0.5, 0.5]);
});
