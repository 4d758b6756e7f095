/** Writes the horses: three files with the seat for a rider, and the coats that can be laid over them. */

import { writeClips } from "../../kit/file/clip-file";
import { buildFigure } from "../../kit/file/figure";
import { figureModel, type Slot } from "../../kit/file/model-file";
import { glbFile } from "../../kit/file/output";
import { lowPath } from "../../kit/file/paths";
import { pictureFile } from "../../kit/file/picture-file";
import { paintFigure } from "../../kit/paint/painter";
import { Field } from "../../kit/sculpt/sculpture";
import { scale, sub } from "../../kit/vector";
import type { Files } from "../../workshop/job";
import { coarser } from "../coarser";
import { filmAll } from "../film";
import { solveBeast } from "../quadruped";
import { HORSE_PLAN, horse } from "./horse";
import { HORSE_CLIPS } from "./horse-clips";
import { COATS } from "./horse-coats";

/** The client takes a rider's seat from this node: the back lies 0.3 m above it. */
function seat(size: number): Slot {
  // Two components of √½ keep the quaternion at length one, since 0.5 + 0.5 = 1.
  const turn = Math.SQRT1_2;
  return {
    name: "Bip003-Spine1",
    bone: "back",
    placement: { turn: [turn, 0, turn, 0], at: sub([-0.0291, 1.226, -0.0467], scale(HORSE_PLAN.middle, size)) },
    scale: 1,
  };
}

/**
 * Sculpts and films the horse once, in its `_c1` coat, then writes that figure at full and reduced
 * detail. The remaining coats cost only a new painting each, because they reuse the mesh's atlas
 * and come out as pictures instead of models.
 */
export async function horseFiles(name: "horse1" | "horse2" | "horse3"): Promise<Files> {
  const own = horse(COATS[`${name}_c1`]!);
  // The spread makes a copy, so only `horse3` gets the fixed height; it also reaches the painting
  // of its other coats below.
  const figure = name === "horse3" ? { ...own, height: 2.224 } : own;
  const [full] = await buildFigure(figure, [{ triangles: 1, texture: 1024, relief: true }]);
  const low = await coarser(full!, 0.35, 512);
  // One set of clips, filmed with the full build's fit, goes into both files.
  const clips = filmAll(HORSE_CLIPS, (stance) => solveBeast(HORSE_PLAN, figure.skeleton, stance), full!.fit);
  const files: Files = {};
  for (const [end, built] of [
    ["", full!],
    ["_low", low],
  ] as const) {
    // Each build passes its own fit, because the seat subtracts the plan's middle scaled by that
    // size.
    const model = await figureModel(built, [seat(built.fit)]);
    writeClips(model, clips);
    files[`vip-horses/${name}${end}.glb`] = await glbFile(model);
  }

  for (const [texture, coat] of Object.entries(COATS)) {
    // The `_c1` coat is already on the models, so it gets no loose picture.
    if (!texture.startsWith(name) || texture.endsWith("_c1")) continue;
    const fields = horse(coat).pieces.map((piece) => new Field(piece.parts));
    const { color, size } = paintFigure(full!.atlas, fields, { height: figure.height, ground: 0.3 });
    const [path, pixels] = [`vip-horses/${texture}.jpg`, { data: color, width: size, height: size }];
    files[path] = await pictureFile(path, pixels, size, 80);
    // Half the side: a 1024 atlas gives 512, the texture size asked of the low model.
    files[lowPath(path)] = await pictureFile(path, pixels, size / 2);
  }
  return files;
}
