// @vitest-environment happy-dom
import type { ArcRotateCameraPointersInput } from "@babylonjs/core/Cameras/Inputs/arcRotateCameraPointersInput";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import { cameraDragSpeed, createFollowCamera, type FollowCamera, terrainSafeBeta } from "./follow-camera";

let hill = 0;
let follow: FollowCamera;
let scene: Scene;
const settle = () => {
  for (let i = 0; i < 200; i++) follow.follow(0, 0, 1 / 60);
};

beforeEach(() => {
  hill = 0;
  const canvas = document.createElement("canvas");
  scene = new Scene(new NullEngine());
  follow = createFollowCamera(scene, canvas, {
    height: (_x, z) => (z < -3 ? hill : 0),
    hasTerrain: () => true,
  });
});

test("a rider is seen from farther away, also at the zoom limit", () => {
  follow.setFeel({ sens: 1, invertY: false, maxZoom: 10 });
  follow.camera.radius = 10;
  follow.setMounted(true);
  settle();
  expect(follow.camera.radius).toBeCloseTo(12.2);
  expect(follow.camera.target.y).toBeCloseTo(1.95);
  follow.setMounted(false);
  settle();
  expect(follow.camera.radius).toBeCloseTo(10);
});

test("a hill behind the character lifts the camera, and it comes back down to the player's tilt", () => {
  const chosen = follow.camera.beta;
  hill = 8;
  follow.follow(0, 0, 1 / 60);
  expect(follow.camera.beta).toBeLessThan(chosen - 0.2);
  hill = 0;
  follow.follow(0, 0, 1 / 60);
  expect(follow.camera.beta).toBeLessThan(chosen - 0.1);
  settle();
  expect(follow.camera.beta).toBeCloseTo(chosen);
});

test("pulling on against a hill never gets the camera into it", () => {
  hill = 3;
  settle();
  const { beta } = follow.camera;
  for (let frame = 0; frame < 100; frame++) {
    follow.camera.beta += 0.02;
    follow.follow(0, 0, 1 / 60);
  }
  expect(follow.camera.beta).toBeLessThan(beta + 0.1);
});

test.each([
  { feel: "as it is", sens: 1, invertY: false, turn: -0.5, tilt: -0.1 },
  { feel: "twice as fast and upside down", sens: 2, invertY: true, turn: -1, tilt: 0.2 },
])("dragging with the right button turns the view, $feel", ({ sens, invertY, turn, tilt }) => {
  const { camera } = follow;
  const { alpha, beta } = camera;
  follow.setFeel({ sens, invertY, maxZoom: 15 });
  const pointers = camera.inputs.attached.pointers as ArcRotateCameraPointersInput;
  pointers.onButtonDown({ button: 2 } as PointerEvent);
  pointers.onTouch(null, 100, 20);
  for (let frame = 0; frame < 100; frame++) scene.render();
  expect(camera.alpha - alpha).toBeCloseTo(turn, 1);
  expect(camera.beta - beta).toBeCloseTo(tilt, 1);
});

test("open ground leaves the tilt alone", () => {
  expect(terrainSafeBeta({ x: 0, y: 1.2, z: 0 }, 0, 1.05, 10, () => 0, 0.3)).toBe(1.05);
  expect(terrainSafeBeta({ x: 0, y: 1.2, z: 0 }, 0, 1.05, 10, () => 99, 0.3)).toBe(0.3);
});

test("the sensitivity never stands still or runs away", () => {
  expect(cameraDragSpeed(0, false)).toEqual({ x: 500, y: 500 });
  expect(cameraDragSpeed(99, true)).toEqual({ x: 125, y: -125 });
});
