/** Pictures that lie beside the models, in the format that their name ends in. */

import sharp from "sharp";
import type { Pixels } from "./output";

export function pictureFile(
  path: string,
  { data, width, height }: Pixels,
  shrinkTo = width,
  quality = 82,
): Promise<Uint8Array> {
  const channels = (data.length / width / height) as 3 | 4;
  const picture = sharp(data, { raw: { width, height, channels } }).resize(shrinkTo);
  if (path.endsWith(".png")) return picture.png({ compressionLevel: 9, palette: false }).toBuffer();
  if (path.endsWith(".webp")) return picture.webp({ quality, alphaQuality: 90, smartSubsample: true }).toBuffer();
  return picture.jpeg({ quality, mozjpeg: true }).toBuffer();
}
