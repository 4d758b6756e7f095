/** Writes a player body's two files, with nodes in its hands by which the client places what they hold. */

import { handOffset } from "#entities/gear/weapon-grips";
import { type BuiltFigure, buildFigure } from "../kit/file/figure";
import { figureModel } from "../kit/file/model-file";
import { glbFile } from "../kit/file/output";
import { lowPath } from "../kit/file/paths";
import type { Files } from "../workshop/job";
import type { Body } from "./catalogue";
import { handSlot } from "./human";

export async function bodyFiles(key: string, { path, make, unlit }: Body): Promise<Files> {
  const [full, low] = await buildFigure(make(), [
    { triangles: 0.62, texture: 1024, relief: true },
    { triangles: 0.24, texture: 512, relief: false },
  ]);
  const file = async (built: BuiltFigure) => {
    const hands = [handSlot("r", handOffset(key, "r"), built.fit), handSlot("l", handOffset(key, "l"), built.fit)];
    const model = await figureModel(built, hands);
    if (unlit) for (const material of model.getRoot().listMaterials()) material.setEmissiveFactor([0, 0, 0]);
    return glbFile(model);
  };
  return { [path]: await file(full!), [lowPath(path)]: await file(low!) };
}
