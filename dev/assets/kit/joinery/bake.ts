/**
 * Paints a whole model into one picture: lays its charts side by side, paints every texel with the substance of its
 * piece, and adds what makes it one thing: darker below, warm light above, soft darkness where pieces meet.
 */
import { ramped } from "../paint/palette";
import type { Vec3 } from "../vector";
import { clamp, smoothstep } from "../vector";
import type { Chart, Solid } from "./solid";
import type { Coat, Spot } from "./substances";

/**
 * Flat lists with three numbers a vertex for positions and normals and two for uvs; three indices
 * make a triangle.
 */
export interface Part {
  material: string;
  positions: number[];
  normals: number[];
  uvs: number[];
  indices: number[];
}

/** Three channels each; the last two only when something on the model shines or glows. */
export interface Pictures {
  size: number;
  colour: Uint8Array;
  /** Green roughness, blue metal. */
  shine: Uint8Array | undefined;
  glow: Uint8Array | undefined;
}

/** Texels between charts. */
const GAP = 3;
/** Roughness of everything that is neither metal nor glazed, 0 to 255. */
const DULL = 235;

/**
 * Charts are placed first, then each is added to the part and painted in turn, and the gaps are
 * filled last. Vertices are not shared between charts, since each chart has its own place in the
 * picture.
 */
export function bakeModel(
  solids: readonly Solid[],
  size: number,
  material = "painted",
): { part: Part; pictures: Pictures } {
  const charts = solids.flat();
  const { places, scale } = pack(charts, size);
  // Built from all charts before the first is painted, so that a piece is also darkened by
  // neighbours painted after it.
  const crowd = new Crowd(charts);
  const canvas: Canvas = {
    size,
    colour: new Uint8Array(size * size * 3),
    shine: new Uint8Array(size * size * 3),
    glow: new Uint8Array(size * size * 3),
    painted: new Uint8Array(size * size),
  };
  const part: Part = { material, positions: [], normals: [], uvs: [], indices: [] };
  charts.forEach((piece, index) => {
    // pack lays charts out by height but files each place under the chart's own index, so this
    // lookup fits the order of `charts`.
    const { x, y, u0, v0 } = places[index] as Place;
    // Must be read before the positions are pushed: it is the number that the chart's vertex 0
    // gets in the whole part.
    const first = part.positions.length / 3;
    part.positions.push(...piece.positions);
    part.normals.push(...piece.normals);
    // Chart coordinates become texels and then shares of the picture. With x 3, u0 -1, scale 50
    // and size 512, a corner at 1 lands on texel 103, so its u is about 0.201.
    for (let i = 0; i < piece.flat.length; i += 2) {
      part.uvs.push(
        (x + ((piece.flat[i] as number) - u0) * scale) / size,
        (y + ((piece.flat[i + 1] as number) - v0) * scale) / size,
      );
    }
    for (const corner of piece.indices) part.indices.push(first + corner);
    // Reads the chart's corners back from part.uvs, so it has to follow the loop that fills them.
    paintChart(canvas, piece, part.uvs, first, crowd);
  });
  // The shine picture is dropped if it holds nothing but untouched zeros and the standard
  // roughness in green. One texel of metal or of another roughness keeps it.
  const dull = canvas.shine.every((value, i) => value === 0 || (i % 3 === 1 && value === DULL));
  const dark = canvas.glow.every((value) => value === 0);
  bleed(canvas);
  return {
    part,
    pictures: {
      size,
      colour: canvas.colour,
      shine: dull ? undefined : canvas.shine,
      glow: dark ? undefined : canvas.glow,
    },
  };
}

interface Canvas {
  size: number;
  colour: Uint8Array;
  shine: Uint8Array;
  glow: Uint8Array;
  /**
   * 1 where a chart has put colour, 0 on empty ground; bleed grows outwards from the ones.
   */
  painted: Uint8Array;
}

/**
 * The texel where the chart's box begins, and the chart coordinates of that same corner.
 */
interface Place {
  x: number;
  y: number;
  u0: number;
  v0: number;
}

