/** Writes an animal that needs nothing but its body and its clips. */

import { type ClipTracks, writeClips } from "../kit/file/clip-file";
import { type BuiltFigure, buildFigure, type Figure } from "../kit/file/figure";
import { figureModel, type Slot } from "../kit/file/model-file";
import { glbFile } from "../kit/file/output";
import type { Files } from "../workshop/job";
import { coarser } from "./coarser";
import { ownMaterial } from "./membrane";

export interface Needs {
  texture?: number;
  low?: boolean;
  slots?: readonly Slot[];
  /** Name of the piece that gets a material of its own. The material has the same name. */
  membrane?: string;
}

export async function beastFiles(
  path: string,
  figure: Figure,
  /** Tracks of the clips; `size` is how many times larger the body is than its sculpture. */
  clips: (size: number) => Readonly<Record<string, ClipTracks>>,
  { texture = 1024, low = true, slots = [], membrane }: Needs = {},
): Promise<Files> {
  const [full] = await buildFigure(figure, [{ triangles: 1, texture, relief: true }]);
  const tracks = clips(full!.fit);
  const piece = figure.pieces.findIndex(({ name }) => name === membrane);
  const file = async (built: BuiltFigure): Promise<Uint8Array> => {
    const model = await figureModel(built, slots);
    if (piece >= 0) ownMaterial(model, built.atlas.pieceOf, piece, membrane!);
    writeClips(model, tracks);
    return glbFile(model);
  };
  return {
    [path]: await file(full!),
    ...(low ? { [path.replace(".glb", "_low.glb")]: await file(await coarser(full!, 0.35, texture / 2)) } : {}),
  };
}
