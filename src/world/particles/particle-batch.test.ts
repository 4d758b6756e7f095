import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Particle } from "@babylonjs/core/Particles/particle";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ParticleBatch } from "./particle-batch";

test("shows the motes of all pieces that are shown themselves", () => {
  const scene = new Scene(new NullEngine());
  const together = new ParticleBatch("all", scene, new Texture(null, scene), 100);
  const [all] = scene.particleSystems as ParticleSystem[];
  const pieces = [3, 5, 7].map((motes) => {
    const system = new ParticleSystem("piece", 20, scene);
    system.emitter = CreateBox("sword", {}, scene);
    together.add(system);
    system.start();
    system.manualEmitCount = motes;
    system.animate();
    return system;
  });
  const shown: Particle[] = [];
  const count = (): number => {
    all!.updateFunction(shown);
    return shown.length;
  };
  expect(count()).toBe(15);
  (pieces[0]!.emitter as ReturnType<typeof CreateBox>).setEnabled(false);
  expect(count()).toBe(12);
  pieces[1]!.dispose(false);
  expect(count()).toBe(7);
});