/** Rows of charts, the tallest first; the scale shrinks until all fit. */
function pack(charts: readonly Chart[], size: number): { places: Place[]; scale: number } {
  const boxes = charts.map((piece) => {
    const us = piece.flat.filter((_, i) => i % 2 === 0);
    const vs = piece.flat.filter((_, i) => i % 2 === 1);
    const [u0, v0] = [Math.min(...us), Math.min(...vs)];
    return { u0, v0, width: Math.max(...us) - u0, height: Math.max(...vs) - v0 };
  });
  // Sorts indices rather than boxes, so places can be filed under the original chart numbers.
  const order = boxes
    .map((_, i) => i)
    .sort((a, b) => (boxes[b] as { height: number }).height - (boxes[a] as { height: number }).height);
  const area = boxes.reduce((sum, box) => sum + box.width * box.height, 0);
  // Starts where the boxes would fill the picture without any waste, which is the largest scale
  // that could fit, and takes off 3 percent a try. For size 512 and an area of 4 the tries are
  // 256, 248.32 and so on.
  for (let scale = size / Math.sqrt(area); ; scale *= 0.97) {
    const places: Place[] = [];
    let x = GAP;
    let y = GAP;
    let shelf = 0;
    let fits = true;
    for (const i of order) {
      const box = boxes[i] as (typeof boxes)[number];
      const width = Math.ceil(box.width * scale) + GAP;
      const height = Math.ceil(box.height * scale) + GAP;
      // A chart that would pass the right edge opens a new row below the tallest chart of the
      // current one.
      if (x + width > size) [x, y, shelf] = [GAP, y + shelf, 0];
      // The first test catches a chart too wide even for a row of its own, the second a row that
      // runs off the bottom.
      fits &&= width + GAP <= size && y + height <= size;
      places[i] = { x, y, u0: box.u0, v0: box.v0 };
      x += width;
      shelf = Math.max(shelf, height);
    }
    if (fits) return { places, scale };
  }
}

function paintChart(
  { size, colour, shine, glow, painted }: Canvas,
  piece: Chart,
  uvs: readonly number[],
  first: number,
  crowd: Crowd,
): void {
  // Spot and coat are reused for all texels of the chart. A substance has to set ramp and light on
  // each call, or those of the texel before remain.
  const spot: Spot = { u: 0, v: 0, inside: 0, x: 0, y: 0, z: 0, rise: 0, up: 0, seed: piece.seed };
  const coat: Coat = { ramp: [], light: 0, roughness: 0, metal: 0, glow: 0 };
  const ink = [0, 0, 0];
  for (let t = 0; t < piece.indices.length; t += 3) {
    const [a, b, c] = [piece.indices[t], piece.indices[t + 1], piece.indices[t + 2]] as [number, number, number];
    const corner = (i: number): [number, number] => [
      (uvs[(first + i) * 2] as number) * size,
      (uvs[(first + i) * 2 + 1] as number) * size,
    ];
    const [ax, ay] = corner(a);
    const [bx, by] = corner(b);
    const [cx, cy] = corner(c);
    // Twice the triangle's area, with a sign for its winding. The weights are divided by it, so
    // the sign cancels and both windings paint alike.
    const area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay);
    // A triangle without area covers no texel and would lead to a division by zero.
    if (Math.abs(area) < 1e-6) continue;
    const mixed = (values: readonly number[], stride: number, k: number, wa: number, wb: number, wc: number): number =>
      (values[a * stride + k] as number) * wa +
      (values[b * stride + k] as number) * wb +
      (values[c * stride + k] as number) * wc;
    for (let py = Math.floor(Math.min(ay, by, cy)) - 1; py <= Math.max(ay, by, cy) + 1; py++) {
      for (let px = Math.floor(Math.min(ax, bx, cx)) - 1; px <= Math.max(ax, bx, cx) + 1; px++) {
        const [x, y] = [px + 0.5, py + 0.5];
        // Each weight is 1 at its own corner and 0 on the opposite side, and the three add up to
        // 1.
        const wb = ((x - ax) * (cy - ay) - (cx - ax) * (y - ay)) / area;
        const wc = ((bx - ax) * (y - ay) - (x - ax) * (by - ay)) / area;
        const wa = 1 - wb - wc;
        // The small tolerance keeps texels whose centre lies right on an edge, where rounding
        // could lose them to both triangles. The bounds stop writes from landing in another row.
        if (wa < -1e-4 || wb < -1e-4 || wc < -1e-4 || px < 0 || py < 0 || px >= size || py >= size) continue;
        spot.u = mixed(piece.flat, 2, 0, wa, wb, wc);
        spot.v = mixed(piece.flat, 2, 1, wa, wb, wc);
        spot.inside = piece.inside(spot.u, spot.v);
        spot.x = mixed(piece.positions, 3, 0, wa, wb, wc);
        spot.y = mixed(piece.positions, 3, 1, wa, wb, wc);
        spot.z = mixed(piece.positions, 3, 2, wa, wb, wc);
        const nx = mixed(piece.normals, 3, 0, wa, wb, wc);
        spot.up = mixed(piece.normals, 3, 1, wa, wb, wc);
        const nz = mixed(piece.normals, 3, 2, wa, wb, wc);
        spot.rise = crowd.rise(spot.y);
        // Set back for each texel, so a substance needs to touch these three only where it differs
        // from dull, unlit matter.
        coat.roughness = DULL / 255;
        coat.metal = coat.glow = 0;
        piece.substance(spot, coat);
        const closed = crowd.around(spot.x, spot.y, spot.z, nx, spot.up, nz);
        // Faces that look up and places high on the model gain light, and crowded ones lose it.
        // Light 0.5 on an open top, with up 1, rise 1 and closed -0.03, becomes 0.672. At full
        // glow the surroundings no longer count.
        const light = coat.light + (1 - coat.glow) * (spot.up * 0.07 + (spot.rise - 0.55) * 0.16 - closed);
        ramped(coat.ramp, light, ink);
        const i = py * size + px;
        for (let k = 0; k < 3; k++) {
          colour[i * 3 + k] = Math.round(clamp(ink[k] as number) * 255);
          glow[i * 3 + k] = Math.round(clamp(ink[k] as number) * coat.glow * 255);
        }
        // Red stays 0. The standard roughness comes out as exactly DULL here, which the test for a
        // dull picture in bakeModel relies on.
        shine[i * 3 + 1] = Math.round(coat.roughness * 255);
        shine[i * 3 + 2] = Math.round(coat.metal * 255);
        painted[i] = 1;
      }
    }
  }
}

