// @vitest-environment happy-dom
import { EngineStore } from "@babylonjs/core/Engines/engineStore";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { expect, test, vi } from "vitest";
import { CharacterPreview } from "./character-preview";

test("without a second 3D canvas the figure is left out, and the world keeps its engine", () => {
  const told = vi.spyOn(console, "warn").mockReturnValue();
  const world = new NullEngine();
  const canvas = document.createElement("canvas");
  canvas.getContext = () => null;
  const preview = new CharacterPreview(canvas, {});
  preview.show(null);
  preview.show(null);
  expect(told).toHaveBeenCalledOnce();
  expect(preview.info().shown).toBe(false);
  expect(EngineStore.LastCreatedEngine).toBe(world);
});
