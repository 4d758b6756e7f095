/** How far each kind of prop is drawn, what throws shadows, and what of it sways. */

import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Quality } from "#shared/protocol/words";
import { swayWeight } from "#world/materials/attach-plugins";

export type PropCategory = "dressing" | "clutter";

/** Metres from which the coarse model is drawn (`low`), or nothing at all, by category. */
export const PROP_LOD: Readonly<Record<Quality, { low: number | null } & Record<PropCategory, number>>> = {
  low: { low: null, dressing: 42, clutter: 60 },
  high: { low: 38, dressing: 62, clutter: 80 },
  ultra: { low: 58, dressing: 85, clutter: 110 },
};

/** Null: seen from everywhere. */
export function propCategory(key: string): PropCategory | null {
  if (/^(ph\/)?(fern|flowers|bush)/.test(key)) return "dressing";
  return /^(ph\/)?(bucket|basket|lantern|crate|barrel|table|log)/.test(key) ? "clutter" : null;
}

export function propCastsShadow(key: string, material: string): boolean {
  if (propCategory(key) === "dressing" || /^ph\/(bucket|basket|lantern|table|log)/.test(key)) return false;
  return key.startsWith("ph/tree_fir") || !/_branches(_legacy)?$/.test(material);
}

/** Writes the sway into the alpha of the vertex colours. `height`: metres of a vertex above the prop's foot. */
export function writeSwayWeights(mesh: Mesh, propHeight: number, height: (vertex: number) => number): void {
  const vertices = mesh.getTotalVertices();
  const known = mesh.getVerticesData(VertexBuffer.ColorKind);
  const colors = known?.length === vertices * 4 ? Float32Array.from(known) : new Float32Array(vertices * 4).fill(1);
  for (let i = 0; i < vertices; i++) colors[i * 4 + 3] = swayWeight(height(i), propHeight);
  mesh.setVerticesData(VertexBuffer.ColorKind, colors);
  mesh.hasVertexAlpha = false; // else alpha would make the swaying parts transparent
}

/** Leaves are painted dark, for the light that shines through them. */
export function brightenLeafCards(material: Material, low = false): void {
  if (!(material instanceof PBRMaterial) || !material.name.startsWith("leafcards_")) return;
  const k = low ? 1.15 : 1;
  material.albedoColor.set(1.3 * k, 1.35 * k, 1.2 * k);
}
