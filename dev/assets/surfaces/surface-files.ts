/** The pictures of one tiling surface: its colour, and what else the game asks for. */

import { pictureFile } from "../kit/file/picture-file";
import { Tile } from "../kit/paint/tile";
import type { Files } from "../workshop/job";
import { SURFACE_MAPS, type Surface } from "./surface";

export async function surfaceFiles({ path, format, texels, metres, maps, finish, paint }: Surface): Promise<Files> {
  const tile = new Tile(texels, metres);
  paint(tile);
  const pictures = tile.finish(finish);
  const files: Files = {};
  const add = async (map: string, data: Uint8Array, shrinkTo: number) => {
    const file = `${path}_${map}.${format ?? "jpg"}`;
    files[file] = await pictureFile(file, { data, width: texels, height: texels }, shrinkTo);
  };
  await add("Color", pictures.colour, texels);
  for (const map of maps) {
    const pixels = pictures[SURFACE_MAPS[map]];
    if (pixels) await add(map, pixels, texels / 2); // broad forms only: the fine ones are painted
  }
  return files;
}
