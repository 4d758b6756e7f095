/** How long players wait for the largest map to be laid out, once its files are there. */

import { layoutMap } from "#shared/layout/map-layout";
import type { BiomeId } from "#shared/protocol/words";
import { buildTerrainGrid } from "#shared/terrain/terrain-grid";
import { buildTerrainInput } from "#shared/terrain/terrain-input";
import { sampleMap } from "#testing/sample-map";

const SIZE = 400;
const RUNS = 7;

export function benchLayout(): { name: string; value: string }[] {
  return [
    { name: "Plain of 400 m, laid out with its ground", value: loadTimes("ova") },
    { name: "Desert of 400 m, with landmarks on high ground", value: loadTimes("col") },
  ];
}

/** The first run counts most: a page loads one map, with code that is not warm yet. */
function loadTimes(biome: BiomeId): string {
  const times = Array.from({ length: RUNS }, (_, run) => {
    const map = sampleMap(biome, SIZE);
    map.terrain!.seed = run + 1; // the theme shares this record, so the whole land is a new one
    const start = performance.now();
    const input = buildTerrainInput(map, layoutMap(map).props);
    buildTerrainGrid(input!);
    return performance.now() - start;
  });
  const median = times.toSorted((a, b) => a - b)[Math.floor(RUNS / 2)]!;
  return `${times[0]!.toFixed(0)} ms at first, ${median.toFixed(0)} ms when warm`;
}
