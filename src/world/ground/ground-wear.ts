/** Dark worn marks where roots, fires and feet have been at work; they tie everything that stands to the ground. */
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Scene } from "@babylonjs/core/scene";
import { footprintRadius, type PlacedModel, placeOffset, trunkOffsets } from "#shared/collision/model-shapes";
import type { MapLayout } from "#shared/layout/map-layout";
import { normRect, rectCentre } from "#shared/layout/zones";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo, MapZone } from "#shared/protocol/catalogue/map-info";
import type { BiomeId, Point } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import type { Rgb } from "#world/scene/rgb";
import { drapeOnTerrain } from "./decal-geometry";
import { terrainGrid } from "./ground-height";

/** `a`: opacity in the middle. */
export interface WearSpot extends Point {
  r: number;
  a: number;
  seed: number;
}

const OVA_WEAR: Rgb = [0.07, 0.06, 0.03];
const GROUND_WEAR_COLORS: Readonly<Record<BiomeId, Rgb>> = {
  ova: OVA_WEAR,
  sonbahar: [0.08, 0.045, 0.03],
  vadi: [0.035, 0.035, 0.05],
  col: [0.14, 0.08, 0.04],
  buz: [0.11, 0.16, 0.29],
  ates: [0.02, 0.012, 0.01],
  tapinak: [0.03, 0.025, 0.055],
};
export const GROUND_WEAR_LIFT = 0.05;

export function buildGroundWear(scene: Scene, map: MapInfo, layout: MapLayout): Mesh | null {
  const spots = groundWearSpots(map, layout);
  if (spots.length === 0) return null;
  const color = ownEntry(GROUND_WEAR_COLORS, map.theme.props) ?? OVA_WEAR;
  const { positions, colors: tints, indices } = groundWearGeometry(spots, color, () => 0, 7, 2.6);
  const normals = positions.map((_, i) => (i % 3 === 1 ? 1 : 0));
  // `drapeOnTerrain` interpolates `uvs2` where it cuts, so the opacities travel in there
  const uvs2 = tints.filter((_, i) => i % 4 === 3).flatMap((alpha) => [alpha, 0]);
  const laid = drapeOnTerrain({ positions, normals, uvs: uvs2, uvs2, indices }, terrainGrid(), 0);
  const colors = laid.uvs2.flatMap((alpha, i) => (i % 2 === 0 ? [...color, alpha] : []));
  const mesh = new Mesh("groundWear", scene);
  const data = { positions: laid.positions, normals: laid.normals, indices: laid.indices, colors };
  Object.assign(new VertexData(), data).applyToMesh(mesh);
  mesh.hasVertexAlpha = true;
  mesh.isPickable = false;
  mesh.alphaIndex = 6;
  mesh.material = wearMaterial(scene);
  mesh.freezeWorldMatrix();
  return mesh;
}

/** Shows nothing but the vertex colours. */
function wearMaterial(scene: Scene): StandardMaterial {
  const material = new StandardMaterial("groundWear", scene);
  material.disableLighting = true;
  material.diffuseColor = Color3.Black();
  material.specularColor = Color3.Black();
  material.emissiveColor = Color3.White();
  material.disableDepthWrite = true;
  material.backFaceCulling = false;
  material.zOffset = -2;
  return material;
}

function groundWearSpots(map: MapInfo, layout: MapLayout): WearSpot[] {
  const spots: WearSpot[] = [];
  const limit = map.size / 2 + 14;
  const add = (x: number, z: number, r: number, a: number): void => {
    if (Math.abs(x) <= limit && Math.abs(z) <= limit) spots.push({ x, z, r, a, seed: 1000 + 17 * spots.length });
  };
  for (const placed of layout.props) wearAround(placed, add);
  const zone = (kind: MapZone["kind"]): MapZone | undefined => map.zones.find((candidate) => candidate.kind === kind);
  const town = zone("town");
  if (town) {
    wearOfTown(town, map.size, add);
    for (const { x, z } of [...map.npcs, map.teleporter]) add(x, z, 1.5, 0.26);
  }
  const boss = zone("boss");
  if (boss) wearOfBoss(boss, map.size, add);
  map.spawns.forEach(({ monsterId, x, z }, number) => {
    if (monsterId.startsWith("boss")) return;
    const random = mulberry32(8800 + 53 * number);
    add(x + (random() - 0.5) * 3, z + (random() - 0.5) * 3, 3 + random() * 2.5, 0.2);
  });
  return spots;
}

type AddSpot = (x: number, z: number, r: number, a: number) => void;

