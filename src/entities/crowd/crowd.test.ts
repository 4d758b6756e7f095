import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Matrix, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import "#world/scene/engine-features";
import { TintedMaterials } from "#entities/gear/tinted-materials";
import { Crowd } from "./crowd";

const scene = new Scene(new NullEngine());
const light = new DirectionalLight("sun", Vector3.Down(), scene);
const steel = new PBRMaterial("steel", scene);
steel.environmentBRDFTexture = null; // a picture, which never comes here
const first = CreateBox("sword", {}, scene);
first.material = steel;

function sword(): Mesh {
  const copy = first.clone();
  copy.material = steel;
  return copy;
}

/** Which of them the crowd draws. */
function draw(crowd: Crowd, swords: readonly Mesh[]): boolean[] {
  crowd.begin();
  const drawn = swords.map((mesh, index) => crowd.add(mesh, Matrix.Translation(index, 0, 0), -1));
  crowd.end();
  return drawn;
}

async function shaderIsThere(crowd: Crowd): Promise<void> {
  const probe = [sword()];
  await vi.waitUntil(() => draw(crowd, probe) && crowd.meshes[0]!.isVisible);
}

test("draws all that differ only in their colours at once, and leaves out who fades", async () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  await shaderIsThere(crowd);
  const tints = new TintedMaterials();
  const swords = Array.from({ length: 20 }, sword);
  swords[1]!.material = tints.tintedMat(steel, [0.5, 1, 1], [0, 0.2, 0]);
  expect(draw(crowd, swords)).not.toContain(false);
  expect(crowd.meshes).toHaveLength(1);
  expect(crowd.meshes[0]).toMatchObject({ thinInstanceCount: 20, isVisible: true });

  swords[3]!.visibility = 0.5;
  swords[4]!.setEnabled(false);
  const drawn = draw(crowd, swords);
  expect(drawn.flatMap((is, index) => (is ? [] : index))).toEqual([3, 4]);
  expect(crowd.meshes[0]!.thinInstanceCount).toBe(18);

  draw(crowd, []);
  expect(crowd.meshes[0]!.isVisible).toBe(false);
});

test("tells each copy its own colours", async () => {
  const crowd = new Crowd(scene, new ShadowGenerator(64, light));
  await shaderIsThere(crowd);
  const [plain, hit, glowing] = [sword(), sword(), sword()];
  Object.assign(hit, { renderOverlay: true, overlayColor: Color3.Red(), overlayAlpha: 0.25 });
  crowd.edges.set(glowing, Color3.Blue());
  draw(crowd, [plain, hit, glowing]);
  const [mesh] = crowd.meshes;
  const numbers = (kind: string) => [...mesh!._userThinInstanceBuffersStorage.data[kind]!.slice(0, 12)];
  expect(numbers("copyFlash")).toEqual([0, 0, 0, 0, 1, 0, 0, 0.25, 0, 0, 0, 0]);
  expect(numbers("copyEdge")).toEqual([0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1]);
});
