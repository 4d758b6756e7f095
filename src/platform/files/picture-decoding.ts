/** Decodes pictures for textures: colours stay as in the file, even in transparent pixels. */

const UNCHANGED = { premultiplyAlpha: "none", colorSpaceConversion: "none" } as const;

export interface PictureOptions {
  /** Longer pictures are scaled down so that their longer edge has this many pixels. */
  largest: number;
  imageOrientation?: ImageOrientation;
}

export async function decodePicture(source: Blob, { largest, imageOrientation }: PictureOptions): Promise<ImageBitmap> {
  const picture = await createImageBitmap(source, { ...UNCHANGED, imageOrientation });
  const scale = largest / Math.max(picture.width, picture.height);
  if (scale >= 1) return picture;
  const smaller = await createImageBitmap(picture, {
    ...UNCHANGED,
    resizeWidth: Math.max(1, Math.round(picture.width * scale)),
    // At least 1: some pictures are very narrow strips of colours.
    resizeHeight: Math.max(1, Math.round(picture.height * scale)),
    resizeQuality: "medium",
  });
  picture.close();
  return smaller;
}

/** A white pixel that replaces a broken picture: a plain white model is better than none. */
export function plainPicture(): Promise<ImageBitmap> {
  return createImageBitmap(new ImageData(new Uint8ClampedArray([255, 255, 255, 255]), 1));
}
