/** All flags on one sheet, in the order in which the game knows them. */

import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import sharp from "sharp";
import { FLAG_CODES, flagCell } from "#shared/social/flags";
import type { Files } from "../workshop/job";

const PACKAGE = dirname(createRequire(import.meta.url).resolve("flag-icons/package.json"));
const [WIDTH, HEIGHT] = [40, 30];

export async function flagFiles(): Promise<Files> {
  const cells = FLAG_CODES.map((code) => ({ code, ...flagCell(code)! }));
  const size = {
    width: (Math.max(...cells.map(({ col }) => col)) + 1) * WIDTH,
    height: (Math.max(...cells.map(({ row }) => row)) + 1) * HEIGHT,
  };
  const layers = cells.map(async ({ code, col, row }) => ({
    input: await sharp(join(PACKAGE, "flags/4x3", `${code}.svg`))
      .resize(WIDTH, HEIGHT, { fit: "fill" })
      .png()
      .toBuffer(),
    left: col * WIDTH,
    top: row * HEIGHT,
  }));
  const sheet = sharp({ create: { ...size, channels: 3, background: "#20140c" } }).composite(await Promise.all(layers));
  return {
    "assets/flags/flags.png": await sheet.png({ palette: true, quality: 95, effort: 10 }).toBuffer(),
    "assets/flags/LICENSE.txt": await readFile(join(PACKAGE, "LICENSE")),
  };
}
