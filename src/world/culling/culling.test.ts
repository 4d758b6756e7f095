import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { IParticleSystem } from "@babylonjs/core/Particles/IParticleSystem";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test, vi } from "vitest";
import "#world/scene/engine-features";
import { cullParticles } from "./particle-culling";
import { cullShadowCasters } from "./shadow-caster-culling";

let scene: Scene;

beforeEach(() => {
  scene = new Scene(new NullEngine());
  new ArcRotateCamera("camera", -Math.PI / 2, 1, 10, Vector3.Zero(), scene).maxZ = 100;
});

test("a body that reaches into the circle throws its shadow, the rest does not", () => {
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  const boxes = [5, 21, 40].map((x) => {
    const box = CreateBox(`at ${x}`, { size: 4 }, scene);
    box.position.x = x;
    box.computeWorldMatrix(true);
    shadows.addShadowCaster(box);
    return box;
  });
  let target: { x: number; z: number } | null = { x: 0, z: 0 };
  cullShadowCasters(
    shadows,
    scene,
    () => target,
    () => 20,
    () => 0,
  );
  const list = shadows.getShadowMap()!.getCustomRenderList!;
  const names = () => list(0, boxes, boxes.length)?.map(({ name }) => name);
  expect(names()).toEqual(["at 5", "at 21"]);
  target = { x: 38, z: 0 };
  expect(names()).toEqual(["at 5", "at 21"]); // the second cascade of the same frame
  scene.render();
  expect(names()).toEqual(["at 21", "at 40"]);
  target = null;
  expect(names()).toHaveLength(3);
});

test("the shadows of the land are drawn only when the sun or the land has changed, those of bodies always", async () => {
  const engine = scene.getEngine() as NullEngine;
  vi.spyOn(engine, "version", "get").mockReturnValue(2);
  engine._gl = new Proxy({}, { get: () => () => ({}) }) as WebGL2RenderingContext;
  engine._features.supportShadowSamplers = true;
  const sun = new DirectionalLight("sun", Vector3.Down(), scene);
  const shadows = new ShadowGenerator(64, sun);
  shadows.usePercentageCloserFiltering = true;
  const material = new StandardMaterial("grey", scene);
  const [house, tree, walker] = ["house", "tree", "walker"].map((name) => {
    const box = Object.assign(CreateBox(name, {}, scene), { material });
    shadows.addShadowCaster(box);
    return box;
  });
  house!.freezeWorldMatrix();
  tree!.freezeWorldMatrix();
  let now = 0;
  cullShadowCasters(
    shadows,
    scene,
    () => Vector3.Zero(),
    () => 20,
    () => now,
  );
  const draws = [house!, tree!, walker!].map((mesh) => vi.spyOn(mesh, "_draw"));
  const drawn = () => {
    now += 300;
    for (const draw of draws) draw.mockClear();
    scene.incrementRenderId();
    shadows.getShadowMap()!.render();
    return draws.map(({ mock }) => mock.calls.length);
  };
  await vi.waitUntil(() => drawn().join() === "0,0,1", 20_000); // its shaders are compiled
  sun.position.x = 3;
  expect(drawn()).toEqual([1, 1, 1]);
  expect(drawn()).toEqual([0, 0, 1]);
  tree!.isVisible = false;
  drawn(); // notices the change
  expect(drawn()).toEqual([1, 0, 1]);
  expect(drawn()).toEqual([0, 0, 1]);
});

test("unseen emitters rest for the frame only", () => {
  const emitterAt = (x: number, y: number, z: number, extra = {}) => {
    const emitter = new Vector3(x, y, z);
    return { emitter, isStarted: () => true, ...extra } as unknown as IParticleSystem & { emitter: Vector3 | null };
  };
  const near = emitterAt(0, 0, 2);
  const behind = emitterAt(0, 0, -60, { manualEmitCount: 12, targetStopDuration: 0 });
  const beyond = emitterAt(0, 0, 130);
  const selfPlaced = emitterAt(0, 0, -60, { startPositionFunction: () => {} });
  scene.particleSystems.push(near, behind, beyond, selfPlaced);
  scene.updateTransformMatrix(true);
  cullParticles(scene, () => 100);
  scene.onBeforeParticlesRenderingObservable.notifyObservers(scene);
  expect([near, behind, beyond, selfPlaced].map(({ emitter }) => emitter !== null)).toEqual([true, false, false, true]);
  scene.onAfterParticlesRenderingObservable.notifyObservers(scene);
  expect(behind.emitter?.z).toBe(-60);
  expect(behind.manualEmitCount).toBe(0); // nothing waits to burst when the camera turns
  expect(beyond.emitter?.z).toBe(130);
});
