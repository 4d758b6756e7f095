import { expect, test } from "vitest";
import { BIOME_THEMES, themeForBiome, themeModelKeys } from "./biome-themes";

test("an unknown biome looks like the plain", () => {
  expect(themeForBiome("buz")).toBe(BIOME_THEMES.buz);
  expect(themeForBiome("moon")).toBe(BIOME_THEMES.ova);
  expect(themeForBiome("toString")).toBe(BIOME_THEMES.ova);
});

test("each model is loaded once, and dressing only where it is drawn", () => {
  const { buz, ova } = BIOME_THEMES;
  expect(themeModelKeys(buz).filter((key) => key === "env/crag_a")).toHaveLength(1);
  expect(themeModelKeys(ova)).toEqual(expect.arrayContaining(ova.dressing));
  const coarse = themeModelKeys(ova, { fine: false });
  expect(coarse.filter((key) => ova.dressing.includes(key))).toEqual([]);
  expect(coarse).toHaveLength(themeModelKeys(ova).length - ova.dressing.length);
});
