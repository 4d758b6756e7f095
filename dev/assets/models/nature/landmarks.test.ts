import { expect, test } from "vitest";
import type { Vec3 } from "../../kit/vector";
import { LANDMARK_MODELS, SITES } from "./landmarks";
import { RUINS } from "./ruins";

const MODELS = [...LANDMARK_MODELS, ...RUINS];

/** Metres from the nearest circle's edge, for the surface between a traveller's knee and his head. */
function overhang(name: keyof typeof SITES): { out: number; touched: ReadonlySet<number> } {
  const { height, feet } = SITES[name];
  const touched = new Set<number>();
  let out = 0;
  for (const piece of MODELS.find(({ path }) => path === `envpack/env_${name}`)
    ?.build(false)
    .solids.flat() ?? []) {
    const corner = (i: number): Vec3 => piece.positions.slice(i * 3, i * 3 + 3) as unknown as Vec3;
    for (let t = 0; t < piece.indices.length; t += 3) {
      const [a, b, c] = [0, 1, 2].map((k) => corner(piece.indices[t + k] as number)) as [Vec3, Vec3, Vec3];
      for (const [wa, wb, wc] of [
        [1, 0, 0],
        [0.5, 0.5, 0],
        [0.5, 0, 0.5],
        [0.34, 0.33, 0.33],
      ] as const) {
        const [x, y, z] = [0, 1, 2].map(
          (k) => (a[k] as number) * wa + (b[k] as number) * wb + (c[k] as number) * wc,
        ) as [number, number, number];
        if (y < 0.55 || y > 1.9) continue;
        const gaps = feet.map(([fx, fz, r]) => Math.hypot(x - fx * height, z - fz * height) - r * height);
        const nearest = Math.min(...gaps);
        touched.add(gaps.indexOf(nearest));
        out = Math.max(out, nearest);
      }
    }
  }
  return { out, touched };
}

test.each(Object.keys(SITES) as (keyof typeof SITES)[])(
  "%s stands where it blocks the way, and nowhere else",
  (name) => {
    const { out, touched } = overhang(name);
    expect(out).toBeLessThan(0.5);
    expect(touched.size).toBe(SITES[name].feet.length);
  },
);
