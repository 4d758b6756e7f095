import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { CampfireEffects, fireFlicker } from "./campfires";
import { deathBudget } from "./death-effects";
import { ParticleTextures } from "./particle-textures";
import { hitBoost, stoneGlow } from "./stone-mists";

test.each([
  { rule: "two others leave an effect whole", active: 2, mobile: false, low: false, share: 1 },
  { rule: "more make it thinner", active: 5, mobile: false, low: false, share: 0.4 },
  { rule: "never thinner than a third", active: 7, mobile: false, low: false, share: 0.3 },
  { rule: "too many leave it out", active: 8, mobile: false, low: false, share: 0 },
  { rule: "phones have half as many, at half strength", active: 3, mobile: true, low: false, share: 1 / 3 },
  { rule: "low quality is as careful", active: 4, mobile: false, low: true, share: 0 },
])("deaths: $rule", ({ active, mobile, low, share }) => {
  expect(deathBudget(active, mobile, low).scale).toBeCloseTo(share);
});

test("a stone flares when it is hit and fades when it breaks", () => {
  expect([0, 350, 700, -1].map(hitBoost)).toEqual([3, 2, 1, 1]);
  expect(stoneGlow(0, 0, 0, null) - stoneGlow(0, 0, 5000, null)).toBeCloseTo(0.5);
  expect(stoneGlow(0, 0, 0, 0)).toBeGreaterThan(1);
  expect(stoneGlow(0, 0, 0, 2200)).toBe(0);
});

test("fire never goes out and never blinds", () => {
  const levels = Array.from({ length: 5000 }, (_, i) => fireFlicker(i / 60, i % 5));
  expect(Math.min(...levels)).toBeGreaterThan(0.74);
  expect(Math.max(...levels)).toBeLessThan(1.26);
});

test("small fires go out on low quality and burn again above it, none of them twice", () => {
  const scene = new Scene(new NullEngine());
  const spots = [0, 9].map((x) => ({ x, z: 0, size: 0.45, main: false }));
  const fires = new CampfireEffects(scene, new ParticleTextures(scene), spots, "high");
  expect(fires.liveParticles).toBeGreaterThan(10);
  fires.setQuality("low");
  expect([fires.liveParticles, scene.particleSystems.length]).toEqual([0, 0]);
  fires.setQuality("ultra");
  expect(scene.particleSystems).toHaveLength(4 + 2); // flames and embers of each, and what draws them
  expect(fires.liveParticles).toBeGreaterThan(10);
});
