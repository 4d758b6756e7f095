import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import { Pace } from "#platform/page/pace";
import { askWorker } from "#platform/page/start-worker";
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
  const order = { sprites, rects, size, images: await loadImages(sprites) };
  const bytes = scene.isDisposed ? null : await paint(order);
  for (const image of order.images.values()) image?.close();
  if (!bytes || scene.isDisposed) return null;
  const texture = RawTexture.CreateRGBATexture(bytes, size, size, scene, true, false, Texture.TRILINEAR_SAMPLINGMODE);
  texture.name = "groundCoverAtlas";
  texture.hasAlpha = true;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  texture.anisotropicFilteringLevel = 2;
  return texture;
}

async function paint(order: AtlasOrder): Promise<Uint8Array<ArrayBuffer> | null> {
  const start = () => new Worker(new URL("./cover-worker.ts", import.meta.url), { type: "module" });
  const painted = typeof OffscreenCanvas === "function" ? await askWorker<Uint8Array<ArrayBuffer>>(start, order) : null;
  return painted ?? new Pace().run(paintAtlas(order));
}

/** Null for one that fails: the painters know how to do without. */
async function loadImages(sprites: readonly CoverSprite[]): Promise<Images> {
  const load = (url: string) => fileTask("picture", assetUrl(url), { largest: Number.POSITIVE_INFINITY });
  return new Map(await Promise.all(coverTextures(sprites).map(async (url) => [url, await load(url)] as const)));
}
