// @vitest-environment happy-dom
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { Scene } from "@babylonjs/core/scene";
import { expect, test } from "vitest";
import { ATLAS_SIZE } from "./cover-atlas";
import { coverTexture } from "./cover-texture";

const noise = { fillRect() {}, clearRect() {}, getImageData: () => ({ data: [91, 182, 13, 77] }) };

test.each([
  { refused: "a canvas", canvas: null },
  { refused: "what is on it, and answers noise", canvas: noise },
])("where the browser refuses $refused, the ground stays bare", async ({ canvas }) => {
  HTMLCanvasElement.prototype.getContext = () => canvas as never;
  expect(await coverTexture(new Scene(new NullEngine()), [], new Map(), ATLAS_SIZE)).toBeNull();
});
