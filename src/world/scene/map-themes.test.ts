import { expect, test } from "vitest";
import { sunDirection, themeOf, themeVariant } from "./map-themes";

test.each(["", "constructor", "deniz"])("an unknown land %j looks like the green one", (biome) => {
  expect(themeOf(biome)).toBe(themeOf("ova"));
});

test("the fire land gets brighter lamps with standard materials, and keeps its own sky and grade otherwise", () => {
  const usual = structuredClone(themeOf("ates"));
  const low = themeVariant("ates", true);
  expect(low.sun.intensity).toBe(1.3);
  expect(low.real.fog).toEqual([0.42, 0.32, 0.27]);
  expect(low.real.patches).toEqual(usual.real.patches);
  expect(low.bloom).toEqual(usual.bloom);
  expect(themeVariant("ates", false)).toEqual(usual);
  expect(themeVariant("buz", true)).toBe(themeOf("buz"));
});

test("a sun at 52 degrees", () => {
  expect(sunDirection(52)).toEqual([-0.465, -0.788, -0.404]);
});
