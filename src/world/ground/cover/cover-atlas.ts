/** A texture atlas with the sprites of all small things of a land, painted when the world is built. */
import type { Steps } from "#shared/steps";
import { type Canvas, drawSprite, GRASS_CARD_ATLAS, type Images } from "./cover-painters";
import type { CoverSprite } from "./ground-cover-sets";

/** Shares of the atlas's side. */
export interface AtlasRect {
  u0: number;
  v0: number;
  u1: number;
  v1: number;
  /** Width by height. */
  aspect: number;
}

/** Pixels a side on which the sprites are measured and painted. */
export const ATLAS_SIZE = 1024;

/** Row by row, the tallest first. */
export function packCoverAtlas(sprites: readonly CoverSprite[], size: number): Map<string, AtlasRect> {
  const rects = new Map<string, AtlasRect>();
  let [x, y, rowHeight] = [0, 0, 0];
  for (const { name, w, h } of [...sprites].sort((a, b) => b.h - a.h || b.w - a.w)) {
    if (w > size) throw new Error(`cover sprite ${name} is wider than the atlas`);
    if (x + w > size) [x, y, rowHeight] = [0, y + rowHeight, 0];
    if (y + h > size) throw new Error(`cover sprites do not fit the atlas (${name})`);
    rects.set(name, { u0: x / size, v0: y / size, u1: (x + w) / size, v1: (y + h) / size, aspect: w / h });
    x += w;
    rowHeight = Math.max(rowHeight, h);
  }
  return rects;
}

export interface AtlasOrder {
  sprites: readonly CoverSprite[];
  rects: ReadonlyMap<string, AtlasRect>;
  /** Pixels a side of the texture. */
  size: number;
  images: Images;
}

/** The atlas's pixels; null when the browser refuses a canvas, or to read it. */
export function* paintAtlas({ sprites, rects, size, images }: AtlasOrder): Steps<Uint8Array<ArrayBuffer> | null> {
  let atlas = emptyCanvas(ATLAS_SIZE, ATLAS_SIZE);
  if (!atlas || !canReadPixels(atlas)) return null;
  for (const [i, sprite] of sprites.entries()) {
    const { u0, v0 } = rects.get(sprite.name)!;
    const painted = paintOne(sprite, images, 5000 + 131 * i);
    if (!painted) return null;
    atlas.drawImage(painted.canvas, Math.round(u0 * ATLAS_SIZE), Math.round(v0 * ATLAS_SIZE));
    yield;
  }
  if (size !== ATLAS_SIZE) {
    const smaller = emptyCanvas(size, size);
    if (!smaller) return null;
    smaller.imageSmoothingQuality = "high";
    smaller.drawImage(atlas.canvas, 0, 0, size, size);
    atlas = smaller;
  }
  yield;
  const { data } = atlas.getImageData(0, 0, size, size);
  for (const { name, paint } of sprites) if (paint.kind !== "photo") bleed(data, size, rects.get(name)!);
  return new Uint8Array(data.buffer);
}

/** Addresses of the images that the sprites are painted with. */
export function coverTextures(sprites: readonly CoverSprite[]): string[] {
  const urls = new Set<string>();
  for (const { paint } of sprites) {
    if (paint.kind === "photo") urls.add(paint.url);
    if (paint.kind === "clump") urls.add(GRASS_CARD_ATLAS);
  }
  return [...urls];
}

/** Null when the browser refuses it: phones do when their memory for canvases is used up. */
function emptyCanvas(width: number, height: number): Canvas | null {
  const isInWorker = typeof document === "undefined";
  const canvas = isInWorker ? new OffscreenCanvas(width, height) : document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return canvas.getContext("2d", { willReadFrequently: true }) as Canvas | null;
}

/** Firefox returns noise while its protection against fingerprinting is on: striped boxes would stand in the grass. */
function canReadPixels(canvas: Canvas): boolean {
  canvas.fillRect(0, 0, 1, 1);
  const { data } = canvas.getImageData(0, 0, 1, 1);
  canvas.clearRect(0, 0, 1, 1);
  return data[0]! + data[1]! + data[2]! + (255 - data[3]!) < 16; // black
}

function paintOne({ w, h, paint }: CoverSprite, images: Images, seed: number): Canvas | null {
  const canvas = emptyCanvas(w, h);
  if (!canvas) return null;
  drawSprite(canvas, paint, images, seed);
  if (paint.kind === "photo") return canvas;
  // a clear rim, so that neighbours in the atlas don't show; plants keep their lower edge
  canvas.clearRect(0, 0, w, 2);
  canvas.clearRect(0, 0, 2, h);
  canvas.clearRect(w - 2, 0, 2, h);
  if (paint.kind !== "clump" && paint.kind !== "shrub" && paint.kind !== "fern") canvas.clearRect(0, h - 2, w, 2);
  return canvas;
}

/** Gives the clear pixels around a sprite its colour, because mipmaps mix them into its edge. */
function bleed(data: Uint8ClampedArray, size: number, { u0, v0, u1, v1 }: AtlasRect): void {
  const [x0, x1, y0, y1] = [u0, u1, v0, v1].map((share) => Math.round(share * size)) as [
    number,
    number,
    number,
    number,
  ];
  const sum = [0, 0, 0];
  let count = 0;
  const each = (fn: (at: number) => void): void => {
    for (let y = y0; y < y1; y++) for (let x = x0; x < x1; x++) fn((y * size + x) * 4);
  };
  each((at) => {
    if (data[at + 3]! <= 200) return;
    for (let c = 0; c < 3; c++) sum[c]! += data[at + c]!;
    count++;
  });
  if (count === 0) return;
  each((at) => {
    const alpha = data[at + 3]! / 255;
    if (alpha >= 1) return;
    const share = alpha < 0.03 ? 0 : alpha;
    for (let c = 0; c < 3; c++) data[at + c] = data[at + c]! * share + (sum[c]! / count) * (1 - share);
  });
}
