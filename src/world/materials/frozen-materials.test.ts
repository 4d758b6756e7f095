import "#world/scene/engine-features";
import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { PointLight } from "@babylonjs/core/Lights/pointLight";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { freezeLand, freezeMaterial } from "./frozen-materials";

function drawnWall() {
  const scene = new Scene(new NullEngine());
  new FreeCamera("eye", new Vector3(0, 0, -5), scene);
  const mesh = CreateBox("town_wall", {}, scene);
  const material = new PBRMaterial("wall", scene);
  mesh.material = material;
  const shaderHas = (define: string): boolean => Boolean(mesh.subMeshes[0]!.materialDefines?.[define]);
  return { scene, material, shaderHas };
}

async function draw(scene: Scene): Promise<void> {
  await scene.whenReadyAsync();
  scene.render();
}

function texture(scene: Scene): Texture {
  const texture = new Texture(null, scene);
  texture.isBlocking = false; // it never loads, and the material must not wait for it
  return texture;
}

test.each<{ late: string; define: string; come(wall: ReturnType<typeof drawnWall>): void }>([
  { late: "a photo", define: "ALBEDO", come: ({ scene, material }) => (material.albedoTexture = texture(scene)) },
  {
    late: "the light of the sky",
    define: "REFLECTION",
    come: ({ scene }) => (scene.environmentTexture = texture(scene)),
  },
  { late: "a lamp", define: "LIGHT0", come: ({ scene }) => void new PointLight("lamp", Vector3.Up(), scene) },
])("$late that comes after the first frame is seen on frozen materials", async ({ define, come }) => {
  const wall = drawnWall();
  freezeLand(wall.scene);
  await draw(wall.scene);
  expect(wall.shaderHas(define)).toBe(false);
  come(wall);
  await vi.waitUntil(async () => {
    await draw(wall.scene);
    return wall.shaderHas(define); // the engine reports a new lamp a moment later
  });
});

test("what one can see through keeps its colours when a change is first noticed while only depths are drawn", async () => {
  const { scene, material, shaderHas } = drawnWall();
  material.alpha = 0.5;
  material.needDepthPrePass = true;
  freezeMaterial(material);
  await draw(scene);
  material.albedoTexture = texture(scene);
  await draw(scene);
  expect([shaderHas("ALBEDO"), shaderHas("DEPTHPREPASS")]).toEqual([true, false]);
});
