import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { PointLight } from "@babylonjs/core/Lights/pointLight";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import { ParticleTextures } from "#world/particles/particle-textures";
import { DungeonTorches } from "./dungeon-torches";

test("the light of the nearest torches follows the player, and stays where it is still needed", () => {
  const scene = new Scene(new NullEngine());
  const textures = new ParticleTextures(scene);
  const torches = new DungeonTorches({
    scene,
    textures,
    pbr: true,
    quality: "high",
    color: [1, 0.6, 0.3],
    flames: [],
    braziers: [],
  });
  const places = (): string[] =>
    (scene.lights as PointLight[]).map(({ position: { x, z } }) => `${x.toFixed(1)} ${z.toFixed(1)}`);
  const { z1, z2 } = dungeonLayout().rooms[0]!;
  let before: string[] = [];
  for (let z = z1; z <= z2; z += 2) {
    torches.update(0.3, { x: 0, z });
    const now = places();
    expect(new Set(now).size).toBe(4);
    for (const [k, place] of before.entries()) if (now.includes(place)) expect(now[k]).toBe(place);
    before = now;
  }
  torches.setQuality("low");
  expect(scene.lights).toHaveLength(2);
  expect(scene.particleSystems).toHaveLength(0);
});
