/**
 * Grass by the thousand around the camera: each tuft three crossed quads, all tufts of 40 m drawn at once. It sways,
 * and shrinks into the ground where it ends.
 */
import { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Observer } from "@babylonjs/core/Misc/observable";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Quality } from "#shared/protocol/words";
import type { Steps } from "#shared/steps";
import { attachCloudShade, attachWind } from "#world/materials/attach-plugins";
import { GRASS_FADE } from "#world/materials/material-state";
import { GrassFadePlugin } from "#world/materials/plugins/grass-fade-plugin";
import { cameraTarget } from "#world/scene/camera-target";
import { mapRgb, type Rgb } from "#world/scene/rgb";
import { GRASS_CARDS, GRASS_CELL, type GrassCell, townCentre } from "./grass-places";
import { lowestTerrainHeight } from "./ground-height";

const SWITCH_EVERY_MS = 250;
const GRASS_CARD_TINT = {
  pbr: [3, 3.05, 2.9],
  legacy: [0.95, 1.02, 0.86],
  legacyLevel: 1.45,
} as const;
const GRASS_CARD_BASE_SHADE = 0.85;
interface Cell extends GrassCell {
  /** Null until the camera comes near. */
  mesh: Mesh | null;
}

export interface GrassCards {
  /** One for each cell that the camera has come near. */
  readonly meshes: Mesh[];
  readonly count: number;
  dispose(): void;
}

/** Null where none grows. */
export function* buildThemeGrass(
  scene: Scene,
  map: MapInfo,
  quality: Quality,
  pbr: boolean,
  tint: Rgb,
  places: readonly GrassCell[],
): Steps<GrassCards | null> {
  if (places.length === 0) return null;
  const { radius } = GRASS_CARDS[quality];
  GRASS_FADE.end = radius;
  GRASS_FADE.start = 0.62 * radius;
  const cells = places.map((place): Cell => ({ ...place, mesh: null }));
  let hasTexture = true;
  const material = grassMaterial(scene, quality, pbr, tint, () => {
    hasTexture = false;
    for (const { mesh } of cells) mesh?.dispose();
  });
  const grow = (cell: Cell): void => {
    if (hasTexture) cell.mesh = buildCell(scene, cell, material);
  };
  // Built now: the grass around the town, where most players arrive. At least one cell, as `freezeLand` finds
  // materials by their meshes.
  const range = radius + 0.72 * GRASS_CELL;
  const town = townCentre(map);
  const distances = new Map(cells.map((cell) => [cell, groundDistance(cell.x - town.x, cell.z - town.z)]));
  cells.sort((a, b) => distances.get(a)! - distances.get(b)!);
  for (const [i, cell] of cells.entries()) {
    if (i > 0 && distances.get(cell)! > range) break;
    yield;
    grow(cell);
  }
  const frames = followCamera(scene, cells, range, grow);
  const meshes = () => cells.flatMap(({ mesh }) => mesh ?? []);
  return {
    get meshes() {
      return meshes();
    },
    count: places.reduce((sum, { tufts }) => sum + tufts.length / 4, 0),
    dispose() {
      frames.remove();
      for (const mesh of meshes()) mesh.dispose();
    },
  };
}

function buildCell(scene: Scene, { name, tufts }: Cell, material: Material): Mesh {
  const mesh = new Mesh(name, scene);
  grassCardGeometry().applyToMesh(mesh);
  mesh.material = material;
  mesh.hasVertexAlpha = false; // alpha holds the sway, not an opacity
  mesh.isPickable = false;
  mesh.receiveShadows = true;
  const matrices = new Float32Array(tufts.length * 4);
  for (let i = 0; i < tufts.length; i += 4) {
    const [x, z, height, yaw] = [tufts[i]!, tufts[i + 1]!, tufts[i + 2]!, tufts[i + 3]!];
    const place = new Vector3(x, lowestTerrainHeight(x, z, 0.3 * height, 0.03), z);
    Matrix.Compose(new Vector3(height, height, height), Quaternion.RotationYawPitchRoll(yaw, 0, 0), place).copyToArray(
      matrices,
      i * 4,
    );
  }
  mesh.thinInstanceSetBuffer("matrix", matrices, 16, true);
  mesh.thinInstanceRefreshBoundingInfo();
  mesh.freezeWorldMatrix();
  return mesh;
}

