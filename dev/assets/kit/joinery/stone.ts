/** Stones as if struck from a block: boulders, hearth stones, and with large numbers whole crags. */
import { mulberry32 } from "#shared/random/rng";
import { add, cross, dot, sub, type Vec3 } from "../vector";
import { addRows, addVertex, chart, type Solid, unit } from "./solid";
import type { Substance } from "./substances";

const AXES: readonly Vec3[] = ["1 0 0", "0 1 0", "0 0 1"].map((text) => text.split(" ").map(Number) as unknown as Vec3);
/** The six sides of a cube, blown up to the stone: the way out, then the two ways along the side. */
const SIDES = [0, 1, 2].flatMap((axis) =>
  [1, -1].map((way) => {
    const [out, right, up] = [0, 1, 2].map((k) => AXES[(axis + k) % 3]) as [Vec3, Vec3, Vec3];
    return [[out[0] * way, out[1] * way, out[2] * way] as Vec3, right, up] as const;
  }),
);

export interface StoneOptions {
  /** Half extents in metres. */
  size: Vec3;
  seed: number;
  /** Few flat sides make a chunky stone, many a round one. */
  sides?: number;
  /** 6 is a soft pebble, 20 a stone fresh from the quarry. */
  crisp?: number;
  /** Points along each edge of the six patches. */
  detail?: number;
  substance: Substance;
}

/** A stone as if struck from a block: a few flat sides that meet in soft edges. It stands on y = 0. */
export function stone({ size, seed, sides = 9, crisp = 12, detail = 6, substance }: StoneOptions): Solid {
  const random = mulberry32(seed);
  const planes = Array.from({ length: sides }, (_, i) => {
    const height = 1 - (2 * (i + 0.5)) / sides;
    const angle = i * 2.4 + random() * 0.9;
    const ring = Math.sqrt(1 - height * height);
    return {
      facing: unit([Math.cos(angle) * ring, height + (random() - 0.5) * 0.3, Math.sin(angle) * ring]),
      distance: 0.78 + random() * 0.34,
    };
  });
  planes.push({ facing: [0, -1, 0], distance: 0.72 }, { facing: [0, 1, 0], distance: 0.95 });
  const surface = (way: Vec3): { at: Vec3; edge: number } => {
    let sum = 0;
    let first = 0;
    let second = 0;
    for (const { facing, distance } of planes) {
      const push = dot(facing, way) / distance;
      if (push <= 0) continue;
      sum += push ** crisp;
      if (push > first) [first, second] = [push, first];
      else if (push > second) second = push;
    }
    const reach = sum ** (-1 / crisp);
    return {
      at: [way[0] * reach * size[0], way[1] * reach * size[1], way[2] * reach * size[2]],
      edge: 1 - second / first,
    };
  };
  const lift = 0.72 * size[1];
  const scale = (size[0] + size[1] + size[2]) / 3;
  return SIDES.map(([out, right, up]) => {
    const way = (u: number, v: number): Vec3 =>
      unit(add(add(out, right, Math.tan(u * 0.7854)), up, Math.tan(v * 0.7854)));
    const side = chart(substance, (u, v) => surface(way(u / scale, v / scale)).edge * scale * 0.5);
    const rows: number[][] = [];
    for (let r = 0; r < detail; r++) {
      const v = (r / (detail - 1)) * 2 - 1;
      rows.push(
        Array.from({ length: detail }, (_, c) => {
          const u = (c / (detail - 1)) * 2 - 1;
          const { at } = surface(way(u, v));
          const aside = sub(surface(way(u + 0.02, v)).at, surface(way(u - 0.02, v)).at);
          const above = sub(surface(way(u, v + 0.02)).at, surface(way(u, v - 0.02)).at);
          let normal = unit(cross(aside, above));
          if (dot(normal, at) < 0) normal = [-normal[0], -normal[1], -normal[2]];
          return addVertex(side, [at[0], at[1] + lift, at[2]], normal, u * scale, v * scale);
        }),
      );
    }
    addRows(side, rows);
    return side;
  });
}

/**
 * Cuts off what would reach deeper into the ground than `depth`. The game sets a model's lowest point on the ground, so one
 * corner of a tilted stone would lift all others into the air.
 */
export const settled = (solids: readonly Solid[], depth = 0.05): Solid[] =>
  solids.map((solid) =>
    solid.map((piece) => ({
      ...piece,
      positions: piece.positions.map((value, i) => (i % 3 === 1 ? Math.max(-depth, value) : value)),
    })),
  );
