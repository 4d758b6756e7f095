/** All small things of a square of land as one mesh. */
import { clamp } from "#shared/clamp";
import type { AtlasRect } from "./cover-atlas";
import {
  COVER_SHAPE_VARIANTS,
  flatCoverQuad,
  isSolid,
  type PieceTemplate,
  solidTemplate,
  tuftTemplate,
} from "./cover-pieces";
import type { CoverPlacement } from "./cover-placement";
import type { CoverPiece, CoverSet } from "./ground-cover-sets";

/**
 * `uvs2`: the piece's place on the ground, for its fading. Alpha of `colors`: 1 stands still in the wind, 0 sways most.
 */
export interface CoverGeometry {
  positions: number[];
  normals: number[];
  uvs: number[];
  uvs2: number[];
  colors: number[];
  indices: number[];
}

/** Metres above the ground, different for each piece: overlapping leaves would cause z-fighting. */
const FLAT_COVER_LIFT = { low: 0.013, high: 0.027 };
/** Share of a photo that a stone shows. */
const WINDOW = 0.55;
const templates = new Map<string, PieceTemplate>();

export function buildCoverGeometry(
  set: CoverSet,
  rects: ReadonlyMap<string, AtlasRect>,
  placements: readonly CoverPlacement[],
  height: ((x: number, z: number) => number) | null,
): CoverGeometry {
  const geometry: CoverGeometry = { positions: [], normals: [], uvs: [], uvs2: [], colors: [], indices: [] };
  for (const placement of placements) {
    const piece = set.pieces[placement.piece]!;
    const rect = rects.get(piece.sprite);
    if (rect) addPiece(geometry, piece, templateOf(piece, rect, placement), rect, placement, height);
  }
  return geometry;
}

function templateOf({ shape, sway = false }: CoverPiece, { aspect }: AtlasRect, { r1 }: CoverPlacement): PieceTemplate {
  const variant = Math.floor(r1 * COVER_SHAPE_VARIANTS);
  const key = isSolid(shape) ? `${shape}${variant}` : `${shape}${aspect.toFixed(2)}${sway}`;
  let template = templates.get(key);
  if (!template) {
    if (isSolid(shape)) template = solidTemplate(shape, variant);
    else template = shape === "tuft" ? tuftTemplate(aspect, sway) : flatCoverQuad();
    templates.set(key, template);
  }
  return template;
}

function addPiece(
  geometry: CoverGeometry,
  { shape, tint = [1, 1, 1], cap }: CoverPiece,
  template: PieceTemplate,
  rect: AtlasRect,
  { x, z, size, yaw, r1, r2, r3 }: CoverPlacement,
  height: ((x: number, z: number) => number) | null,
): void {
  const solid = isSolid(shape);
  const [share, uOffset, vOffset] = solid ? [WINDOW, (1 - WINDOW) * r2, (1 - WINDOW) * r3] : [1, 0, 0];
  const tilt = shape === "slab" ? (r2 - 0.5) * 0.3 : shape === "shard" ? (r2 - 0.3) * 0.7 : 0;
  const tall = shape === "slab" ? size * (0.1 + 0.12 * r3) : shape === "rock" ? size * (0.85 + 0.4 * r3) : size;
  const lift = shape === "flat" ? FLAT_COVER_LIFT.low + r2 * (FLAT_COVER_LIFT.high - FLAT_COVER_LIFT.low) : 0;
  const brightness = 0.86 + 0.28 * r1;
  const [cosTilt, sinTilt, cosYaw, sinYaw] = [Math.cos(tilt), Math.sin(tilt), Math.cos(yaw), Math.sin(yaw)];
  const first = geometry.positions.length / 3;
  for (let i = 0; i < template.shade.length; i++) {
    const at = (list: readonly number[], scaleX: number, scaleY: number): readonly [number, number, number] => {
      const [px, py, pz] = [list[i * 3]! * scaleX, list[i * 3 + 1]! * scaleY, list[i * 3 + 2]! * scaleX];
      const [y, forward] = [py * cosTilt - pz * sinTilt, py * sinTilt + pz * cosTilt];
      return [px * cosYaw + forward * sinYaw, y, -px * sinYaw + forward * cosYaw];
    };
    const [px, py, pz] = at(template.positions, size, tall);
    const normal = at(template.normals, 1, 1);
    geometry.positions.push(x + px, lift + py + (height?.(x + px, z + pz) ?? 0), z + pz);
    geometry.normals.push(...normal);
    const u = clamp(uOffset + template.uvs[i * 2]! * share, 0.005, 0.995);
    const v = clamp(vOffset + template.uvs[i * 2 + 1]! * share, 0.005, 0.995);
    geometry.uvs.push(rect.u0 + (rect.u1 - rect.u0) * u, rect.v0 + (rect.v1 - rect.v0) * v);
    geometry.uvs2.push(x, z);
    const capped = solid && cap ? clamp((normal[1] - 0.35) / 0.4, 0, 1) : 0;
    for (let c = 0; c < 3; c++) {
      const color = tint[c]! + ((cap?.[c] ?? 0) - tint[c]!) * capped;
      geometry.colors.push(template.shade[i]! * brightness * color);
    }
    geometry.colors.push(template.sway[i]!);
  }
  for (const index of template.indices) geometry.indices.push(first + index);
}
