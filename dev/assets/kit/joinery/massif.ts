/** Mountains: ridges run down from each summit, and where two slopes meet there is a valley. */
import { smoothstep, type Vec3 } from "../vector";
import { addTriangle, addVertex, chart, type Solid, unit } from "./solid";
import { lumps, type Substance } from "./substances";

export interface Summit {
  at: readonly [x: number, z: number];
  /** How far its foot reaches. */
  reach: number;
  height: number;
}

export interface MassifOptions {
  /** Metres. */
  summits: readonly Summit[];
  /** Points along the longer side of its foot. */
  detail: number;
  seed: number;
  substance: Substance;
}

export function massif({ summits, detail, seed, substance }: MassifOptions): Solid {
  const tallest = Math.max(...summits.map(({ height }) => height));
  // Sizes are shares of the tallest summit, so crags keep their proportion on low hills and high
  // peaks alike.
  const rough = (x: number, z: number, size: number, layer: number): number =>
    lumps(x / (size * tallest), layer, z / (size * tallest), seed);
  const heightAt = (x: number, z: number): number => {
    const crags = (0.5 - Math.abs(rough(x, z, 0.3, 1.5))) * 0.3 + rough(x, z, 0.12, 2.5) * 0.1;
    return Math.max(
      ...summits.map(({ at, reach, height }, n) => {
        const [dx, dz] = [x - at[0], z - at[1]];
        const away = Math.hypot(dx, dz) / reach;
        const turn = Math.atan2(dz, dx) + away * 0.5;
        // One full turn adds 5π to the sine, which gives five crests and no seam where atan2
        // jumps. A factor that is not a multiple of 0.5 would tear the slope there.
        const ridge = 1 - Math.abs(Math.sin(turn * 2.5 + seed + n * 1.7));
        // Falls to 0 at 1 / 0.8 = 1.25 reaches along a crest, but at 1 / 1.3 = 0.77 between
        // crests.
        const slope = 1 - away * (1.3 - 0.5 * ridge);
        // Crags fade out at the summit, which keeps its exact height, and at the foot, where they
        // would move the outline.
        return (
          height *
          (slope * (0.72 + 0.28 * Math.abs(slope)) + crags * smoothstep(0, 0.4, away) * smoothstep(0, 0.4, slope))
        );
      }),
    );
  };
  // 1.25 is where the longest crests end; a smaller factor would cut them off.
  const edge = (axis: 0 | 1, side: -1 | 1): number =>
    side * Math.max(...summits.map(({ at, reach }) => at[axis] * side + reach * 1.25));
  const [left, right, back, front] = [edge(0, -1), edge(0, 1), edge(1, -1), edge(1, 1)];
  const step = Math.max(right - left, front - back) / detail;
  const [columns, rows] = [Math.ceil((right - left) / step), Math.ceil((front - back) / step)];
  const skin = chart(substance, (u, v) => {
    const s = step * 0.4;
    const bulge =
      heightAt(u, v) * 4 - heightAt(u - s, v) - heightAt(u + s, v) - heightAt(u, v - s) - heightAt(u, v + s);
    // 0 on sharp crests, 3% of the tallest height on an even slope, more in hollows.
    return Math.max(0, 0.6 - bulge / s) * tallest * 0.05;
  });
  const summitOf = (x: number, z: number): readonly [number, number] | undefined =>
    summits.map(({ at }) => at).find((at) => Math.abs(at[0] - x) <= step / 2 && Math.abs(at[1] - z) <= step / 2);
  const points: Vec3[] = [];
  for (let row = 0; row <= rows; row++)
    for (let column = 0; column <= columns; column++) {
      const odd = (row % 2) * 0.5;
      const plain = [left + (column + odd) * step, back + row * step] as const;
      // Moves the nearest grid point onto the summit, else the peak would fall between points and
      // be blunted.
      const [x, z] = summitOf(...plain) ?? plain;
      points.push([x, Math.max(0, heightAt(x, z)), z]);
    }
  const normalAt = ([x, , z]: Vec3): Vec3 => {
    const s = step * 0.8;
    // Takes heights before they are cut at 0, so the light does not flatten along the foot.
    return unit([heightAt(x - s, z) - heightAt(x + s, z), 2 * s, heightAt(x, z - s) - heightAt(x, z + s)]);
  };
  // Faces use indices into points as vertex numbers, so the order must stay the same.
  for (const point of points) addVertex(skin, point, normalAt(point), point[0], point[2]);
  for (let row = 0; row < rows; row++)
    for (let column = 0; column < columns; column++) {
      const a = row * (columns + 1) + column;
      const [b, c, d] = [a + 1, a + columns + 1, a + columns + 2];
      // Odd rows are shifted by half a step, so the diagonal changes sides to stay the short one;
      // both windings face up.
      const faces =
        row % 2 === 0
          ? [
              [a, c, b],
              [b, c, d],
            ]
          : [
              [a, d, b],
              [a, c, d],
            ];
      for (const face of faces as [number, number, number][])
        if (face.some((corner) => (points[corner] as Vec3)[1] > 0)) addTriangle(skin, ...face);
    }
  return [skin];
}
