/**
 * Files that no player's browser ever asks for: the Android app would download them all the same. Text files are left
 * out, because they are licences.
 */

import { readFileSync } from "node:fs";
import { join, posix } from "node:path";
import { filesIn } from "../../asset-folder";
import { STAMPS } from "../workshop/stamps";
import { WANTED } from "./wanted";

export function* surplusIn(folder: string): Generator<string> {
  const asked = new Set(WANTED.map(({ path }) => path));
  const paths = filesIn(folder);
  for (const path of paths.filter((one) => one.endsWith(".gltf")))
    for (const part of besideModel(folder, path)) asked.add(part);
  for (const path of paths)
    if (!asked.has(path) && path !== STAMPS && !path.endsWith(".txt")) yield `${path}: nothing asks for it`;
}

/** The files that hold the vertices and pictures of a `.gltf` model. */
function besideModel(folder: string, path: string): string[] {
  try {
    const { buffers = [], images = [] } = JSON.parse(readFileSync(join(folder, path), "utf8")) as Record<
      string,
      { uri?: string }[]
    >;
    const parts = [...buffers, ...images].flatMap(({ uri = "data:" }) => (uri.startsWith("data:") ? [] : [uri]));
    return parts.map((part) => posix.join(posix.dirname(path), decodeURIComponent(part)));
  } catch {
    return []; // the broken model is reported elsewhere
  }
}
