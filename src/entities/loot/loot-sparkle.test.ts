import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ParticleTextures } from "#world/particles/particle-textures";
import { LootPoints, LootSparkle } from "./loot-sparkle";

test("the newest rare drops take turns", () => {
  const points = new LootPoints();
  expect(points.nextPoint()).toBeNull();
  expect(points.add("plain", 0, 0, "common")).toBe(false);
  for (let i = 0; i < 32; i++) points.add(`drop${i}`, i, 0, "rare");
  points.add("drop0", 5, 5, "rare");
  points.add("last", 7, 7, "epic");
  const { ids } = points;
  expect(ids).toEqual([...Array.from({ length: 30 }, (_, i) => `drop${i + 2}`), "drop0", "last"]);
  expect(new Set(ids.map(() => points.nextPoint()?.id))).toEqual(new Set(ids));
  for (const id of ids) points.remove(id);
  expect(points.nextPoint()).toBeNull();
});

test("a rare drop gets its motes while those of the last one still fade", () => {
  const scene = new Scene(new NullEngine());
  new FreeCamera("camera", Vector3.Zero(), scene);
  scene.useConstantAnimationDeltaTime = true;
  const sparkle = new LootSparkle(scene, new ParticleTextures(scene), "high");
  const motes = scene.particleSystems[0]!;
  motes.isReady = () => true; // there is no GPU that would load its texture
  motes.render = () => 0;
  const pass = (frames: number): void => {
    for (let frame = 0; frame < frames; frame++) scene.render();
  };
  sparkle.add("first", 0, 0, "rare");
  pass(60);
  sparkle.remove("first");
  sparkle.add("second", 0, 0, "rare");
  pass(200);
  expect(motes.getActiveCount()).toBeGreaterThan(0);
});
