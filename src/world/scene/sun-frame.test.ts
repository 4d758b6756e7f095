import { expect, test } from "vitest";
import { environmentGroundColor } from "./environment-light";
import { themeOf } from "./map-themes";
import { snapSunPosition, sunFrame } from "./sun-frame";

const direction = themeOf("col").sun.dir;
const frame = sunFrame(direction);

function sunAt(x: number, z: number, texel: number): [number, number, number] {
  const out = { x: 0, y: 0, z: 0 };
  snapSunPosition(frame, x, z, texel, 60, 2, out);
  return [out.x, out.y, out.z];
}

const dot = (a: readonly number[], b: readonly number[]): number => a.reduce((sum, part, i) => sum + part * b[i]!, 0);

test("the sun stands 60 m up the light from the player", () => {
  const [x, y, z] = sunAt(12, -7, 0);
  const { dir } = frame;
  expect([x + dir[0] * 60, y + dir[1] * 60, z + dir[2] * 60].map((part) => part.toFixed(6))).toEqual([
    "12.000000",
    "2.000000",
    "-7.000000",
  ]);
});

test("on its way with the player the sun moves by whole texels, so that shadows stand still", () => {
  const texel = 70 / 2048;
  for (let i = 0; i < 50; i++) {
    const sun = sunAt(i * 0.013, i * 0.029, texel);
    for (const axis of [frame.right, frame.up]) {
      const texels = dot(sun, axis) / texel;
      expect(Math.abs(texels - Math.round(texels))).toBeLessThan(1e-6);
    }
  }
});

test("a high sun makes the ground shine, one below the horizon leaves it as it is", () => {
  const { env, sun } = themeOf("ova");
  const lit = environmentGroundColor(env, sun, 0.75);
  lit.forEach((part, i) => {
    expect(part).toBeGreaterThan(env.ground[i]!);
    expect(part).toBeLessThanOrEqual(1);
  });
  expect(environmentGroundColor(env, { ...sun, dir: [0, 1, 0] }, 0.75)).toEqual(env.ground);
  expect(environmentGroundColor(env, sun, 0)).toEqual(env.ground);
});
