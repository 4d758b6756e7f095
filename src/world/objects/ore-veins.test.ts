import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import type { ModelSource } from "#world/props/model-source";
import { OreVeins } from "./ore-veins";

const nothingLoaded: ModelSource = {
  lowDetail: true,
  hasProp: () => false,
  prop: () => null,
  propBounds: () => null,
  character: () => null,
};

test("only veins that are ready by the server's clock can be dug, and those of an older list are gone", () => {
  const scene = new Scene(new NullEngine());
  const veins = new OreVeins(scene, nothingLoaded, []);
  const list = [
    { id: "near", x: 1, z: 0, readyAt: 900_500 },
    { id: "far", x: 2, z: 0, readyAt: 0 },
  ];
  veins.set({ now: 900_000, list }, 4000); // the server is at 900 s when the page is at 4 s
  expect(veins.nearest(0, 0, 3, 4499)?.id).toBe("far");
  expect(veins.nearest(0, 0, 3, 4500)?.id).toBe("near");
  expect(veins.nearest(0, 0, 0.9, 4500)).toBeNull();

  expect([4499, 4500].map((now) => veins.info(now).ready)).toEqual([1, 2]);
  for (const _ of list) veins.frame(4000); // one rock is built in each frame
  expect(scene.getNodeByName("veinGlints_near")!.isEnabled()).toBe(false);
  expect(scene.getNodeByName("veinGlints_far")!.isEnabled()).toBe(true);
  veins.set({ now: 900_000, list: list.map((vein) => ({ ...vein, readyAt: 950_000 })) }, 4000); // both were dug
  expect(veins.info(4500).ready).toBe(0);
  veins.set({ now: 900_000, list: [] }, 4000);
  expect(scene.meshes).toEqual([]);
});
