/** The logo as the sign-in page shows it, and the star of the logo as page icon. */

import { readFileSync } from "node:fs";
import sharp from "sharp";
import type { Files } from "../workshop/job";

export const LOGO = "src/ui/ornaments/logo.svg";

export async function brandFiles(): Promise<Files> {
  const logo = readFileSync(LOGO, "utf8");
  const files: Files = {
    "brand/zevra-logo.webp": await sharp(Buffer.from(logo)).webp({ quality: 90, alphaQuality: 95 }).toBuffer(),
  };
  const [colours] = logo.match(/<defs>.*?<\/defs>/s)!;
  const [star] = logo.match(/<g transform="translate\(500 138\)">.*?<\/g>\s*<\/g>/s)!;
  for (const size of [32, 64, 180]) {
    // the large one fills its square, because phones cut off its corners themselves
    const ground = size === 180 ? `<rect width="100%" height="100%" x="366" y="4" fill="#2b140c"/>` : "";
    const icon = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="366 4 268 268" width="${size * 2}" height="${size * 2}">${colours}${ground}${star}</svg>`;
    files[`brand/icon-${size}.png`] = await sharp(Buffer.from(icon)).resize(size).png().toBuffer();
  }
  return files;
}
