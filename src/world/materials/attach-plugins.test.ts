import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { CreateBox } from "@babylonjs/core/Meshes/Builders/boxBuilder";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { setGroundHeightSource } from "#world/ground/ground-height";
import { applySnowCover, attachWind, swayWeight } from "./attach-plugins";
import { attachTerrainDrape } from "./terrain-drape";

const scene = new Scene(new NullEngine());
const has = (material: Material, plugin: string): boolean => Boolean(material.pluginManager?.getPlugin(plugin));

test("the wind takes hold of physically based materials, once, and of their clones", () => {
  const leaves = new PBRMaterial("leaves", scene);
  expect([attachWind(leaves), attachWind(leaves)]).toEqual([true, true]);
  expect(has(leaves, "Wind")).toBe(true);
  expect(has(leaves.clone("copy"), "Wind")).toBe(true);
  const plain = new StandardMaterial("plain", scene);
  expect(attachWind(plain)).toBe(false);
  expect(has(plain, "Wind")).toBe(false);
});

test.each([
  { part: "foot", height: 0, prop: 10, weight: 1 },
  { part: "top of a tree", height: 10, prop: 10, weight: 0.44 },
  { part: "top of a bush", height: 2, prop: 2, weight: 0.76 },
])("$part stands still by $weight", ({ height, prop, weight }) => {
  expect(swayWeight(height, prop)).toBeCloseTo(weight);
});

test("snow lies on built things and props, not on ice and people", () => {
  const covered = ["real_oak", "kit_stone|0,0", "kit_ice|0,0", "player"].map((name) => {
    const mesh = CreateBox(name, {}, scene);
    mesh.material = new PBRMaterial(name, scene);
    return mesh.material;
  });
  const glass = CreateBox("kit_glass", {}, scene);
  glass.material = new PBRMaterial("glass", scene);
  glass.material.alpha = 0.6;
  applySnowCover(scene);
  expect([...covered, glass.material].map((material) => has(material, "SnowCover"))).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});

test("marks lie on the terrain as soon as there is one", () => {
  const ring = new StandardMaterial("ring", scene);
  expect(has(attachTerrainDrape(ring), "TerrainDrape")).toBe(false);
  setGroundHeightSource(() => 0, { x0: 0, z0: 0, step: 2, n: 1, h: new Float32Array(4) });
  expect(has(attachTerrainDrape(attachTerrainDrape(ring)), "TerrainDrape")).toBe(true);
  expect(has(ring.clone("copy"), "TerrainDrape")).toBe(true);
});
