// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { Scene } from "@babylonjs/core/scene";
import { expect, test, vi } from "vitest";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { PetViews } from "./pet-views";

test("a pet whose model could not be loaded comes once the line is back", async () => {
  vi.useFakeTimers();
  const root = new TransformNode("pet", new Scene(new NullEngine()));
  const models = {
    ensureCharacter: vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true),
    character: vi.fn(() => ({ root, anims: new Map(), meshes: [] })),
  };
  const map = { pets: { species: { kedi: { name: "Kedi" } } } } as unknown as MapInfo;
  const pets = new PetViews(models as never, map, {} as never, document.body);
  const frame = async () => {
    pets.update("me", "kedi", "", { x: 5, z: 0, facing: 0 }, 0, 0.1, true, false);
    await vi.advanceTimersByTimeAsync(100);
  };
  for (let k = 0; k < 20; k++) await frame();
  expect(models.ensureCharacter).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(10_000);
  for (let k = 0; k < 3; k++) await frame();
  expect(models.ensureCharacter).toHaveBeenCalledTimes(2);
  expect(root.position.x).toBeGreaterThan(0);
  vi.useRealTimers();
});
