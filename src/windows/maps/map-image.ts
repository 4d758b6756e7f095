import { assetUrl } from "#platform/asset-manifest";
import { loadImage } from "#platform/page/load-image";

export type ImageTier = "low" | "high";

/** Sides in pixels. */
const SIDES: Readonly<Record<ImageTier, number>> = { low: 1024, high: 2048 };

/** The map image of a land: square, all of it, north up. */
export class MapImage {
  readonly image = new Image();

  constructor(mapId: string, tier: ImageTier) {
    this.image.decoding = "async";
    loadImage(this.image, assetUrl(`/assets/maps/${mapId}-${SIDES[tier]}.webp`));
  }

  get ready(): boolean {
    return this.image.complete && this.image.naturalWidth > 0;
  }
}
