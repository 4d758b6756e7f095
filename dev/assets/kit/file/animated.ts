/** Gives a figure clips of its own. */

import type { Document } from "@gltf-transform/core";
import { type ClipTracks, nodesByName, writeClips } from "./clip-file";

/** The first frame of the first clip becomes its rest pose. */
export function addClips(document: Document, clips: Readonly<Record<string, ClipTracks>>, fit: number): void {
  const fitted = addMoreClips(document, clips, fit);
  const nodes = nodesByName(document);
  const [first] = Object.values(fitted);
  for (const [bone, turns] of first!.turns) nodes.get(bone)!.setRotation([...turns[0]!]);
  nodes.get("pelvis")!.setTranslation([...first!.hips[0]!]);
}

/** `fit`: its size against the sculpture's. */
export function addMoreClips(
  document: Document,
  clips: Readonly<Record<string, ClipTracks>>,
  fit: number,
): Readonly<Record<string, ClipTracks>> {
  const fitted = Object.fromEntries(
    Object.entries(clips).map(([name, clip]) => [
      name,
      { ...clip, hips: clip.hips.map(([x, y, z]) => [x * fit, y * fit, z * fit] as const) },
    ]),
  );
  writeClips(document, fitted);
  return fitted;
}
