import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, expect, test, vi } from "vitest";
import { mulberry32 } from "#shared/random/rng";
import { installMeshCulling } from "./mesh-culling";
import "#world/scene/engine-features";

const engine = new NullEngine();
afterEach(() => {
  for (const scene of [...engine.scenes]) scene.dispose();
});

function wood(): { scene: Scene; camera: FreeCamera } {
  const scene = new Scene(engine);
  const camera = new FreeCamera("eye", new Vector3(0, 2, 0), scene);
  camera.maxZ = 80;
  const source = CreateBox("source", { size: 1 }, scene);
  source.setEnabled(false);
  const random = mulberry32(3);
  for (let i = 0; i < 600; i++) {
    const tree = source.createInstance(`real${i}`);
    tree.position.set((random() - 0.5) * 300, 1, (random() - 0.5) * 300);
    tree.scaling.setAll(0.5 + random() * 9);
    tree.freezeWorldMatrix();
  }
  return { scene, camera };
}

/** Names of what is drawn within the camera's range; the corners of the frustum reach a little further. */
function drawn(scene: Scene, camera: FreeCamera): string[] {
  const { data, length } = scene.getActiveMeshes();
  return data
    .slice(0, length)
    .filter(({ position }) => Math.hypot(position.x - camera.position.x, position.z - camera.position.z) < camera.maxZ)
    .map(({ name }) => name)
    .sort();
}

test("the camera misses nothing of the wood, however it walks and turns, and gets little more", () => {
  const { scene, camera } = wood();
  const random = mulberry32(9);
  const at = { x: -45, z: 0, turn: 0 };
  const views = Array.from({ length: 400 }, (_, i) => {
    at.x += 0.2;
    at.z += random() * 0.2;
    at.turn += i % 50 === 0 ? random() * 7 : (random() - 0.4) * 0.02;
    return { ...at };
  });
  const look = ({ x, z, turn }: (typeof views)[number]): string[] => {
    camera.position.set(x, 2, z);
    camera.rotation.y = turn;
    scene.render();
    return drawn(scene, camera);
  };
  const everything = views.map(look);
  const culling = installMeshCulling(
    scene,
    () => camera.maxZ,
    (mesh) => mesh.name.startsWith("real"),
  );
  for (let frame = 0; frame < 8; frame++) look(views[0]!); // the first frames draw only a part of the meshes
  const chosen = views.map(look);
  const missing = everything.map((names, i) => names.filter((name) => !chosen[i]!.includes(name)));
  expect(missing.flat()).toEqual([]);
  expect(chosen.flat().length).toBeLessThan(everything.flat().length * 1.2);
  const { still, candidates, all } = culling.info();
  expect(still).toBeGreaterThan(500);
  expect(candidates).toBeLessThan(all / 2);
});

test("trees that are removed are gone at once, and new ones are there", async () => {
  const { scene, camera } = wood();
  installMeshCulling(
    scene,
    () => 40,
    () => true,
  );
  scene.render();
  const [first, second] = drawn(scene, camera);
  scene.getMeshByName(first!)!.dispose();
  const copy = (scene.getMeshByName("source") as Mesh).createInstance("new");
  copy.position.copyFrom(scene.getMeshByName(second!)!.position);
  copy.freezeWorldMatrix();
  await new Promise((done) => setTimeout(done, 20)); // the engine reports new meshes late
  scene.render();
  expect(drawn(scene, camera)).not.toContain(first);
  expect(drawn(scene, camera)).toContain("new");
});

test("what comes and goes within a moment is not kept", async () => {
  const { scene, camera } = wood();
  const culling = installMeshCulling(
    scene,
    () => camera.maxZ,
    () => true,
  );
  scene.render();
  const before = culling.info().candidates;
  for (let i = 0; i < 20; i++) CreateBox("spark", { size: 1 }, scene).dispose();
  await new Promise((done) => setTimeout(done, 20));
  scene.render();
  expect(culling.info().candidates).toBe(before);
});

test("trees outside the frustum cast shadows though the engine has not evaluated them", async () => {
  const { scene, camera } = wood();
  const source = scene.getMeshByName("source") as Mesh;
  source.material = new StandardMaterial("bark", scene);
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  for (const tree of source.instances) shadows.addShadowCaster(tree);
  const draws = vi.spyOn(source, "_draw").mock.calls;
  const map = shadows.getShadowMap()!;
  let casters = 0;
  map.onBeforeBindObservable.add(() => {
    draws.length = 0;
  });
  map.onAfterUnbindObservable.add(() => {
    casters = draws.length;
  });
  installMeshCulling(
    scene,
    () => camera.maxZ,
    () => true,
  );
  await vi.waitFor(() => {
    scene.render();
    expect(casters).toBe(source.instances.length);
  }, 20_000);
});
