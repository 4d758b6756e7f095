import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import "@babylonjs/core/Culling/ray";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { clickedMesh } from "./clicked-mesh";

test.each([
  { place: "behind the player", z: 5, hit: true },
  { place: "beside the player", z: 0, hit: true },
  { place: "between him and the camera", z: -5, hit: false },
])("a gate $place is clicked: $hit", ({ z, hit }) => {
  const engine = new NullEngine();
  const canvas = { getBoundingClientRect: () => ({ left: 10, top: 20 }) } as HTMLCanvasElement;
  engine.getRenderingCanvas = () => canvas;
  const scene = new Scene(engine);
  new ArcRotateCamera("view", -Math.PI / 2, Math.PI / 2, 10, Vector3.Zero(), scene); // looks along +z
  const gate = CreateBox("gate", {}, scene);
  gate.position.z = z;
  scene.render();
  const middle = { x: 10 + engine.getRenderWidth() / 2, y: 20 + engine.getRenderHeight() / 2 };
  expect(clickedMesh(scene, middle.x, middle.y, (mesh) => mesh === gate)).toBe(hit ? gate : null);
});
