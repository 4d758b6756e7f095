import type { Engine } from "@babylonjs/core/Engines/engine";
import { NullEngine } from "@babylonjs/core/Engines/nullEngine";
import { afterEach, expect, it, vi } from "vitest";
import { decodeTexturesAsync } from "./texture-decoding";

class Picture {
  close = vi.fn();

  constructor(
    readonly width: number,
    readonly height: number,
  ) {}
}

/** As browsers decode: a file has 1024 × 256 pixels here. */
function browser(readsWishes: boolean): void {
  vi.stubGlobal("ImageData", Object);
  vi.stubGlobal("createImageBitmap", async (source: unknown, wishes: ImageBitmapOptions) => {
    const { imageOrientation, premultiplyAlpha, resizeWidth, resizeHeight } = readsWishes ? wishes : {};
    if (!(source instanceof Picture)) return new Picture(1024, 256);
    expect({ imageOrientation, premultiplyAlpha }, "turned twice").toEqual({ premultiplyAlpha: "none" });
    return new Picture(resizeWidth ?? source.width, resizeHeight ?? source.height);
  });
}

afterEach(() => void vi.unstubAllGlobals());

it.each([
  [2048, 1024, 256],
  [512, 512, 128],
])("makes pictures no larger than %i pixels, and lets them go", async (largest, width, height) => {
  browser(true);
  const engine = new NullEngine() as unknown as Engine;
  decodeTexturesAsync(engine, largest);
  const picture = (await engine.createImageBitmap(new Blob(), { imageOrientation: "flipY" })) as unknown as Picture;
  expect(picture).toMatchObject({ width, height });
  expect(picture.close).not.toHaveBeenCalled();
  await new Promise((done) => setTimeout(done));
  expect(picture.close).toHaveBeenCalled();
});

it("leaves browsers alone that would turn all pictures upside down", () => {
  browser(false);
  const engine = new NullEngine() as unknown as Engine;
  decodeTexturesAsync(engine, 512);
  expect(engine._features.forceBitmapOverHTMLImageElement).toBe(false);
});
