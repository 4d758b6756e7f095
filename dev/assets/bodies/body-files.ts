/** A player body's two files. Its hands take hold of things where the client looks for them. */

import { type BuiltFigure, buildFigure, type Figure } from "../kit/file/figure";
import { figureModel } from "../kit/file/model-file";
import { glbFile } from "../kit/file/output";
import { lowPath } from "../kit/file/paths";
import type { Files } from "../workshop/job";
import { HAND_FITS } from "./hand-fits";
import { handSlot } from "./human";

export async function bodyFiles(key: string, path: string, figure: Figure): Promise<Files> {
  const [full, low] = await buildFigure(figure, [
    { triangles: 0.62, texture: 1024, relief: true },
    { triangles: 0.24, texture: 512, relief: false },
  ]);
  const fits = HAND_FITS[key]!;
  const file = async (built: BuiltFigure) =>
    glbFile(
      await figureModel(built, [handSlot("r", fits.r ?? null, built.fit), handSlot("l", fits.l ?? null, built.fit)]),
    );
  return { [path]: await file(full!), [lowPath(path)]: await file(low!) };
}
