/** Held things that are sculpted like bodies. */

import { buildFigure } from "../../../kit/file/figure";
import { thingModel } from "../../../kit/file/model-file";
import { modelFile } from "../../../kit/file/output";
import { lowPath } from "../../../kit/file/paths";
import type { Files } from "../../../workshop/job";
import { figureOf, type Thing } from "./thing";

export async function gearFiles(path: string, thing: Thing): Promise<Files> {
  const hasLow = /^(vip-knives|mage-staffs|fantasy-props)\//.test(path);
  const built = await buildFigure(figureOf(thing), [
    { triangles: 0.7, texture: 512, relief: true },
    ...(hasLow ? [{ triangles: 0.3, texture: 256, relief: false }] : []),
  ]);
  const files: Files = {};
  for (const [i, one] of built.entries())
    files[i ? lowPath(path) : path] = await modelFile(path, await thingModel(one, thing.unit));
  return files;
}
