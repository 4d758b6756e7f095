/**
 * Divides a tile into stones, boards or shingles: which cell each texel belongs to and how far it is from that cell's
 * border. What they are made of comes later (`paintCells`), so one layout serves cobbles, walls and floors.
 */

import { mulberry32, type Rng } from "#shared/random/rng";
import { between } from "../random";
import { clamp, smoothstep } from "../vector";
import { type Ramp, ramped } from "./palette";
import type { Tile } from "./tile";
import { type Field, tilingNoise } from "./tiling-noise";

export interface Cells {
  cell: Int16Array;
  count: number;
  /** Row of each cell, where there are rows. */
  row: readonly number[];
  /** Metres from the cell's border, inwards. */
  inside: Field;
  /** Place within the cell, about -1..1 to the right and down. */
  right: Field;
  down: Field;
}

const emptyCells = (size: number, count: number): Cells => ({
  cell: new Int16Array(size * size),
  count,
  row: [],
  inside: new Float32Array(size * size),
  right: new Float32Array(size * size),
  down: new Float32Array(size * size),
});

/** Round-cornered stones of many sizes, fitted together like cobbles or cracked mud. */
export function looseCells(tile: Tile, count: number, seed: number, uneven = 0.5): Cells {
  const { size, metres, texelsPerMetre } = tile;
  const random = mulberry32(seed);
  const points = settledPoints(random, count, metres);
  const weights = points.map(() => (((random() - 0.5) * uneven * (metres * metres)) / count) * 0.5);
  const cells = emptyCells(size, count);
  const wobble = tilingNoise(size, 10, seed + 5, 2);
  const spacing = metres / Math.sqrt(count);
  const soft = spacing * 0.05;
  const wrap = (d: number): number => d - Math.round(d / metres) * metres;
  const block = 32;
  for (let top = 0; top < size; top += block) {
    for (let left = 0; left < size; left += block) {
      const near = nearestPoints(
        points,
        (left + block / 2) / texelsPerMetre,
        (top + block / 2) / texelsPerMetre,
        wrap,
        spacing * 2 + (block * 0.71) / texelsPerMetre,
      );
      const powers = new Float64Array(near.length);
      for (let y = top; y < top + block; y++) {
        for (let x = left; x < left + block; x++) {
          const i = y * size + x;
          const px = x / texelsPerMetre + (wobble[i] as number) * spacing * 0.09;
          const py = y / texelsPerMetre + (wobble[(i + size * 37) % wobble.length] as number) * spacing * 0.09;
          let best = 0;
          for (let n = 0; n < near.length; n++) {
            const point = points[near[n] as number] as Point;
            powers[n] = wrap(px - point[0]) ** 2 + wrap(py - point[1]) ** 2 - (weights[near[n] as number] as number);
            if ((powers[n] as number) < (powers[best] as number)) best = n;
          }
          const [bx, by] = points[near[best] as number] as Point;
          // the soft minimum over all neighbours rounds the corners where three stones meet
          let crowd = 0;
          for (let n = 0; n < near.length; n++) {
            const ahead = (powers[n] as number) - (powers[best] as number);
            if (n === best || ahead > spacing * spacing * 1.4) continue;
            const point = points[near[n] as number] as Point;
            crowd += Math.exp(-ahead / (2 * Math.hypot(wrap(point[0] - bx), wrap(point[1] - by)) * soft));
          }
          cells.cell[i] = near[best] as number;
          cells.inside[i] = Math.min(spacing, Math.max(0, -Math.log(crowd) * soft));
          cells.right[i] = (wrap(px - bx) / spacing) * 2;
          cells.down[i] = (wrap(py - by) / spacing) * 2;
        }
      }
    }
  }
  return cells;
}

type Point = [x: number, y: number];

/** Random points that have pushed each other apart: even enough to look laid by hand, never a grid. */
function settledPoints(random: Rng, count: number, metres: number): Point[] {
  const points = Array.from({ length: count }, (): Point => [random() * metres, random() * metres]);
  const spacing = metres / Math.sqrt(count);
  const wrap = (d: number): number => d - Math.round(d / metres) * metres;
  for (let round = 0; round < 24; round++) {
    for (const point of points) {
      for (const other of points) {
        const dx = wrap(point[0] - other[0]);
        const dy = wrap(point[1] - other[1]);
        const distance = Math.hypot(dx, dy);
        if (distance === 0 || distance > spacing * 1.05) continue;
        const push = ((spacing * 1.05 - distance) / distance) * 0.25;
        point[0] += dx * push;
        point[1] += dy * push;
      }
    }
  }
  return points;
}

