/**
 * The engine hands pictures to the graphics card as files, which holds up the page until they are decoded, and a copy
 * stays in memory. Here they are decoded beside the page, no larger than asked for, and let go once the card has them.
 */
import type { Engine } from "@babylonjs/core/Engines/engine";

/** `largest`: pixels of the longer edge. */
export function decodeTexturesAsync(engine: Engine, largest: number): void {
  if (!canTurnPictures()) return;
  engine._features.forceBitmapOverHTMLImageElement = true;
  engine.createImageBitmap = async (source, options) => {
    const picture = await createImageBitmap(source, options);
    const fitting = await shrink(picture, largest);
    setTimeout(() => fitting.close()); // whoever waits for it runs first
    return fitting;
  };
}

async function shrink(picture: ImageBitmap, largest: number): Promise<ImageBitmap> {
  const scale = largest / Math.max(picture.width, picture.height);
  if (scale >= 1) return picture;
  const smaller = await createImageBitmap(picture, {
    resizeWidth: Math.round(picture.width * scale),
    resizeHeight: Math.round(picture.height * scale),
    resizeQuality: "medium",
    premultiplyAlpha: "none",
    colorSpaceConversion: "none",
  });
  picture.close();
  return smaller;
}

/** Older browsers read no wishes: all would stand on their heads there. */
function canTurnPictures(): boolean {
  if (typeof createImageBitmap !== "function") return false;
  const read = new Set<string>();
  const wishes = new Proxy({}, { get: (_, wish) => void read.add(String(wish)) });
  createImageBitmap(new ImageData(1, 1), wishes).catch(() => {});
  return read.has("imageOrientation") && read.has("premultiplyAlpha");
}
