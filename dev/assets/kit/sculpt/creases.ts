import { noise } from "../paint/solid-noise";
import type { Vec3 } from "../vector";
import { type Distance, type Shape, textured } from "./shapes";

interface Creases {
  depth?: number;
  way?: Vec3;
  along?: number;
  across?: number;
}

/** Creases as pulled cloth throws them: narrow soft ridges, `along` metres long in the direction of `way` and `across` apart. */
export function creased(
  shape: Shape,
  { depth = 0.006, way = [0, 1, 0], along = 0.24, across = 0.1 }: Creases = {},
): Shape {
  const [wx, wy, wz] = way;
  const crease: Distance = (x, y, z) => {
    const s = x * wx + y * wy + z * wz;
    const bend = 0.35 * s;
    const n = noise(
      (x - wx * s + bend) / across + s / along,
      (y - wy * s) / across + (0.6 * s) / along,
      (z - wz * s - bend) / across - (0.5 * s) / along,
    );
    return depth * ((1 - n * n) ** 6 * 1.3 - 0.5);
  };
  return textured(shape, crease, depth);
}
