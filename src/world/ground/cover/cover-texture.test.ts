// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ATLAS_SIZE } from "./cover-atlas";
import { coverTexture } from "./cover-texture";

test("where the browser refuses a canvas, the ground stays bare", async () => {
  HTMLCanvasElement.prototype.getContext = () => null;
  expect(await coverTexture(new Scene(new NullEngine()), [], new Map(), ATLAS_SIZE)).toBeNull();
});
