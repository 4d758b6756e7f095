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
    resizeWidth: Math.round(picture.width * scale),
    resizeHeight: Math.round(picture.height * scale),
    resizeQuality: "medium",
  });
  picture.close();
  return smaller;
}