/** Spreads colour over the gaps between the charts, else mipmaps would mix in the empty ground. */
function bleed({ size, colour, shine, glow, painted }: Canvas): void {
  // Each round widens the painted area by one texel, so colour reaches up to eight texels out.
  for (let round = 0; round < 8; round++) {
    // Neighbours are judged by a copy from the start of the round; otherwise colour would run
    // along the whole row in a single pass.
    const before = painted.slice();
    for (let i = 0; i < before.length; i++) {
      if (before[i]) continue;
      const x = i % size;
      // Left and right are checked so as not to slip into the next row. Above the first row and
      // below the last the lookup finds nothing and is passed over.
      for (const next of [x > 0 ? i - 1 : -1, x < size - 1 ? i + 1 : -1, i - size, i + size]) {
        if (!before[next]) continue;
        for (const picture of [colour, shine, glow]) picture.copyWithin(i * 3, next * 3, next * 3 + 3);
        painted[i] = 1;
        break;
      }
    }
  }
}

/** Cheap ambient occlusion: how closely a model's surfaces stand together, on a coarse grid. */
class Crowd {
  private readonly cells = 56;
  private readonly low: Vec3;
  private readonly step: number;
  /**
   * Height of the model's highest point, the full mark for rise.
   */
  private readonly top: number;
  private readonly soft: Float32Array;

  constructor(charts: readonly Chart[]) {
    const low = [Infinity, Infinity, Infinity] as [number, number, number];
    const high = [-Infinity, -Infinity, -Infinity] as [number, number, number];
    for (const { positions } of charts) {
      positions.forEach((value, i) => {
        low[i % 3] = Math.min(low[i % 3] as number, value);
        high[i % 3] = Math.max(high[i % 3] as number, value);
      });
    }
    this.top = high[1];
    const extent = Math.max(high[0] - low[0], high[1] - low[1], high[2] - low[2]);
    // The longest side spans 48 of the 56 cells, which leaves four free on each side for the blur
    // and for samples outside the surface. A side of 2.4 gives cells of 0.05.
    this.step = extent / (this.cells - 8);
    this.low = [low[0] - this.step * 4, low[1] - this.step * 4, low[2] - this.step * 4];
    const full = new Float32Array(this.cells ** 3);
    for (const piece of charts) this.fill(full, piece);
    // the ground below the model
    for (let z = 0; z < this.cells; z++)
      for (let y = 0; y < 4; y++) for (let x = 0; x < this.cells; x++) full[(z * this.cells + y) * this.cells + x] = 1;
    // fill and the ground layer must be finished first, as later marks would not reach the blurred
    // grid.
    this.soft = this.blur(this.blur(full));
  }

