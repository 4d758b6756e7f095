import "#world/scene/engine-features";
import { FreeCamera } from "@babylonjs/core/Cameras/freeCamera";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { PointLight } from "@babylonjs/core/Lights/pointLight";
import { Effect } from "@babylonjs/core/Materials/effect";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import { freezeMaterial } from "#world/materials/frozen-materials";
import { sortByShader } from "./draw-order";
import { drawInBrief } from "./still-draws";

test("walls with the same shader show each their own picture at their own place, and the lamp is bound once", async () => {
  const scene = new Scene(new NullEngine());
  new FreeCamera("eye", new Vector3(0, 0, -9), scene);
  const lamp = new PointLight("lamp", Vector3.Up(), scene);
  const names = ["oak", "elm", "yew"];
  for (const [index, name] of names.entries()) {
    const wall = CreateBox(name, {}, scene);
    wall.position.x = index;
    wall.freezeWorldMatrix();
    const material = new PBRMaterial(name, scene);
    material.environmentBRDFTexture = null; // a texture, which never comes here
    material.albedoTexture = Object.assign(new Texture(null, scene), { name, isBlocking: false });
    Object.defineProperty(material._uniformBuffer, "useUbo", { value: true }); // as in browsers
    freezeMaterial(material);
    wall.material = material;
    drawInBrief(wall);
  }
  sortByShader(scene);
  await scene.whenReadyAsync();
  scene.render();

  const bound = vi.spyOn(lamp, "_bindLight");
  const pictures = vi.spyOn(Effect.prototype, "setTexture");
  const places = vi.spyOn(Effect.prototype, "setMatrix");
  const drawn = vi.spyOn(scene.getEngine(), "drawElementsType");
  scene.render();
  expect(drawn).toHaveBeenCalledTimes(names.length);
  expect(bound).toHaveBeenCalledTimes(1);
  const albedo = pictures.mock.calls.filter(([sampler]) => sampler === "albedoSampler");
  expect(albedo.map(([, picture]) => (picture as Texture).name)).toEqual(names);
  const worlds = places.mock.calls.filter(([uniform]) => uniform === "world");
  expect(worlds.map(([, place]) => place.asArray()[12])).toEqual([0, 1, 2]);
});
