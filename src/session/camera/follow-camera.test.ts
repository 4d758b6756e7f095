// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { beforeEach, expect, test } from "vitest";
import { cameraDragSpeed, createFollowCamera, type FollowCamera, terrainSafeBeta } from "./follow-camera";

let hill = 0;
let follow: FollowCamera;
const settle = () => {
  for (let i = 0; i < 200; i++) follow.follow(0, 0, 1 / 60);
};

beforeEach(() => {
  hill = 0;
  const canvas = document.createElement("canvas");
  follow = createFollowCamera(new Scene(new NullEngine()), canvas, {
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

test("open ground leaves the tilt alone", () => {
  expect(terrainSafeBeta({ x: 0, y: 1.2, z: 0 }, 0, 1.05, 10, () => 0, 0.3)).toBe(1.05);
  expect(terrainSafeBeta({ x: 0, y: 1.2, z: 0 }, 0, 1.05, 10, () => 99, 0.3)).toBe(0.3);
});

test("the sensitivity never stands still or runs away", () => {
  expect(cameraDragSpeed(0, false)).toEqual({ x: 500, y: 500 });
  expect(cameraDragSpeed(99, true)).toEqual({ x: 125, y: -125 });
});
