/**
 * Shapes that lie on the ground: roads, plazas, patches of other soil. They are drawn flat, then cut along the
 * triangles of the terrain and laid onto it, so that a lift of two centimetres is enough to keep them visible.
 */

import { normRect } from "#shared/layout/zones";
import type { Rect } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { sampleTerrainGrid, type TerrainGrid, terrainNormal } from "#shared/terrain/terrain-sample";

/** `uvs`: world position / tile. `uvs2`: edge (0 and 1 at the rims, 0.5 inside), then 0. */
export interface FlatMeshData {
  positions: number[];
  normals: number[];
  uvs: number[];
  uvs2: number[];
  indices: number[];
}

export function emptyMeshData(): FlatMeshData {
  return { positions: [], normals: [], uvs: [], uvs2: [], indices: [] };
}

export function pushFlatVertex(mesh: FlatMeshData, x: number, y: number, z: number, tile: number, edge: number): void {
  mesh.positions.push(x, y, z);
  mesh.normals.push(0, 1, 0);
  mesh.uvs.push(x / tile, z / tile);
  mesh.uvs2.push(edge, 0);
}

/** Turns every triangle so that it is seen from above. */
export function fixWinding(mesh: FlatMeshData): FlatMeshData {
  const { positions, indices } = mesh;
  for (let i = 0; i < indices.length; i += 3) {
    const [a, b, c] = [indices[i]! * 3, indices[i + 1]! * 3, indices[i + 2]! * 3];
    const [ax, az] = [positions[a]!, positions[a + 2]!];
    const turn = (positions[b]! - ax) * (positions[c + 2]! - az) - (positions[b + 2]! - az) * (positions[c]! - ax);
    if (turn < 0) [indices[i + 1], indices[i + 2]] = [indices[i + 2]!, indices[i + 1]!];
  }
  return mesh;
}

export function mergeMeshData(pieces: readonly FlatMeshData[]): FlatMeshData {
  const merged = emptyMeshData();
  for (const piece of pieces) {
    const first = merged.positions.length / 3;
    for (const key of ["positions", "normals", "uvs", "uvs2"] as const) {
      for (const value of piece[key]) merged[key].push(value);
    }
    for (const index of piece.indices) merged.indices.push(first + index);
  }
  return merged;
}

/** A straight strip from a to b, such as a road. */
export function stripMesh(
  ax: number,
  az: number,
  bx: number,
  bz: number,
  width: number,
  y: number,
  tile: number,
): FlatMeshData {
  const length = Math.hypot(bx - ax, bz - az) || 1;
  const sideX = (-(bz - az) / length) * (width / 2);
  const sideZ = ((bx - ax) / length) * (width / 2);
  const mesh = emptyMeshData();
  pushFlatVertex(mesh, ax + sideX, y, az + sideZ, tile, 0);
  pushFlatVertex(mesh, ax - sideX, y, az - sideZ, tile, 1);
  pushFlatVertex(mesh, bx + sideX, y, bz + sideZ, tile, 0);
  pushFlatVertex(mesh, bx - sideX, y, bz - sideZ, tile, 1);
  mesh.indices.push(0, 1, 2, 1, 3, 2);
  return fixWinding(mesh);
}

/** A rectangle whose rim fades out over `bevel` metres, at most to its middle. */
export function bevelRectDecal(rect: Rect, y: number, tile: number, bevel: number): FlatMeshData {
  const { x1, z1, x2, z2 } = normRect(rect);
  const rim = Math.max(0, Math.min(bevel, (x2 - x1) / 2, (z2 - z1) / 2));
  const mesh = emptyMeshData();
  for (const [inset, edge] of [
    [0, 0],
    [rim, 0.5],
  ] as const) {
    pushFlatVertex(mesh, x1 + inset, y, z1 + inset, tile, edge);
    pushFlatVertex(mesh, x2 - inset, y, z1 + inset, tile, edge);
    pushFlatVertex(mesh, x2 - inset, y, z2 - inset, tile, edge);
    pushFlatVertex(mesh, x1 + inset, y, z2 - inset, tile, edge);
  }
  mesh.indices.push(4, 5, 6, 4, 6, 7);
  for (let side = 0; side < 4; side++) {
    const next = (side + 1) % 4;
    mesh.indices.push(side, next, next + 4, side, next + 4, side + 4);
  }
  return fixWinding(mesh);
}

/** A round patch with a wobbling rim. */
export function blobDecal(
  x: number,
  z: number,
  radius: number,
  y: number,
  tile: number,
  seed: number,
  segments = 14,
): FlatMeshData {
  const random = mulberry32(seed);
  const waves = [2, 3, 4, 5].map((frequency) => {
    const size = random() * 0.18;
    return { frequency, size, phase: random() * Math.PI * 2 };
  });
  const mesh = emptyMeshData();
  pushFlatVertex(mesh, x, y, z, tile, 0.5);
  for (let i = 0; i < segments; i++) {
    const angle = (i / segments) * Math.PI * 2;
    let reach = 0.95;
    for (const wave of waves) reach += wave.size * Math.sin(angle * wave.frequency + wave.phase);
    for (const [part, edge] of [
      [0.55, 0.5],
      [1, 0],
    ] as const) {
      const r = radius * reach * part;
      pushFlatVertex(mesh, x + Math.cos(angle) * r, y, z + Math.sin(angle) * r, tile, edge);
    }
    const here = 1 + 2 * i;
    const next = 1 + 2 * ((i + 1) % segments);
    mesh.indices.push(0, here, next, here, here + 1, next + 1, here, next + 1, next);
  }
  return fixWinding(mesh);
}

