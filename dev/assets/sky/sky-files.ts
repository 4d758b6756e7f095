/** A sky's photo in two sizes, and the light that it gives. */

import { pictureFile } from "../kit/file/picture-file";
import type { Files } from "../workshop/job";
import { paintSky, skyLight } from "./panorama";
import type { Sky } from "./skies";

const [WIDTH, HEIGHT] = [2048, 1024];

export async function skyFiles({ name, look, picture, plain }: Sky): Promise<Files> {
  const path = `polyhaven-sky/${name}`;
  const files: Files = { [`${path}.hdr`]: skyLight(look) };
  if (!picture) return files;
  const pixels = { data: paintSky(look, WIDTH), width: WIDTH, height: HEIGHT };
  files[`${path}_2k.jpg`] = await pictureFile(`${path}_2k.jpg`, pixels, WIDTH, 86);
  files[`${path}_1k.jpg`] = await pictureFile(`${path}_1k.jpg`, pixels, WIDTH / 2, 86);
  if (plain) files[`ambientcg-sky/${plain}.jpg`] = files[`${path}_1k.jpg`]!;
  return files;
}
