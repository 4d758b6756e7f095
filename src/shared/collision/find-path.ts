/**
 * A* search for a way around the obstacles: for click-to-walk, travel and the chase of a monster. It looks only at
 * square cells around start and goal, and asks whether one is free when it gets there.
 */

import type { Point } from "#shared/protocol/words";
import type { ColliderGrid } from "./collider-grid";
import { hasLineOfSight, isCircleBlocked } from "./movement";
import { OpenList } from "./open-list";

export interface PathOptions {
  /** Half the map's side. */
  bound: number;
  /** Side of a search cell, metres. */
  cell?: number;
  /** Metres searched around start and goal. */
  pad?: number;
  /** Cells visited before the search gives up. */
  maxNodes?: number;
  /** Of the moving circle. */
  radius?: number;
}

/** How far a blocked goal may move, metres. */
const PATH_SNAP_RADIUS = 3;

/** The points to walk through, without the start; the last is the goal, or the free place nearest to it. */
export function findPath(grid: ColliderGrid, from: Point, to: Point, options: PathOptions): Point[] | null {
  const { bound, cell = 1, pad = 16, maxNodes = 6000, radius = 0.5 } = options;
  const area = new SearchArea(grid, from, to, { bound, cell, pad, radius });
  const goal = isCircleBlocked(to.x, to.z, radius, grid) ? area.freePlaceNear(to) : { x: to.x, z: to.z };
  if (!goal) return null;
  if (hasLineOfSight(grid, from, goal, radius)) return [goal];
  const cells = searchCells(area, from, goal, maxNodes);
  if (!cells) return null;
  const route = [from, ...cells.map((index) => area.centre(index)), goal];
  return shortened(route, grid, radius);
}

/** Cell (col, row) has the index row × cols + col. */
class SearchArea {
  readonly cols: number;
  readonly rows: number;
  readonly cell: number;
  private readonly left: number;
  private readonly near: number;
  private readonly radius: number;
  /** 0 not asked yet, 1 free, 2 blocked. */
  private readonly walkable: Uint8Array;

  constructor(
    private readonly grid: ColliderGrid,
    from: Point,
    to: Point,
    { bound, cell, pad, radius }: Required<Omit<PathOptions, "maxNodes">>,
  ) {
    const within = (v: number) => Math.min(Math.max(v, -bound), bound);
    this.left = within(Math.min(from.x, to.x) - pad);
    this.near = within(Math.min(from.z, to.z) - pad);
    this.cols = Math.max(1, Math.ceil((within(Math.max(from.x, to.x) + pad) - this.left) / cell));
    this.rows = Math.max(1, Math.ceil((within(Math.max(from.z, to.z) + pad) - this.near) / cell));
    this.cell = cell;
    this.radius = radius;
    this.walkable = new Uint8Array(this.cols * this.rows);
  }

  col(x: number): number {
    return Math.min(Math.max(Math.floor((x - this.left) / this.cell), 0), this.cols - 1);
  }

  row(z: number): number {
    return Math.min(Math.max(Math.floor((z - this.near) / this.cell), 0), this.rows - 1);
  }

  centre(index: number): Point {
    const col = index % this.cols;
    const row = (index - col) / this.cols;
    return { x: this.left + (col + 0.5) * this.cell, z: this.near + (row + 0.5) * this.cell };
  }

  isFree(col: number, row: number): boolean {
    if (col < 0 || row < 0 || col >= this.cols || row >= this.rows) return false;
    const index = row * this.cols + col;
    if (this.walkable[index] === 0) {
      const x = this.left + (col + 0.5) * this.cell;
      const z = this.near + (row + 0.5) * this.cell;
      this.walkable[index] = isCircleBlocked(x, z, this.radius, this.grid) ? 2 : 1;
    }
    return this.walkable[index] === 1;
  }

  freePlaceNear(goal: Point): Point | null {
    const reach = Math.ceil(PATH_SNAP_RADIUS / this.cell) + 1;
    const goalCol = this.col(goal.x);
    const goalRow = this.row(goal.z);
    let nearest: Point | null = null;
    let least = Infinity;
    for (let col = goalCol - reach; col <= goalCol + reach; col++) {
      for (let row = goalRow - reach; row <= goalRow + reach; row++) {
        if (!this.isFree(col, row)) continue;
        const place = this.centre(row * this.cols + col);
        const distance = Math.sqrt((place.x - goal.x) ** 2 + (place.z - goal.z) ** 2);
        if (distance > PATH_SNAP_RADIUS || distance >= least) continue;
        nearest = place;
        least = distance;
      }
    }
    return nearest;
  }
}

/** The cells between those of start and goal, in walking order. */
function searchCells(area: SearchArea, from: Point, to: Point, maxNodes: number): number[] | null {
  const { cols, rows, cell } = area;
  const targetCol = area.col(to.x);
  const targetRow = area.row(to.z);
  const start = area.row(from.z) * cols + area.col(from.x);
  const target = targetRow * cols + targetCol;
  const cost = new Float32Array(cols * rows).fill(Infinity);
  const parent = new Int32Array(cols * rows).fill(-1);
  const closed = new Uint8Array(cols * rows);
  const open = new OpenList();

  const distanceLeft = (col: number, row: number) => {
    const a = Math.abs(col - targetCol);
    const b = Math.abs(row - targetRow);
    return (a + b + (Math.SQRT2 - 2) * Math.min(a, b)) * cell;
  };

  cost[start] = 0;
  open.push(distanceLeft(area.col(from.x), area.row(from.z)), start);
  for (let visited = 0; !open.isEmpty && visited < maxNodes; ) {
    const current = open.pop();
    if (closed[current]) continue;
    closed[current] = 1;
    if (current === target) return cellsBetween(parent, start, target);
    visited++;
    const col = current % cols;
    const row = (current - col) / cols;
    for (let dc = -1; dc <= 1; dc++) {
      for (let dr = -1; dr <= 1; dr++) {
        const nextCol = col + dc;
        const nextRow = row + dr;
        if (nextCol < 0 || nextRow < 0 || nextCol >= cols || nextRow >= rows) continue;
        const next = nextRow * cols + nextCol;
        if (closed[next] || (next !== target && !area.isFree(nextCol, nextRow))) continue;
        const isDiagonal = dc !== 0 && dr !== 0;
        if (isDiagonal && !(area.isFree(nextCol, row) && area.isFree(col, nextRow))) continue; // cuts no corner
        const nextCost = cost[current]! + (isDiagonal ? Math.SQRT2 * cell : cell);
        if (nextCost >= cost[next]!) continue;
        cost[next] = nextCost;
        parent[next] = current;
        open.push(nextCost + distanceLeft(nextCol, nextRow), next);
      }
    }
  }
  return null;
}

function cellsBetween(parent: Int32Array, start: number, target: number): number[] {
  const cells: number[] = [];
  if (start === target) return cells;
  for (let index = parent[target]!; index !== start; index = parent[index]!) cells.push(index);
  return cells.reverse();
}

/** Leaves out every point that can be passed by in a straight line. */
function shortened(route: readonly Point[], grid: ColliderGrid, radius: number): Point[] {
  const kept: Point[] = [];
  const last = route.length - 1;
  for (let at = 0; at < last; ) {
    let next = last;
    while (next > at + 1 && !hasLineOfSight(grid, route[at]!, route[next]!, radius)) next--;
    kept.push(route[next]!);
    at = next;
  }
  return kept;
}
