/** Pictures for the GPU: colours as they are in the file, also where they are transparent. */

const UNCHANGED = { premultiplyAlpha: "none", colorSpaceConversion: "none" } as const;

export interface PictureOptions {
  /** Pixels of the longer edge. */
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
    resizeHeight: Math.max(1, Math.round(picture.height * scale)), // of a long band of colours
    resizeQuality: "medium",
  });
  picture.close();
  return smaller;
}

/** In the place of one that can't be read: a plain model is better than none. */
export function plainPicture(): Promise<ImageBitmap> {
  return createImageBitmap(new ImageData(new Uint8ClampedArray([255, 255, 255, 255]), 1));
}
