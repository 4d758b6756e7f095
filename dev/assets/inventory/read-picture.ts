import sharp, { type Metadata } from "sharp";

/** Fails where a part of it is missing, which its head alone would not tell. */
export async function readPicture(source: string | Uint8Array): Promise<Metadata> {
  const picture = sharp(source, { failOn: "error" });
  await picture.clone().resize(1, 1, { kernel: "nearest" }).raw().toBuffer();
  return picture.metadata();
}
