import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { drawNearCasters } from "./near-casters";

test("trees throw shadows while the player is near, whoever moves always does", () => {
  const scene = new Scene(new NullEngine());
  const shadows = new ShadowGenerator(64, new DirectionalLight("sun", Vector3.Down(), scene));
  const box = (name: string, x: number): void => {
    const mesh = CreateBox(name, {}, scene);
    mesh.position.x = x;
    if (name !== "wolf") mesh.freezeWorldMatrix();
    shadows.addShadowCaster(mesh);
  };
  box("tree", 0);
  box("far tree", 200);
  box("wolf", 200);
  const player = { x: 10, z: 0 };
  drawNearCasters(shadows, player, 50);
  const map = shadows.getShadowMap()!;
  const drawn = (): string[] =>
    map.getCustomRenderList!(0, map.renderList, map.renderList!.length)!.map(({ name }) => name);
  expect(drawn()).toEqual(["tree", "wolf"]);
  player.x = 190;
  expect(drawn()).toEqual(["far tree", "wolf"]);
});