  rise(y: number): number {
    // Counted from y = 0, not from the model's lowest point: with the top at 2, a height of 0.5
    // gives 0.25. A top of 0 is replaced by 1 to avoid dividing by zero.
    return clamp(y / (this.top || 1));
  }

  /** Subtracted from the light: 0 in the open, about 0.4 in a tight corner, a little below 0 on outer edges. */
  around(x: number, y: number, z: number, nx: number, ny: number, nz: number): number {
    let sum = 0;
    // Both samples, in cells along the normal, lie off the surface, so that it darkens itself
    // little.
    for (const reach of [1.6, 3.2])
      sum += this.at(x + nx * this.step * reach, y + ny * this.step * reach, z + nz * this.step * reach);
    // A sum up to 0.12 gives -0.03, a slight gain in light; from 1.1 on the result stays at 0.47.
    return smoothstep(0.12, 1.1, sum) * 0.5 - 0.03;
  }

  private fill(full: Float32Array, { positions, indices }: Chart): void {
    for (let t = 0; t < indices.length; t += 3) {
      const corner = (k: number): Vec3 => {
        const i = (indices[t + k] as number) * 3;
        return [positions[i] as number, positions[i + 1] as number, positions[i + 2] as number];
      };
      const [a, b, c] = [corner(0), corner(1), corner(2)];
      const longest = Math.max(
        Math.hypot(b[0] - a[0], b[1] - a[1], b[2] - a[2]),
        Math.hypot(c[0] - a[0], c[1] - a[1], c[2] - a[2]),
        Math.hypot(c[0] - b[0], c[1] - b[1], c[2] - b[2]),
      );
      // Keeps samples at most 0.7 of a cell apart along the edges, so that the surface leaves no
      // holes. A longest edge of 0.1 with cells of 0.05 takes 3 steps.
      const steps = Math.max(1, Math.ceil(longest / this.step / 0.7));
      for (let i = 0; i <= steps; i++) {
        // Stopping at steps - i keeps the two weights from adding up to more than 1, which would
        // leave the triangle.
        for (let j = 0; j <= steps - i; j++) {
          const [wb, wc] = [i / steps, j / steps];
          const at = [0, 1, 2].map((k) =>
            Math.floor(
              ((a[k] as number) * (1 - wb - wc) +
                (b[k] as number) * wb +
                (c[k] as number) * wc -
                (this.low[k] as number)) /
                this.step,
            ),
          ) as [number, number, number];
          // Cells are marked, not counted, so small triangles that share a cell make it no fuller.
          full[(at[2] * this.cells + at[1]) * this.cells + at[0]] = 1;
        }
      }
    }
  }

  private blur(from: Float32Array): Float32Array {
    const n = this.cells;
    let source = from;
    // The strides step along x, y and z in turn, as x runs fastest in the grid. A lone 1 becomes
    // 0.25, 0.5, 0.25 along each axis.
    for (const stride of [1, n, n * n]) {
      const to = new Float32Array(source.length);
      for (let i = stride; i < source.length - stride; i++)
        to[i] = ((source[i - stride] as number) + (source[i] as number) * 2 + (source[i + stride] as number)) / 4;
      source = to;
    }
    return source;
  }

  private at(x: number, y: number, z: number): number {
    // Half a cell is taken off because a value stands for the middle of its cell. The upper limit
    // of 54.999 keeps the neighbour at i + 1 within the grid; points outside take the value at the
    // border.
    const place = [x, y, z].map((value, k) =>
      Math.min(this.cells - 1.001, Math.max(0, (value - (this.low[k] as number)) / this.step - 0.5)),
    ) as [number, number, number];
    const [i, j, k] = place.map(Math.floor) as [number, number, number];
    const [fx, fy, fz] = [place[0] - i, place[1] - j, place[2] - k];
    let sum = 0;
    for (let corner = 0; corner < 8; corner++) {
      // The three bits of `corner` choose the lower or upper cell on each axis: 5 is upper in x,
      // lower in y and upper in z.
      const [a, b, c] = [corner & 1, (corner >> 1) & 1, corner >> 2];
      sum +=
        (this.soft[((k + c) * this.cells + j + b) * this.cells + i + a] ?? 0) *
        (a ? fx : 1 - fx) *
        (b ? fy : 1 - fy) *
        (c ? fz : 1 - fz);
    }
    return sum;
  }
}
