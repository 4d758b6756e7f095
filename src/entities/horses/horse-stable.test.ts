import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import type { ModelCache } from "#entities/models/model-cache";
import { HorseStable } from "./horse-stable";

test("a horse that is dyed twice before the pictures have come wears the last coat", () => {
  vi.spyOn(Texture.prototype, "isReady").mockReturnValue(false);
  const scene = new Scene(new NullEngine());
  const mesh = new Mesh("horse", scene);
  mesh.material = new PBRMaterial("shipped", scene);
  const stable = new HorseStable({ character: () => ({ meshes: [mesh] }) } as unknown as ModelCache, scene);
  const horse = stable.make("black")!;
  stable.dress(horse, "white");
  for (const picture of scene.textures) (picture as Texture).onLoadObservable.notifyObservers(picture as Texture);
  expect(mesh.material.name).toBe("horseLook_horse1_c4");
});