/** The ground of a boss: a bevelled rectangle with tongues of the same soil that run out of it. */
export function bossGroundDecals(boss: Rect, y: number, tile: number): FlatMeshData[] {
  const { x1, z1, x2, z2 } = normRect(boss);
  const [width, depth] = [x2 - x1, z2 - z1];
  const random = mulberry32(Math.round(width * 31 + depth * 7));
  const radius = Math.min(width, depth) * 0.2;
  const tongues = Array.from({ length: 12 }, (_, i) => {
    const along = ((i % 3) + 0.5) / 3;
    const [x, z] = [
      [x1 + along * width, z1],
      [x2, z1 + along * depth],
      [x2 - along * width, z2],
      [x1, z2 - along * depth],
    ][Math.floor(i / 3)] as [number, number];
    return blobDecal(x, z, radius * (0.7 + 0.5 * random()), y, tile, 4100 + i);
  });
  return [bevelRectDecal(boss, y, tile, 1.5), ...tongues];
}

/** x, y, z, u, v, edge. */
type DrapedVertex = readonly [number, number, number, number, number, number];
type LineValue = (vertex: DrapedVertex) => number;

/** The same shape cut along the terrain's triangles and laid onto it; unchanged on flat maps. */
export function drapeOnTerrain(flat: FlatMeshData, grid: TerrainGrid | null, lift: number): FlatMeshData {
  if (!grid) return flat;
  const column: LineValue = (v) => (v[0] - grid.x0) / grid.step;
  const row: LineValue = (v) => (v[2] - grid.z0) / grid.step;
  const diagonal: LineValue = (v) => (v[0] - grid.x0 - v[2] + grid.z0) / grid.step;
  const cloth = new Cloth(grid, lift);
  for (let i = 0; i < flat.indices.length; i += 3) {
    let pieces: DrapedVertex[][] = [flat.indices.slice(i, i + 3).map((index) => vertexOf(flat, index))];
    for (const lines of [column, row, diagonal]) {
      const cut: DrapedVertex[][] = [];
      for (const piece of pieces) cutAtWholes(piece, lines, cut);
      pieces = cut;
    }
    for (const piece of pieces) cloth.add(piece);
  }
  return cloth.mesh;
}

function vertexOf(mesh: FlatMeshData, index: number): DrapedVertex {
  const { positions, uvs, uvs2 } = mesh;
  return [
    positions[index * 3]!,
    positions[index * 3 + 1]!,
    positions[index * 3 + 2]!,
    uvs[index * 2]!,
    uvs[index * 2 + 1]!,
    uvs2[index * 2]!,
  ];
}

/** Collects the pieces; neighbours share their vertices. */
class Cloth {
  readonly mesh = emptyMeshData();
  private readonly indexOf = new Map<number, number>();

  constructor(
    private readonly grid: TerrainGrid,
    private readonly lift: number,
  ) {}

  add(piece: readonly DrapedVertex[]): void {
    const first = this.vertex(piece[0]!);
    let before = this.vertex(piece[1]!);
    for (let i = 2; i < piece.length; i++) {
      const here = this.vertex(piece[i]!);
      if (first !== before && before !== here && here !== first) this.mesh.indices.push(first, before, here);
      before = here;
    }
  }

  private vertex([x, y, z, u, v, edge]: DrapedVertex): number {
    // to the millimetre, and to the hundredth of a rim
    const key =
      (Math.round((x + 2048) * 1024) * 2 ** 22 + Math.round((z + 2048) * 1024)) * 128 + Math.round(edge * 100);
    const known = this.indexOf.get(key);
    if (known !== undefined) return known;
    const { mesh, grid, lift } = this;
    const index = mesh.positions.length / 3;
    this.indexOf.set(key, index);
    const normal = terrainNormal(grid, x, z);
    mesh.positions.push(x, sampleTerrainGrid(grid, x, z) + y + lift, z);
    mesh.normals.push(normal.x, normal.y, normal.z);
    mesh.uvs.push(u, v);
    mesh.uvs2.push(edge, 0);
    return index;
  }
}

/** Cuts a polygon wherever `value` passes a whole number, and adds the pieces to `out`. */
function cutAtWholes(polygon: DrapedVertex[], value: LineValue, out: DrapedVertex[][]): void {
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const vertex of polygon) {
    const at = value(vertex);
    if (at < low) low = at;
    if (at > high) high = at;
  }
  let rest = polygon;
  for (let line = Math.floor(low) + 1; line < high && rest.length >= 3; line++) {
    const lower: DrapedVertex[] = [];
    const upper: DrapedVertex[] = [];
    let from = rest[rest.length - 1]!;
    let before = value(from) - line;
    for (const to of rest) {
      const after = value(to) - line;
      if ((before < 0 && after > 0) || (before > 0 && after < 0)) {
        const crossing = between(from, to, before / (before - after));
        lower.push(crossing);
        upper.push(crossing);
      }
      if (after <= 0) lower.push(to);
      if (after >= 0) upper.push(to);
      from = to;
      before = after;
    }
    if (lower.length >= 3) out.push(lower);
    rest = upper;
  }
  if (rest.length >= 3) out.push(rest);
}

function between(a: DrapedVertex, b: DrapedVertex, t: number): DrapedVertex {
  return [
    a[0] + (b[0] - a[0]) * t,
    a[1] + (b[1] - a[1]) * t,
    a[2] + (b[2] - a[2]) * t,
    a[3] + (b[3] - a[3]) * t,
    a[4] + (b[4] - a[4]) * t,
    a[5] + (b[5] - a[5]) * t,
  ];
}
