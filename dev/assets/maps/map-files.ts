/** The picture of a map in two sizes: all of it from above, north at the top, edge to edge. */

import sharp from "sharp";
import { layoutMap } from "#shared/layout/map-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Files } from "../workshop/job";
import { paintGround } from "./ground-painting";
import { drawThings } from "./things-drawing";

const SIZES = [2048, 1024];

export async function mapFiles(map: MapInfo): Promise<Files> {
  const layout = layoutMap({ ...map, props: map.theme.props, terrain: map.theme.terrain });
  const { size, pixels } = paintGround(map, layout);
  const [large] = SIZES as [number];
  const ground = await sharp(pixels, { raw: { width: size, height: size, channels: 3 } })
    .resize(large)
    .png({ compressionLevel: 1 })
    .toBuffer();
  const picture = await sharp(ground)
    .composite([{ input: Buffer.from(drawThings(map, layout, large)) }])
    .png({ compressionLevel: 1 })
    .toBuffer();
  const files: Files = {};
  for (const side of SIZES)
    files[`assets/maps/${map.id}-${side}.webp`] = await sharp(picture).resize(side).webp({ quality: 76 }).toBuffer();
  return files;
}
