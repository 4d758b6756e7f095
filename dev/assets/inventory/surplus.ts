/** Files that no player's browser ever asks for: the Android app would download them all the same. */

import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { resolvePropPath } from "#entities/models/prop-paths";
import { type ModelSources, modelKeys } from "#session/load-models";
import type { BiomeId } from "#shared/protocol/words";
import { mapInfo } from "../../server/content/map-info";
import { MAPS } from "../../server/content/maps/maps";
import { STAMPS } from "../workshop/stamps";
import { WANTED } from "./wanted";

/** The client draws a land that it doesn't know with the first models there were. */
const UNKNOWN_LAND: ModelSources = { theme: { props: "" as BiomeId }, monsters: {}, spawns: [] };

export async function* surplusIn(folder: string): AsyncGenerator<string> {
  const asked = new Set(WANTED.map(({ path }) => path));
  for (const map of [UNKNOWN_LAND, ...Array.from(MAPS.keys(), mapInfo)])
    for (const quality of ["low", "high"] as const)
      for (const key of modelKeys(map, quality).props) asked.add(`assets/${resolvePropPath(key, quality === "low")}`);
  const files = await readdir(folder, { recursive: true, withFileTypes: true });
  const names = files.filter((file) => file.isFile()).map(({ parentPath, name }) => join(parentPath, name));
  for (const name of names) {
    const path = name.slice(join(folder, "/").length);
    if (!asked.has(path) && path !== STAMPS) yield `${path}: nothing asks for it`;
  }
}
