/** The stone platform of an arena, with its parapets, piers and stairs. */
import { ARENA_PLATFORM, type ArenaPlatform, type ArenaStair } from "#shared/layout/arena-platform";
import type { Rect } from "#shared/protocol/words";
import type { KitPoint } from "#world/props/kits/kit-pose";
import { cross, dot, normalize, subtract } from "#world/props/kits/vectors";
import { type AtlasGeometry, emptyAtlasGeometry, POST_ATLAS, POST_TEXEL_SCALE, stoneAtlasQuad } from "./gate-posts";

/** Metres. */
const PARAPET_DIMS = { coping: 0.12, copingOut: 0.06, pierCap: 0.16, pierCapOut: 0.08, cheekRise: 0.45 } as const;
/** Longest edge of a face: a longer one would not fit into its atlas region. */
const BLOCK_TILE_SIZE = 3.4;
const UP: KitPoint = [0, 1, 0];

type Corners = readonly [KitPoint, KitPoint, KitPoint, KitPoint];

export function BlockMesher({ body, height, parapets, piers, stairs }: ArenaPlatform): AtlasGeometry {
  const mesher = new AtlasMeshBuilder();
  mesher.box(body, 0, height, "xXzZt");
  const capped = (block: Rect, foot: number, top: number, cap: number, out: number): void => {
    mesher.box(block, foot, top - cap, "xXzZ");
    mesher.box(growRect(block, out), top - cap, top, "xXzZtb");
  };
  const { coping, copingOut, pierCap, pierCapOut } = PARAPET_DIMS;
  for (const parapet of parapets) capped(parapet, height, height + ARENA_PLATFORM.parapetHeight, coping, copingOut);
  for (const pier of piers) capped(pier, 0, height + ARENA_PLATFORM.pierHeight, pierCap, pierCapOut);
  for (const stair of stairs) buildArenaStairs(mesher, stair, height);
  return mesher.geometry;
}

class AtlasMeshBuilder {
  readonly geometry = emptyAtlasGeometry();
  private faces = 0;

  /** Seen from where `wanted` points. Each face shows another part of the stone, so that no pattern shows. */
  face(corners: Corners, wanted: KitPoint): void {
    const [a, b, c, d] = corners;
    let normal = normalize(cross(subtract(b, a), subtract(c, a)));
    let seen = corners;
    if (dot(normal, wanted) < 0) {
      seen = [a, d, c, b];
      normal = [-normal[0], -normal[1], -normal[2]];
    }
    const across = Math.abs(normal[1]) > 0.999 ? ([1, 0, 0] as const) : normalize(cross(UP, normal));
    const along = cross(normal, across);
    const rights = seen.map((corner) => dot(corner, across));
    const ups = seen.map((corner) => dot(corner, along));
    const [right, up] = [Math.min(...rights), Math.min(...ups)];
    const width = (Math.max(...rights) - right) * POST_TEXEL_SCALE;
    const height = (Math.max(...ups) - up) * POST_TEXEL_SCALE;
    this.faces++;
    const { u0, u1, v0, v1 } = POST_ATLAS;
    const u = u0 + ((this.faces * 0.371) % 1) * Math.max(0, u1 - u0 - height);
    const v = v0 + ((this.faces * 0.618) % 1) * Math.max(0, v1 - v0 - width);
    const uv = (k: number): [number, number] => [
      u + (ups[k]! - up) * POST_TEXEL_SCALE,
      v + (rights[k]! - right) * POST_TEXEL_SCALE,
    ];
    stoneAtlasQuad(this.geometry, seen, [uv(0), uv(1), uv(2), uv(3)]);
  }

