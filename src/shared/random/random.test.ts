import { expect, test } from "vitest";
import { finish } from "#shared/steps";
import { fbm, fbmRaster, makeGradientNoise, smoothstep } from "./noise";
import { fnv1a, mulberry32 } from "./rng";

test.each([
  { seed: 0, first: [0.26642920868471265] },
  { seed: 20261121, first: [0.6913962827529758, 0.3520768517628312, 0.5383691973984241] },
])("seed $seed gives the numbers that the server draws", ({ seed, first }) => {
  const random = mulberry32(seed);
  expect(first.map(() => random())).toEqual(first);
});

test.each([
  { seed: -1, same: 2 ** 32 - 1 },
  { seed: 2.9, same: 2 },
  { seed: Number.NaN, same: 0 },
])("seed $seed counts as $same", ({ seed, same }) => {
  expect(mulberry32(seed)()).toBe(mulberry32(same)());
});

test("texts are hashed by their 16-bit units", () => {
  expect(fnv1a("")).toBe(2166136261);
  expect(fnv1a("ova")).toBe(3323176219);
  expect(fnv1a("ş")).toBe(Math.imul(2166136261 ^ 0x015f, 16777619) >>> 0);
});

test("noise is the server's, and 0 at whole coordinates", () => {
  const noise = makeGradientNoise(1);
  expect(noise(0.5, 0.5)).toBeCloseTo(-0.434342205524, 12);
  for (const [x, z] of [
    [0, 0],
    [-7, 300],
    [255, -256],
  ] as const) {
    expect(noise(x, z)).toBeCloseTo(0, 15);
  }
});

test("a raster holds the sum of ever finer noise, or of its crests", () => {
  const [seed, octaves, gain] = [11, 4, 0.47];
  const xs = Float64Array.from({ length: 40 }, (_, i) => i * 0.37 - 9);
  const zs = Float64Array.from({ length: 30 }, (_, i) => 250 + i * 0.61);
  const noise = makeGradientNoise(seed);
  for (const ridged of [false, true]) {
    const single = [...zs].flatMap((z) => [...xs].map((x) => fbm(noise, x, z, octaves, gain, ridged)));
    expect([...finish(fbmRaster(xs, zs, { seed, octaves, gain, ridged }))]).toEqual(single);
  }
});

test("smoothstep stays flat outside its edges", () => {
  expect([1, 2, 3, 4, 5].map((x) => smoothstep(2, 4, x))).toEqual([0, 0, 0.5, 1, 1]);
});
