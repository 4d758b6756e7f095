import type { Material } from "@babylonjs/core/Materials/material";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import { beforeEach, expect, test } from "vitest";
import { cacheReadiness } from "./readiness-cache";

const material = (transparent = false) =>
  ({ needAlphaTestingForMesh: () => transparent, needAlphaBlendingForMesh: () => false }) as unknown as Material;

let asked = 0;
let ready = true;
let shown: { material: Material; wrapper: { effect: { isReady(): boolean } } };
const part = {
  getMaterial: () => shown.material,
  getMesh: () => null,
  _getDrawWrapper: () => shown.wrapper,
} as unknown as SubMesh;

beforeEach(() => {
  asked = 0;
  ready = true;
  shown = { material: material(), wrapper: { effect: { isReady: () => ready } } };
});

const isReady = cacheReadiness<string>(() => {
  asked++;
  return ready;
});
const draw = (times: number, instanced = false, kind = "") => {
  for (let i = 0; i < times; i++) isReady(part, instanced, kind);
};

test("a yes holds for some draws, a no for none", () => {
  ready = false;
  draw(3);
  expect(asked).toBe(3);
  ready = true;
  draw(50);
  expect(asked).toBe(4);
  draw(100);
  expect(asked).toBeGreaterThan(4);
});

test.each([
  { change: "another material", act: () => Object.assign(shown, { material: material() }) },
  {
    change: "a shader that was lost",
    act: () => Object.assign(shown, { wrapper: { effect: { isReady: () => ready } } }),
  },
  { change: "instances", act: () => {}, instanced: true },
  { change: "another kind", act: () => {}, kind: "soft" },
])("$change asks again", ({ act, instanced, kind }) => {
  draw(5);
  act();
  draw(5, instanced, kind);
  expect(asked).toBe(2);
});

test("transparent materials are asked about each time", () => {
  shown.material = material(true);
  draw(5);
  expect(asked).toBe(5);
});
