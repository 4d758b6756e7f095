// @vitest-environment happy-dom
import "#testing/models-from-disk"; // has to be imported before all modules that load models
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { Engine } from "@babylonjs/core/Engines/engine";
import { EngineStore } from "@babylonjs/core/Engines/engineStore";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import { afterEach, expect, test, vi } from "vitest";
import { ModelCache } from "#entities/models/model-cache";
import type { CharacterLook, ItemDef } from "#shared/protocol/items";
import { CharacterPreview } from "./character-preview";
import * as stage from "./preview-stage";

afterEach(() => vi.restoreAllMocks());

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

test("what could not be loaded is put on when the same figure is shown again", async () => {
  const scene = new Scene(new NullEngine());
  const engine = scene.getEngine() as Engine;
  const camera = new ArcRotateCamera("eye", 0, 1, 4, Vector3.Zero(), scene);
  vi.spyOn(stage, "openPreviewStage").mockReturnValue({ engine, scene, camera });
  const gear = vi.spyOn(ModelCache.prototype, "loadGear").mockResolvedValue(null);
  const items = { sword: { name: "Kılıç", model: "sword_l1" } as ItemDef };
  const preview = new CharacterPreview(document.createElement("canvas"), items);
  const look = { cls: "warrior", weaponId: "sword", weaponPlus: 0 } as CharacterLook;
  preview.show(look);
  await vi.waitFor(() => expect(gear).toHaveBeenCalledOnce());
  gear.mockRestore();
  preview.show(look);
  await vi.waitFor(() => expect(preview.info().held).toBe(1));
  preview.stop();
  expect(preview.info().free).toBe(true);
});