/** Three crossed quads, 2 m wide and 1 m high, from three cells of the atlas. */
function grassCardGeometry(): VertexData {
  const positions: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const colors: number[] = [];
  const indices: number[] = [];
  for (let k = 0; k < 3; k++) {
    const angle = (k / 3) * Math.PI + 0.3;
    const [u, v] = [0.5 * (k % 2), 0.5 * Math.floor(k / 2)];
    for (const [side, up] of [
      [-1, 0],
      [1, 0],
      [1, 1],
      [-1, 1],
    ] as const) {
      positions.push(Math.cos(angle) * side, up, Math.sin(angle) * side);
      normals.push(0, 1, 0);
      uvs.push(side < 0 ? u + 0.001 : u + 0.5, 1 - (up ? v + 0.001 : v + 0.5));
      colors.push(...(up ? [1, 1, 1, 0.55] : [GRASS_CARD_BASE_SHADE, GRASS_CARD_BASE_SHADE, GRASS_CARD_BASE_SHADE, 1]));
    }
    indices.push(4 * k, 4 * k + 1, 4 * k + 2, 4 * k, 4 * k + 2, 4 * k + 3);
  }
  return Object.assign(new VertexData(), { positions, normals, uvs, colors, indices });
}

export function grassCardTexture(quality: Quality): string {
  return `/assets/polyhaven/grass_cards${quality === "low" ? "_low" : ""}.webp`;
}

/** Without its texture the grass would stand as black boards: `onFailure` takes it away. */
function grassMaterial(scene: Scene, quality: Quality, pbr: boolean, tint: Rgb, onFailure: () => void): Material {
  const texture = new Texture(
    grassCardTexture(quality),
    scene,
    false,
    true,
    Texture.TRILINEAR_SAMPLINGMODE,
    null,
    onFailure,
  );
  texture.hasAlpha = true;
  const material = pbr ? physicalGrass(scene, texture, tint) : standardGrass(scene, texture, tint);
  material.transparencyMode = Material.MATERIAL_ALPHATEST;
  material.alphaCutOff = 0.45;
  material.backFaceCulling = false;
  new GrassFadePlugin(material);
  attachWind(material);
  attachCloudShade(material);
  return material;
}

function physicalGrass(scene: Scene, texture: Texture, tint: Rgb): PBRMaterial {
  const material = new PBRMaterial("grassCards", scene);
  const [r, g, b] = GRASS_CARD_TINT.pbr;
  material.albedoTexture = texture;
  material.albedoColor = new Color3(r * tint[0], g * tint[1], b * tint[2]);
  material.metallic = 0;
  material.roughness = 0.95;
  return material;
}

function standardGrass(scene: Scene, texture: Texture, tint: Rgb): StandardMaterial {
  const material = new StandardMaterial("grassCards", scene);
  const color = mapRgb(GRASS_CARD_TINT.legacy, (part, i) => part * tint[i]);
  const plain = tint.every((part) => part === 1);
  // a colour above 1 would be cut off: the texture takes the brightness instead
  const scale = plain ? 1 : 0.7 / Math.max(...color);
  texture.level = GRASS_CARD_TINT.legacyLevel / scale;
  material.diffuseTexture = texture;
  material.useAlphaFromDiffuseTexture = true;
  material.diffuseColor = new Color3(...color).scale(scale);
  material.specularColor = Color3.Black();
  material.ambientColor = new Color3(...tint).scale(0.8 * scale);
  return material;
}

/** Grows one cell a frame at most. It is never late: at the far edge, grass is still as low as the ground. */
function followCamera(
  scene: Scene,
  cells: readonly Cell[],
  range: number,
  grow: (cell: Cell) => void,
): Observer<Scene> {
  const bare: Cell[] = [];
  let switchedAt = Number.NEGATIVE_INFINITY;
  let hasMoved = true;
  return scene.onBeforeRenderObservable.add(() => {
    const target = cameraTarget(scene);
    if (!target) return;
    hasMoved ||= GRASS_FADE.x !== target.x || GRASS_FADE.z !== target.z;
    GRASS_FADE.x = target.x;
    GRASS_FADE.z = target.z;
    const now = performance.now();
    if (hasMoved && now - switchedAt >= SWITCH_EVERY_MS) {
      switchedAt = now;
      hasMoved = false;
      bare.length = 0;
      for (const cell of cells) {
        const isNear = (cell.x - target.x) ** 2 + (cell.z - target.z) ** 2 < range * range;
        if (cell.mesh) cell.mesh.setEnabled(isNear);
        else if (isNear) bare.push(cell);
      }
    }
    const next = bare.pop();
    if (next) grow(next);
  });
}
