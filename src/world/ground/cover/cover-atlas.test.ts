// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ATLAS_SIZE, paintCoverAtlas } from "./cover-atlas";

test("where the browser refuses a canvas, the ground stays bare", async () => {
  HTMLCanvasElement.prototype.getContext = () => null;
  expect(await paintCoverAtlas(new Scene(new NullEngine()), [], new Map(), ATLAS_SIZE)).toBeNull();
});
