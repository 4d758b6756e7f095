/** Stone posts at the town's gates. Like the arena they are mapped to one region of a stone atlas. */
import type { GatePost } from "#shared/layout/map-layout";
import type { KitPoint } from "#world/props/kits/kit-pose";
import { cross, normalize, subtract } from "#world/props/kits/vectors";

/** Heights in metres, and how far plinth and cap stand out. */
export const GATEPOST_SIZE = {
  plinth: 0.35,
  shaft: 3.45,
  cap: 3.8,
  apex: 4.15,
  plinthOut: 0.09,
  capOut: 0.16,
} as const;

export const POST_ATLAS = { u0: 0.012, u1: 0.388, v0: 0.36, v1: 0.985 } as const;
/** Share of the atlas for a metre: a post's shaft is as high as the region is wide. */
export const POST_TEXEL_SCALE = (POST_ATLAS.u1 - POST_ATLAS.u0) / GATEPOST_SIZE.shaft;

/** Each side shows other stones. */
const POST_FACE_ROWS = [0, 0.145, 0.29, 0.435] as const;
const POST_FACE_CENTRE = 0.85;
const TIP = 0.12;

export interface AtlasGeometry {
  positions: number[];
  normals: number[];
  uvs: number[];
  indices: number[];
}

type Quad<T> = readonly [T, T, T, T];

export function emptyAtlasGeometry(): AtlasGeometry {
  return { positions: [], normals: [], uvs: [], indices: [] };
}

/** The winding order of the corners chooses the visible side. */
export function stoneAtlasQuad(
  geometry: AtlasGeometry,
  corners: Quad<KitPoint>,
  uvs: Quad<readonly [u: number, v: number]>,
): void {
  const [a, b, c] = corners;
  const normal = normalize(cross(subtract(b, a), subtract(c, a)));
  const first = geometry.positions.length / 3;
  for (const corner of corners) {
    geometry.positions.push(...corner);
    geometry.normals.push(...normal);
  }
  geometry.uvs.push(...uvs.flat());
  geometry.indices.push(first, first + 2, first + 1, first, first + 3, first + 2);
}

export function buildGatePosts(posts: readonly GatePost[]): AtlasGeometry {
  const geometry = emptyAtlasGeometry();
  const { plinth, shaft, cap, apex, plinthOut, capOut } = GATEPOST_SIZE;
  const { u0 } = POST_ATLAS;
  for (const { x, z, size } of posts) {
    const half = size / 2;
    const [wide, wider] = [half + plinthOut, half + capOut];
    const section = (r0: number, y0: number, r1: number, y1: number, metres: number): void =>
      postSection(geometry, x, z, r0, y0, r1, y1, u0 + metres * POST_TEXEL_SCALE);
    section(wide, 0, wide, plinth, 0);
    postCap(geometry, x, z, wide, plinth, true);
    section(half, plinth, half, shaft, plinth);
    postCap(geometry, x, z, wider, shaft, false);
    section(wider, shaft, wider, cap, 0.4);
    section(wider, cap, TIP, apex, 1.2);
    postCap(geometry, x, z, TIP, apex, true);
  }
  return geometry;
}

/** Four sides, from a half width and height to others. */
function postSection(
  geometry: AtlasGeometry,
  x: number,
  z: number,
  r0: number,
  y0: number,
  r1: number,
  y1: number,
  u: number,
): void {
  const slant = Math.hypot(y1 - y0, r1 - r0) * POST_TEXEL_SCALE;
  for (const [k, row] of POST_FACE_ROWS.entries()) {
    const [outX, outZ] = [[1, 0, -1, 0][k]!, [0, 1, 0, -1][k]!];
    const corner = (r: number, side: number, y: number): KitPoint => [
      x + outX * r + outZ * side * r,
      y,
      z + outZ * r - outX * side * r,
    ];
    const middle = POST_ATLAS.v0 + row + POST_FACE_CENTRE * POST_TEXEL_SCALE;
    const across = (r: number, side: number): number => middle + side * r * POST_TEXEL_SCALE;
    stoneAtlasQuad(
      geometry,
      [corner(r0, -1, y0), corner(r0, 1, y0), corner(r1, 1, y1), corner(r1, -1, y1)],
      [
        [u, across(r0, -1)],
        [u, across(r0, 1)],
        [u + slant, across(r1, 1)],
        [u + slant, across(r1, -1)],
      ],
    );
  }
}

function postCap(geometry: AtlasGeometry, x: number, z: number, r: number, y: number, up: boolean): void {
  const rim = [
    [x - r, z - r],
    [x + r, z - r],
    [x + r, z + r],
    [x - r, z + r],
  ] as const;
  const order = up ? ([0, 3, 2, 1] as const) : ([0, 1, 2, 3] as const);
  const corners = order.map((i): KitPoint => [rim[i][0], y, rim[i][1]]) as unknown as Quad<KitPoint>;
  const uvs = corners.map(([cx, , cz]) => [
    POST_ATLAS.u0 + (cx - x + r) * POST_TEXEL_SCALE,
    POST_ATLAS.v0 + (cz - z + r) * POST_TEXEL_SCALE,
  ]) as unknown as Quad<readonly [number, number]>;
  stoneAtlasQuad(geometry, corners, uvs);
}
