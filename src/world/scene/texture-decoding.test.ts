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

function fakeEngine(): { engine: Engine; upload: ReturnType<typeof vi.fn> } {
  const upload = vi.fn();
  const _gl = { RGB: "rgb", RGBA: "rgba", texImage2D: upload };
  return { engine: Object.assign(new NullEngine(), { _gl, _unpackFlipY: upload }) as unknown as Engine, upload };
}

afterEach(() => void vi.unstubAllGlobals());

it.each([
  [2048, 1024, 256],
  [512, 512, 128],
])("decodes images no larger than %i pixels, and frees them", async (largest, width, height) => {
  browser(true);
  const { engine } = fakeEngine();
  decodeTexturesAsync(engine, largest);
  const bitmap = (await engine.createImageBitmap(new Blob(), { imageOrientation: "flipY" })) as unknown as Bitmap;
  expect(bitmap).toMatchObject({ width, height });
  expect(bitmap.close).not.toHaveBeenCalled();
  await new Promise((done) => setTimeout(done));
  expect(bitmap.close).toHaveBeenCalled();
});

it("uploads bare pixels with all four channels, and never turned over again", () => {
  browser(true);
  const { engine, upload } = fakeEngine();
  decodeTexturesAsync(engine, 512);
  const pixels = { width: 4, height: 2, bytes: new Uint8Array(32) };
  engine._gl.texImage2D(1, 0, 2, engine._gl.RGB, 3, pixels as unknown as ImageBitmap);
  expect(upload.mock.calls).toEqual([[false], [1, 0, "rgba", 4, 2, 0, "rgba", 3, pixels.bytes]]);
});

it("leaves browsers alone that would turn all textures upside down", () => {
  browser(false);
  const engine = new NullEngine() as unknown as Engine;
  decodeTexturesAsync(engine, 512);
  expect(engine._features.forceBitmapOverHTMLImageElement).toBe(false);
});