  /** A rectangle from a corner along two edges, in tiles. */
  rect(corner: KitPoint, a: KitPoint, b: KitPoint, normal: KitPoint): void {
    const columns = Math.max(1, Math.ceil(Math.hypot(...a) / BLOCK_TILE_SIZE));
    const rows = Math.max(1, Math.ceil(Math.hypot(...b) / BLOCK_TILE_SIZE));
    const at = (i: number, j: number): KitPoint => [
      corner[0] + (a[0] * i) / columns + (b[0] * j) / rows,
      corner[1] + (a[1] * i) / columns + (b[1] * j) / rows,
      corner[2] + (a[2] * i) / columns + (b[2] * j) / rows,
    ];
    for (let i = 0; i < columns; i++) {
      for (let j = 0; j < rows; j++) this.face([at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)], normal);
    }
  }

  /** `sides`: x and z for the low ones, X and Z for the high ones, t and b for top and bottom. */
  box({ x1, z1, x2, z2 }: Rect, y0: number, y1: number, sides: string): void {
    const wide: KitPoint = [x2 - x1, 0, 0];
    const deep: KitPoint = [0, 0, z2 - z1];
    const tall: KitPoint = [0, y1 - y0, 0];
    if (sides.includes("x")) this.rect([x1, y0, z1], deep, tall, [-1, 0, 0]);
    if (sides.includes("X")) this.rect([x2, y0, z1], deep, tall, [1, 0, 0]);
    if (sides.includes("z")) this.rect([x1, y0, z1], wide, tall, [0, 0, -1]);
    if (sides.includes("Z")) this.rect([x1, y0, z2], wide, tall, [0, 0, 1]);
    if (sides.includes("t")) this.rect([x1, y1, z1], wide, deep, UP);
    if (sides.includes("b")) this.rect([x1, y0, z1], wide, deep, [0, -1, 0]);
  }
}

function buildArenaStairs(mesher: AtlasMeshBuilder, { x1, z1, x2, z2, dx, dz }: ArenaStair, height: number): void {
  const { stairRun: run, steps, cheek, parapetHeight } = ARENA_PLATFORM;
  const [tread, rise] = [run / steps, height / steps];
  const width = dx === 0 ? x2 - x1 : z2 - z1;
  // a place on the stair: metres climbed along it, metres across, height
  const [footX, footZ] = [dx < 0 ? x2 : x1, dz < 0 ? z2 : z1];
  const [acrossX, acrossZ] = dx === 0 ? [1, 0] : [0, 1];
  const at = (e: number, s: number, y: number): KitPoint => [
    footX + dx * e + acrossX * s,
    y,
    footZ + dz * e + acrossZ * s,
  ];
  const down: KitPoint = [-dx, 0, -dz];
  const breadth: KitPoint = [acrossX * width, 0, acrossZ * width];
  for (let k = 0; k < steps; k++) {
    const from = (k + 0.5) * tread;
    const deep = Math.min(run, from + tread) - from;
    mesher.rect(at(from, 0, k * rise), breadth, [0, rise, 0], down);
    mesher.rect(at(from, 0, (k + 1) * rise), breadth, [dx * deep, 0, dz * deep], UP);
  }

  const [low, high] = [PARAPET_DIMS.cheekRise, height + parapetHeight];
  for (const side of [-1, 1]) {
    const inner = side < 0 ? 0 : width;
    const outer = inner + side * cheek;
    const outward: KitPoint = [acrossX * side, 0, acrossZ * side];
    const inward: KitPoint = [-acrossX * side, 0, -acrossZ * side];
    for (const [s, normal] of [
      [outer, outward],
      [inner, inward],
    ] as const) {
      mesher.face([at(0, s, 0), at(run, s, 0), at(run, s, high), at(0, s, low)], normal);
    }
    mesher.face([at(0, inner, low), at(0, outer, low), at(run, outer, high), at(run, inner, high)], UP);
    mesher.face([at(0, inner, 0), at(0, outer, 0), at(0, outer, low), at(0, inner, low)], down);
  }
}

function growRect({ x1, z1, x2, z2 }: Rect, metres: number): Rect {
  return { x1: x1 - metres, z1: z1 - metres, x2: x2 + metres, z2: z2 + metres };
}
