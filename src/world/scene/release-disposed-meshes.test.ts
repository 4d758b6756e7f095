import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { ObjectRenderer } from "@babylonjs/core/Rendering/objectRenderer";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { releaseDisposedMeshes, releaseDisposedRenderers } from "./release-disposed-meshes";

test("a renderer does not hold on to what it drew before", () => {
  const scene = new Scene(new NullEngine());
  releaseDisposedMeshes(scene);
  const drawn = new ObjectRenderer("glow", scene).getActiveMeshes();
  const mesh = new Mesh("wolf", scene);
  drawn.push(mesh);
  drawn.reset(); // the next frame shows nothing
  mesh.dispose();
  scene.onBeforeAnimationsObservable.notifyObservers(scene); // as each frame does
  expect(drawn.data).not.toContain(mesh);
});

test("no mesh keeps notes of renderers that have come and gone", () => {
  const engine = new NullEngine();
  const scene = new Scene(engine);
  releaseDisposedRenderers(engine);
  const [part] = CreateBox("wall", {}, scene).subMeshes;
  const notes = part!._drawWrappers.length;
  for (let glow = 0; glow < 5; glow++) new ObjectRenderer("glow", scene).dispose();
  expect(part!._drawWrappers).toHaveLength(notes);
});
