import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import { askWorker } from "#platform/page/start-worker";
import { TimeSlices } from "#platform/page/time-slices";
import { type AtlasOrder, type AtlasRect, coverTextures, paintAtlas } from "./cover-atlas";
import type { Images } from "./cover-painters";
import type { CoverSprite } from "./ground-cover-sets";

/** `size`: pixels a side. Null when the scene has gone in the meantime, or a canvas is refused. */
export async function coverTexture(
  scene: Scene,
  sprites: readonly CoverSprite[],
  rects: ReadonlyMap<string, AtlasRect>,
  size: number,
): Promise<Texture | null> {
  const bytes = await paint(scene, { sprites, rects, size });
  if (!bytes || scene.isDisposed) return null;
  const texture = RawTexture.CreateRGBATexture(bytes, size, size, scene, true, false, Texture.TRILINEAR_SAMPLINGMODE);
  texture.name = "groundCoverAtlas";
  texture.hasAlpha = true;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  texture.anisotropicFilteringLevel = 2;
  return texture;
}

async function paint(scene: Scene, order: Omit<AtlasOrder, "images">): Promise<Uint8Array<ArrayBuffer> | null> {
  const images = await loadImages(order.sprites);
  if (scene.isDisposed) return null;
  const given = [...images.values()].filter((image) => image !== null);
  const start = () => new Worker(new URL("./cover-worker.ts", import.meta.url), { type: "module" });
  const canAsk = typeof OffscreenCanvas === "function";
  const painted = canAsk ? await askWorker<Uint8Array<ArrayBuffer>>(start, { ...order, images }, given) : null;
  if (painted || scene.isDisposed) return painted;
  const isTaken = given.some(({ width }) => width === 0); // a worker that failed has kept them
  return new TimeSlices().run(paintAtlas({ ...order, images: isTaken ? await loadImages(order.sprites) : images }));
}

/** An image that fails to load is null: the painters can do without. */
async function loadImages(sprites: readonly CoverSprite[]): Promise<Images> {
  const load = (url: string) =>
    fileTask("picture", assetUrl(url), { largest: Number.POSITIVE_INFINITY }).catch(() => null);
  return new Map(await Promise.all(coverTextures(sprites).map(async (url) => [url, await load(url)] as const)));
}
