// @vitest-environment happy-dom
import { existsSync } from "node:fs";
import { expect, test } from "vitest";
import type { BiomeId } from "#shared/protocol/words";
import { mapFiles } from "./prefetch";

test("what is fetched before its map is known lies where it is looked for", () => {
  const biomes: BiomeId[] = ["ova", "sonbahar", "vadi", "col", "buz", "ates", "tapinak"];
  const files = biomes.flatMap((biome) => {
    const map = { theme: { props: biome }, monsters: {}, spawns: [] };
    return [...mapFiles(map, "low"), ...mapFiles(map, "high")];
  });
  expect(files.filter((file) => !existsSync(`assets${file}`))).toEqual([]);
});
