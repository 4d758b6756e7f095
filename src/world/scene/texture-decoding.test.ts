import type { Engine } from "@babylonjs/core/Engines/engine";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { afterEach, expect, it, vi } from "vitest";
import { decodeTexturesAsync } from "./texture-decoding";

class Bitmap {
  close = vi.fn();

  constructor(
    readonly width: number,
    readonly height: number,
  ) {}
}

/** As browsers decode: a file has 1024 × 256 pixels here. */
function browser(readsOptions: boolean): void {
  vi.stubGlobal("ImageData", Object);
  vi.stubGlobal("createImageBitmap", async (source: unknown, options: ImageBitmapOptions) => {
    const { imageOrientation, premultiplyAlpha, resizeWidth, resizeHeight } = readsOptions ? options : {};
    if (!(source instanceof Bitmap)) return new Bitmap(1024, 256);
    expect({ imageOrientation, premultiplyAlpha }, "turned twice").toEqual({ premultiplyAlpha: "none" });
    return new Bitmap(resizeWidth ?? source.width, resizeHeight ?? source.height);
  });
}

afterEach(() => void vi.unstubAllGlobals());

it.each([
  [2048, 1024, 256],
  [512, 512, 128],
])("decodes images no larger than %i pixels, and frees them", async (largest, width, height) => {
  browser(true);
  const engine = new NullEngine() as unknown as Engine;
  engine.getCaps().maxTextureSize = largest;
  decodeTexturesAsync(engine);
  const bitmap = (await engine.createImageBitmap(new Blob(), { imageOrientation: "flipY" })) as unknown as Bitmap;
  expect(bitmap).toMatchObject({ width, height });
  expect(bitmap.close).not.toHaveBeenCalled();
  await new Promise((done) => setTimeout(done));
  expect(bitmap.close).toHaveBeenCalled();
});

it("shows a model plain that brings a broken picture in its own text", async () => {
  browser(true);
  const engine = new NullEngine() as unknown as Engine;
  decodeTexturesAsync(engine);
  vi.stubGlobal("ImageData", Bitmap);
  vi.stubGlobal("createImageBitmap", async (source: unknown) => {
    if (source instanceof Blob) throw new Error("no picture");
    return new Bitmap(1, 1);
  });
  expect(await engine.createImageBitmap(new Blob(), {})).toMatchObject({ width: 1, height: 1 });
});

it("leaves browsers alone that would turn all textures upside down", () => {
  browser(false);
  const engine = new NullEngine() as unknown as Engine;
  decodeTexturesAsync(engine);
  expect(engine._features.forceBitmapOverHTMLImageElement).toBe(false);
});
