/**
 * The engine uploads images before they are decoded, which blocks the page meanwhile, and keeps a copy in memory. Here
 * they are decoded asynchronously, no larger than asked for, and freed once the GPU has them.
 */
import { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import type { Engine } from "@babylonjs/core/Engines/engine";
import { takeFetched } from "#platform/fetched-files";
import { deviceBudget } from "#platform/settings/device-profile";

/** Once, by the entry point: textures that were fetched ahead need no request of their own. */
export function useFetchedTextures(): void {
  const load = AbstractEngine._FileToolsLoadImage;
  AbstractEngine._FileToolsLoadImage = (input, ...rest) => {
    const file = typeof input === "string" ? takeFetched(input) : null;
    if (!file) return load(input, ...rest);
    void file.then((bytes) => load(bytes ?? input, ...rest));
    return null as unknown as HTMLImageElement; // as always with bitmaps
  };
}

/** `largest`: pixels of the longer edge. */
export function decodeTexturesAsync(
  engine: Engine,
  largest = Math.min(deviceBudget().largestTexture, engine.getCaps().maxTextureSize),
): void {
  if (!canFlipImages()) return;
  engine._features.forceBitmapOverHTMLImageElement = true;
  engine.createImageBitmap = async (source, options) => {
    const bitmap = await createImageBitmap(source, options);
    const fitting = await shrink(bitmap, largest);
    setTimeout(() => fitting.close()); // whoever waits for it runs first
    return fitting;
  };
}

async function shrink(bitmap: ImageBitmap, largest: number): Promise<ImageBitmap> {
  const scale = largest / Math.max(bitmap.width, bitmap.height);
  if (scale >= 1) return bitmap;
  const smaller = await createImageBitmap(bitmap, {
    resizeWidth: Math.round(bitmap.width * scale),
    resizeHeight: Math.round(bitmap.height * scale),
    resizeQuality: "medium",
    premultiplyAlpha: "none",
    colorSpaceConversion: "none",
  });
  bitmap.close();
  return smaller;
}

/** Older browsers ignore the options: all textures would be upside down there. */
function canFlipImages(): boolean {
  if (typeof createImageBitmap !== "function") return false;
  const read = new Set<string>();
  const options = new Proxy({}, { get: (_, option) => void read.add(String(option)) });
  createImageBitmap(new ImageData(1, 1), options).catch(() => {});
  return read.has("imageOrientation") && read.has("premultiplyAlpha");
}
