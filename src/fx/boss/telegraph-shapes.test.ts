import type { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import { expect, test } from "vitest";
import type { CastShape } from "#shared/protocol/combat-messages";
import { telegraphCenter, telegraphFill, telegraphOutline, telegraphPoint, telegraphRim } from "./telegraph-shapes";

const shape = (change: Partial<CastShape>): CastShape => ({
  kind: "circle",
  x: 10,
  z: 20,
  facing: Math.PI / 2,
  radius: 5,
  ...change,
});
const SHAPES = [
  { rule: "circle", cast: shape({}), points: 40, area: 25 * Math.PI, center: [10, 20] },
  { rule: "line", cast: shape({ kind: "line", width: 4 }), points: 4, area: 20, center: [10, 22.5] },
  {
    rule: "quarter",
    cast: shape({ kind: "cone", angleDeg: 90 }),
    points: 12,
    area: (25 * Math.PI) / 4,
    center: [10, 23],
  },
  {
    rule: "narrow cone",
    cast: shape({ kind: "cone", angleDeg: 20 }),
    points: 6,
    area: (25 * Math.PI) / 18,
    center: [10, 23],
  },
  {
    rule: "round cone",
    cast: shape({ kind: "cone", angleDeg: 360 }),
    points: 40,
    area: 25 * Math.PI,
    center: [10, 23],
  },
];

/** All triangles, whichever way they turn: overlaps and holes would show. */
function areaOf({ positions, indices }: VertexData): number {
  const at = (vertex: number) => [positions![3 * vertex]!, positions![3 * vertex + 2]!] as const;
  let area = 0;
  for (let i = 0; i < indices!.length; i += 3) {
    const [[ax, az], [bx, bz], [cx, cz]] = [at(indices![i]!), at(indices![i + 1]!), at(indices![i + 2]!)];
    area += Math.abs((bx - ax) * (cz - az) - (cx - ax) * (bz - az)) / 2;
  }
  return area;
}

test.each(SHAPES)("$rule: the marker covers what will be hit", ({ cast, points, area, center }) => {
  const outline = telegraphOutline(cast);
  expect(outline).toHaveLength(points);
  const covered = areaOf(telegraphFill(outline));
  expect(Math.abs(covered / area - 1)).toBeLessThan(0.011);
  const { x, z } = telegraphCenter(cast, { x: 0, z: 0 });
  expect([x, z].map((value) => Math.round(value * 100) / 100)).toEqual(center);
});

test("a marker is faint at its origin and solid at its edge", () => {
  const outline = telegraphOutline(shape({}));
  const alphas = [...telegraphFill(outline, 0.5).colors!].filter((_, index) => index % 4 === 3);
  expect([0, 1, 41, 81, 121].map((vertex) => Number(alphas[vertex]!.toFixed(4)))).toEqual([
    0.5, 0.5625, 0.6768, 0.8248, 1,
  ]);
  expect(telegraphFill(outline).colors).toBeFalsy();
});

test.each([
  { radius: 5, wide: 0.256 },
  { radius: 0.3, wide: 0.15 },
])("the rim of a circle of $radius m is $wide m wide", ({ radius, wide }) => {
  const { positions } = telegraphRim(telegraphOutline(shape({ radius })), 0.16);
  expect(positions![0]! - positions![3]!).toBeCloseTo(wide);
});

test.each(SHAPES)("$rule: particles start all over it", ({ cast }) => {
  const half = ((cast.kind === "cone" ? cast.angleDeg! : 360) * Math.PI) / 360;
  const places = new Set<number>();
  for (let n = 0; n < 200; n++) {
    const { x, z } = telegraphPoint(cast, Math.random, { x: 0, z: 0 });
    places.add(x);
    const [a, b] = [z - cast.z, cast.x - x]; // it looks along +z
    if (cast.kind === "line") expect(a >= 0 && a <= 5 && Math.abs(b) <= 2).toBe(true);
    else expect(Math.hypot(a, b) <= 5 && Math.abs(Math.atan2(b, a)) <= half + 1e-9).toBe(true);
  }
  expect(places.size).toBeGreaterThan(100);
});