function wearAround(placed: PlacedModel, add: AddSpot): void {
  const { kind, x, z, height, model } = placed;
  switch (kind) {
    case "tree":
    case "border":
      for (const [ox, oz] of trunkOffsets(model)) {
        const trunk = placeOffset(placed, ox, oz);
        add(trunk.x, trunk.z, 1.1 + Math.min(1.6, 0.14 * height), 0.36);
      }
      break;
    case "rock":
      add(x, z, footprintRadius(placed) * 1.7 + 0.45, 0.4);
      break;
    case "fire":
      add(x, z, 2.6, 0.5);
      add(x, z, 1.3, 0.45);
      break;
    case "deco":
    case "tower":
      add(x, z, Math.min(4.2, footprintRadius(placed) * 1.45 + 0.4), model === "tent" ? 0.4 : 0.34);
      break;
  }
}

/** The ways from the middle to the four sides, and marks all over the plaza. */
function wearOfTown(town: MapZone, mapSize: number, add: AddSpot): void {
  const { x1, z1, x2, z2 } = normRect(town);
  const { x: cx, z: cz } = rectCentre(town);
  const random = mulberry32(5150 + Math.round(mapSize));
  for (const [dx, dz, length] of [
    [0, 1, z2 - cz],
    [0, -1, cz - z1],
    [-1, 0, cx - x1],
    [1, 0, x2 - cx],
  ] as const) {
    let along = 1.5;
    while (along < length - 1) {
      const aside = (random() - 0.5) * 2.2;
      const r = 2 + random() * 1.6;
      add(cx + dx * along + Math.abs(dz) * aside, cz + dz * along + Math.abs(dx) * aside, r, 0.13 + random() * 0.08);
      along += 2.6 + random() * 1.4;
    }
  }
  const count = Math.round(((x2 - x1) * (z2 - z1)) / 55);
  for (let i = 0; i < count; i++) {
    const x = x1 + 1.5 + random() * (x2 - x1 - 3);
    const z = z1 + 1.5 + random() * (z2 - z1 - 3);
    const r = 1.2 + random() * 2.6;
    add(x, z, r, 0.1 + random() * 0.12);
  }
}

function wearOfBoss(boss: MapZone, mapSize: number, add: AddSpot): void {
  const { x1, z1, x2, z2 } = normRect(boss);
  const [width, depth] = [x2 - x1, z2 - z1];
  const random = mulberry32(6660 + Math.round(mapSize));
  for (let i = Math.round((width * depth) / 42); i > 0; i--) {
    const x = x1 + 2 + random() * (width - 4);
    const z = z1 + 2 + random() * (depth - 4);
    const r = 1.4 + random() * 3.2;
    add(x, z, r, 0.14 + random() * 0.2);
  }
  for (let i = 0; i < 28; i++) {
    const part = (i / 7) % 1;
    const [x, z] = [
      [x1 + part * width, z1],
      [x2, z1 + part * depth],
      [x2 - part * width, z2],
      [x1, z2 - part * depth],
    ][i % 4] as [number, number];
    const [dx, dz] = [(random() - 0.5) * 3, (random() - 0.5) * 3];
    const r = 3 + random() * 2.5;
    add(x + dx, z + dz, r, 0.2 + random() * 0.1);
  }
}

/** Soft discs with a wobbling rim. Those smaller than `smallRadius` are made of fewer triangles. */
export function groundWearGeometry(
  spots: readonly WearSpot[],
  color: Rgb,
  height: (x: number, z: number) => number,
  segments = 10,
  smallRadius = 0,
): { positions: number[]; colors: number[]; indices: number[] } {
  const positions: number[] = [];
  const colors: number[] = [];
  const indices: number[] = [];
  for (const { x, z, r, a, seed } of spots) {
    const random = mulberry32(seed);
    const [w1, p1, w2, p2] = [random() * 0.16, random() * 6.28, random() * 0.12, random() * 6.28];
    const centre = positions.length / 3;
    const push = (px: number, pz: number, alpha: number): void => {
      positions.push(px, height(px, pz) + GROUND_WEAR_LIFT, pz);
      colors.push(...color, alpha);
    };
    push(x, z, a);
    const small = r < smallRadius;
    const count = small ? 6 : segments;
    for (let k = 0; k < count; k++) {
      const angle = (k / count) * Math.PI * 2;
      const reach = r * (0.9 + w1 * Math.sin(2 * angle + p1) + w2 * Math.sin(3 * angle + p2));
      const [dx, dz] = [Math.cos(angle) * reach, Math.sin(angle) * reach];
      const next = (k + 1) % count;
      if (small) {
        push(x + dx, z + dz, 0);
        indices.push(centre, centre + 1 + k, centre + 1 + next);
        continue;
      }
      push(x + dx * 0.55, z + dz * 0.55, 0.72 * a);
      push(x + dx, z + dz, 0);
      const [inner, outer] = [centre + 1 + 2 * k, centre + 2 + 2 * k];
      const [nextInner, nextOuter] = [centre + 1 + 2 * next, centre + 2 + 2 * next];
      indices.push(centre, inner, nextInner, inner, nextOuter, nextInner, inner, outer, nextOuter);
    }
  }
  return { positions, colors, indices };
}