function nearestPoints(points: Point[], x: number, y: number, wrap: (d: number) => number, reach: number): number[] {
  const near: number[] = [];
  points.forEach(([px, py], index) => {
    if (Math.hypot(wrap(px - x), wrap(py - y)) < reach) near.push(index);
  });
  return near;
}

export interface CourseLayout {
  /** Rows from the top of the picture: height as a share of the others, and how many pieces lie in each. */
  rows: readonly { height: number; pieces: number }[];
  /** How much rows and pieces differ in size, 0..1. */
  uneven: number;
  /** Metres: rounding of the corners, and how far hand-cut edges stray from the straight line. */
  corner: number;
  stray: number;
}

/** Stones or boards laid in rows. A single row closes on itself: boards without an end. */
export function courses(tile: Tile, layout: CourseLayout, seed: number): Cells {
  const { size, metres } = tile;
  const random = mulberry32(seed);
  const rowEdges = cuts(
    random,
    layout.rows.map(({ height }) => height),
    layout.uneven * 0.3,
    metres,
  );
  const rows = layout.rows.map(({ pieces }, row) => {
    const offset = random() * metres;
    const edges = cuts(random, Array<number>(pieces).fill(1), layout.uneven, metres).map((edge) => edge + offset);
    return { top: rowEdges[row] as number, bottom: rowEdges[row + 1] as number, edges, first: 0 };
  });
  let count = 0;
  for (const row of rows) {
    row.first = count;
    count += row.edges.length - 1;
  }
  const cells = emptyCells(size, count);
  cells.row = rows.flatMap(({ edges }, row) => Array<number>(edges.length - 1).fill(row));
  const strayX = tilingNoise(size, 7, seed + 1, 3);
  const strayY = tilingNoise(size, 7, seed + 2, 3);
  tile.each((i, x, y) => {
    const py = (y + (strayY[i] as number) * layout.stray + metres) % metres;
    const row = rows.find((candidate) => py < candidate.bottom) ?? (rows[rows.length - 1] as (typeof rows)[number]);
    const offset = row.edges[0] as number;
    const px = ((((x + (strayX[i] as number) * layout.stray - offset) % metres) + metres) % metres) + offset;
    let piece = 0;
    while (px >= (row.edges[piece + 1] as number)) piece++;
    const left = row.edges[piece] as number;
    const right = row.edges[piece + 1] as number;
    const halfWidth = (right - left) / 2;
    const halfHeight = (row.bottom - row.top) / 2;
    const dx = px - left - halfWidth;
    const dy = py - row.top - halfHeight;
    const corner = Math.min(layout.corner, halfWidth, halfHeight);
    const outX = Math.max(0, Math.abs(dx) - halfWidth + corner);
    const outY = Math.max(0, Math.abs(dy) - halfHeight + corner);
    const endless = rows.length === 1;
    const flat = Math.min(halfWidth - Math.abs(dx), endless ? halfWidth : halfHeight - Math.abs(dy));
    cells.cell[i] = row.first + piece;
    cells.inside[i] = outX > 0 && outY > 0 ? corner - Math.hypot(outX, outY) : flat;
    cells.right[i] = dx / halfWidth;
    cells.down[i] = endless ? 0 : dy / halfHeight;
  });
  return cells;
}

/** Eight-sided flags with a small square between every four; the squares come after all flags. `square`: half diagonal. */
export function octagons(tile: Tile, perSide: number, square: number, stray: number, seed: number): Cells {
  const { size, metres } = tile;
  const pitch = metres / perSide;
  const cells = emptyCells(size, perSide * perSide * 2);
  const strayX = tilingNoise(size, 9, seed, 3);
  const strayY = tilingNoise(size, 9, seed + 1, 3);
  tile.each((i, x, y) => {
    // a third aside, so that no joint lies on the picture's edge
    const px = (x + (strayX[i] as number) * stray + metres) / pitch + 0.3;
    const py = (y + (strayY[i] as number) * stray + metres) / pitch + 0.3;
    const index = (column: number, row: number): number => (row % perSide) * perSide + (column % perSide);
    const toCorner = [px - Math.round(px), py - Math.round(py)].map((d) => Math.abs(d) * pitch) as [number, number];
    const beyond = (toCorner[0] + toCorner[1] - square) * Math.SQRT1_2;
    const inSquare = beyond < 0;
    cells.cell[i] = inSquare
      ? perSide * perSide + index(Math.round(px), Math.round(py))
      : index(Math.floor(px), Math.floor(py));
    cells.inside[i] = inSquare ? -beyond : Math.min(toCorner[0], toCorner[1], beyond);
    const scale = inSquare ? (2 * pitch) / square : 2;
    cells.right[i] = (inSquare ? px - Math.round(px) : px - Math.floor(px) - 0.5) * scale;
    cells.down[i] = (inSquare ? py - Math.round(py) : py - Math.floor(py) - 0.5) * scale;
  });
  return cells;
}

