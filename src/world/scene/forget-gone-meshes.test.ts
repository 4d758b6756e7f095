import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { ObjectRenderer } from "@babylonjs/core/Rendering/objectRenderer";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { forgetGoneMeshes } from "./forget-gone-meshes";

test("a renderer does not hold on to what it drew before", () => {
  const scene = new Scene(new NullEngine());
  forgetGoneMeshes(scene);
  const drawn = new ObjectRenderer("glow", scene).getActiveMeshes();
  const mesh = new Mesh("wolf", scene);
  drawn.push(mesh);
  drawn.reset(); // the next frame shows nothing
  mesh.dispose();
  scene.onBeforeAnimationsObservable.notifyObservers(scene); // as each frame does
  expect(drawn.data).not.toContain(mesh);
});
