/** Townsfolk and monsters: the client doesn't close their hands, so what they hold lies in a fist sculpted closed. */

import { handSlot, SIDES } from "../bodies/human";
import { addClips, addMoreClips } from "../kit/file/animated";
import { buildFigure } from "../kit/file/figure";
import { figureModel } from "../kit/file/model-file";
import { glbFile } from "../kit/file/output";
import { lowPath } from "../kit/file/paths";
import type { Files } from "../workshop/job";
import type { Inhabitant } from "./catalogue";

/**
 * Turns one inhabitant into its GLB files: the figure is made once, built at full and, unless
 * single, at reduced detail, then given hand slots and clips. The clips come from the figure's own
 * skeleton, and each build scales slots and clips by its own fit.
 */
export async function inhabitantFiles({ path, make, hand, clips, steps, single }: Inhabitant): Promise<Files> {
  const figure = make();
  const built = await buildFigure(figure, [
    { triangles: 0.66, texture: 1024, relief: true },
    ...(single ? [] : [{ triangles: 0.26, texture: 512, relief: false }]),
  ]);
  const own = clips?.(figure.skeleton);
  const more = steps?.(figure.skeleton);
  const files: Files = {};
  for (const [i, one] of built.entries()) {
    const slots = SIDES.map((side) => handSlot(side, null, one.fit * hand));
    const model = await figureModel(one, slots);
    if (own) addClips(model, own, one.fit);
    if (more) addMoreClips(model, more, one.fit);
    // The first build takes the plain path and the second the low one, so the order of the
    // settings above matters.
    files[i ? lowPath(path) : path] = await glbFile(model);
  }
  return files;
}