function cuts(random: Rng, shares: readonly number[], uneven: number, metres: number): number[] {
  const parts = shares.map((share) => share * (1 + (random() - 0.5) * 1.4 * uneven));
  const total = parts.reduce((sum, part) => sum + part, 0);
  const edges = [0];
  for (const part of parts) edges.push((edges[edges.length - 1] as number) + (part / total) * metres);
  edges[edges.length - 1] = metres;
  return edges;
}

export interface CellPaint {
  /** Leaves out the cells for which it is false: for a second kind of stone in the same wall. */
  where?: (cell: number) => boolean;
  /** Dealt out like cards, so that no colour gathers in one place; repeat a ramp to see more of it. */
  ramps: readonly Ramp[];
  /** Light of the cells: the range from which each takes its own. */
  light: readonly [number, number];
  /** Metres: width of the joint on each side of the border, of the soft bevel beside it, and height of the top. */
  joint: number;
  bevel: number;
  rise: number;
  /** How far tops lean this way and that, as a share of the rise. */
  tilt: number;
  /** Strength of the brush marks within a cell. */
  marks: number;
  /** Marks run across the picture (0.2), are round (1) or run down (5). */
  grain: number;
  roughness: number;
}

/** Paints every cell as one piece of its own: own light, own lean, soft bevel. Joints stay as they are. */
export function paintCells(tile: Tile, cells: Cells, paint: CellPaint, seed: number): void {
  const random = mulberry32(seed);
  let hand: Ramp[] = [];
  const deal = (): Ramp => {
    if (hand.length === 0) hand = [...paint.ramps];
    return hand.splice(Math.floor(random() * hand.length), 1)[0] as Ramp;
  };
  const looks = Array.from({ length: cells.count }, () => ({
    ramp: deal(),
    light: between(random, ...paint.light),
    leanX: (random() - 0.5) * 2 * paint.tilt,
    leanY: (random() - 0.5) * 2 * paint.tilt,
    level: between(random, 1 - paint.tilt * 0.5, 1),
    shift: Math.floor(random() * tile.size),
  }));
  const marks = tilingNoise(tile.size, 14, seed + 3, 3, paint.grain);
  const broad = tilingNoise(tile.size, 5, seed + 4, 2);
  const colour = [0, 0, 0];
  for (let i = 0; i < cells.cell.length; i++) {
    const look = looks[cells.cell[i] as number] as (typeof looks)[number];
    if (paint.where && !paint.where(cells.cell[i] as number)) continue;
    const x = (i + look.shift) % tile.size;
    const y = (Math.floor(i / tile.size) + look.shift * 3) % tile.size;
    const mark = (marks[y * tile.size + x] as number) * paint.marks;
    const inside = (cells.inside[i] as number) - paint.joint + (broad[i] as number) * paint.joint * 0.6;
    const cover = smoothstep(0, 1.6 / tile.texelsPerMetre, inside);
    if (cover <= 0) continue;
    const rounding = clamp(inside / paint.bevel);
    const top = Math.sqrt(1 - (1 - rounding) ** 2);
    const lean = look.leanX * (cells.right[i] as number) + look.leanY * (cells.down[i] as number);
    const rim = smoothstep(0.15, 0.75, rounding) * smoothstep(1.5, 0.8, inside / paint.bevel);
    ramped(look.ramp, look.light + lean * 0.22 + mark * 0.3 + (top - 0.85) * 0.35 + rim * 0.07, colour);
    for (let channel = 0; channel < 3; channel++) {
      const under = tile.colour[i * 3 + channel] as number;
      tile.colour[i * 3 + channel] = under + ((colour[channel] as number) - under) * cover;
    }
    const height = paint.rise * (look.level * top + lean * 0.3 * top + mark * 0.12);
    tile.height[i] = (tile.height[i] as number) * (1 - cover) + height * cover;
    tile.roughness[i] = (tile.roughness[i] as number) * (1 - cover) + (paint.roughness - mark * 0.08) * cover;
  }
}
