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
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import { rectCentre } from "#shared/layout/zones";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point, Quality } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import type { Steps } from "#shared/steps";
import { segmentDistance, townRoads } from "#shared/terrain/town-roads";
import { attachCloudShade, attachWind } from "#world/materials/attach-plugins";
import { GRASS_FADE } from "#world/materials/material-state";
import { GrassFadePlugin } from "#world/materials/plugins/grass-fade-plugin";
import { cameraTarget } from "#world/scene/camera-target";
import type { ThemeLook } from "#world/scene/map-themes";
import { mapRgb, type Rgb } from "#world/scene/rgb";
import { inBuiltZone } from "./built-zones";
import { CARD_LEAN } from "./cover/cover-pieces";
import { onFootpath } from "./footpaths";
import { lowestTerrainHeight } from "./ground-height";
import { grassShade } from "./land-shade";
import { valueNoise } from "./value-noise";

/** Metres; `height`: of a tuft. */
const GRASS_CARDS: Readonly<
  Record<Quality, { spacing: number; radius: number; height: readonly [min: number, max: number] }>
> = {
  low: { spacing: 1.8, radius: 30, height: [0.34, 0.58] },
  high: { spacing: 1, radius: 46, height: [0.3, 0.56] },
  ultra: { spacing: 0.85, radius: 60, height: [0.3, 0.56] },
};
const GRASS_CELL = 40;
const SWITCH_EVERY_MS = 250;
const GRASS_CARD_TINT = {
  pbr: [3, 3.05, 2.9],
  legacy: [0.95, 1.02, 0.86],
  legacyLevel: 1.8,
  tintedLevel: 1.45,
} as const;
const GRASS_CARD_BASE_SHADE = 0.85;
/** Metres to both sides of the town's axes, where most roads run, and of the middle of the others. */
const ROAD_GAP = 3.2;

interface Tuft {
  x: number;
  z: number;
  height: number;
  yaw: number;
}

interface Cell {
  name: string;
  /** Its middle. */
  x: number;
  z: number;
  tufts: Tuft[];
  /** Null until the camera comes near. */
  mesh: Mesh | null;
}

/** Grows nothing for null. */
export function* buildThemeGrass(
  scene: Scene,
  map: MapInfo,
  quality: Quality,
  pbr: boolean,
  grass: ThemeLook["real"]["grass"],
): Steps<void> {
  if (grass !== null) yield* buildGrassCards(scene, map, quality, pbr, grass?.density ?? 1, grass?.tint ?? [1, 1, 1]);
}

function* buildGrassCards(
  scene: Scene,
  map: MapInfo,
  quality: Quality,
  pbr: boolean,
  density: number,
  tint: Rgb,
): Steps<void> {
  const { spacing, radius } = GRASS_CARDS[quality];
  GRASS_FADE.end = radius;
  GRASS_FADE.start = 0.62 * radius;
  const cells = cellsOf(yield* grassPlacements(map, quality, spacing / Math.sqrt(density)));
  let hasTexture = true;
  const material = grassMaterial(scene, quality, pbr, tint, () => {
    hasTexture = false;
    for (const { mesh } of cells) mesh?.dispose();
  });
  const shade = ({ x, z }: Tuft): Rgb => grassShade(map.theme.props, x, z, pbr ? "pbr" : "legacy");
  const grow = (cell: Cell): void => {
    if (hasTexture) cell.mesh = buildCell(scene, cell, material, shade);
  };
  // Where most players arrive it grows already, and all else finds its material there.
  const range = radius + 0.72 * GRASS_CELL;
  const town = townCentre(map);
  const distances = new Map(cells.map((cell) => [cell, groundDistance(cell.x - town.x, cell.z - town.z)]));
  cells.sort((a, b) => distances.get(a)! - distances.get(b)!);
  for (const [i, cell] of cells.entries()) {
    if (i > 0 && distances.get(cell)! > range) break;
    yield;
    grow(cell);
  }
  followCamera(scene, cells, range, grow);
}

function cellsOf(tufts: readonly Tuft[]): Cell[] {
  const cells = new Map<string, Cell>();
  for (const tuft of tufts) {
    const [column, row] = [Math.floor(tuft.x / GRASS_CELL), Math.floor(tuft.z / GRASS_CELL)];
    const name = `grass_${column},${row}`;
    const cell = cells.get(name);
    if (cell) cell.tufts.push(tuft);
    else
      cells.set(name, {
        name,
        x: (column + 0.5) * GRASS_CELL,
        z: (row + 0.5) * GRASS_CELL,
        tufts: [tuft],
        mesh: null,
      });
  }
  return [...cells.values()];
}

function townCentre({ zones }: MapInfo): Point {
  const town = zones.find(({ kind }) => kind === "town");
  return town ? rectCentre(town) : { x: 0, z: 0 };
}

function* grassPlacements(map: MapInfo, quality: Quality, spacing: number): Steps<Tuft[]> {
  const [low, high] = GRASS_CARDS[quality].height;
  const random = mulberry32(4242);
  const half = map.size / 2 + 10;
  const centre = townCentre(map);
  const roads = townRoads(map);
  const tufts: Tuft[] = [];
  for (let x0 = -half; x0 < half; x0 += spacing) {
    yield;
    for (let z0 = -half; z0 < half; z0 += spacing) {
      const x = x0 + (random() - 0.5) * spacing * 0.9;
      const z = z0 + (random() - 0.5) * spacing * 0.9;
      const height = low + random() * (high - low);
      const yaw = random() * Math.PI * 2;
      const keep = random();
      if (Math.min(Math.abs(x - centre.x), Math.abs(z - centre.z)) < ROAD_GAP) continue;
      const thick = valueNoise(x / 14, z / 14, 77);
      if (keep > 0.4 + 0.75 * thick || inBuiltZone(map.zones, x, z, 2.5) || onFootpath(map, x, z)) continue;
      if (roads.some(({ ax, az, bx, bz }) => segmentDistance(x, z, ax, az, bx, bz) < ROAD_GAP)) continue;
      tufts.push({ x, z, height: height * (0.8 + 0.45 * thick), yaw });
    }
  }
  return tufts;
}

function buildCell(scene: Scene, { name, tufts }: Cell, material: Material, shade: (tuft: Tuft) => Rgb): Mesh {
  const mesh = new Mesh(name, scene);
  grassCardGeometry().applyToMesh(mesh);
  mesh.material = material;
  mesh.hasVertexAlpha = false; // alpha says how much sways
  mesh.isPickable = false;
  mesh.receiveShadows = true;
  const matrices = new Float32Array(tufts.length * 16);
  const colors = new Float32Array(tufts.length * 4).fill(1);
  tufts.forEach((tuft, i) => {
    const { x, z, height, yaw } = tuft;
    const place = new Vector3(x, lowestTerrainHeight(x, z, 0.3 * height, 0.03), z);
    Matrix.Compose(new Vector3(height, height, height), Quaternion.RotationYawPitchRoll(yaw, 0, 0), place).copyToArray(
      matrices,
      i * 16,
    );
    colors.set(shade(tuft), i * 4);
  });
  mesh.thinInstanceSetBuffer("matrix", matrices, 16, true);
  mesh.thinInstanceSetBuffer("color", colors, 4, true);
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
    const angle = (k / 3) * 2 * Math.PI + 0.3; // each leans over to another side
    const [u, v] = [0.5 * (k % 2), 0.5 * Math.floor(k / 2)];
    for (const [side, up] of [
      [-1, 0],
      [1, 0],
      [1, 1],
      [-1, 1],
    ] as const) {
      const lean = up * CARD_LEAN;
      positions.push(
        Math.cos(angle) * side - Math.sin(angle) * lean,
        up,
        Math.sin(angle) * side + Math.cos(angle) * lean,
      );
      normals.push(0, 1, 0);
      uvs.push(side < 0 ? u + 0.001 : u + 0.499, 1 - (up ? v + 0.001 : v + 0.499));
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
  texture.level = (plain ? GRASS_CARD_TINT.legacyLevel : GRASS_CARD_TINT.tintedLevel) / scale;
  material.diffuseTexture = texture;
  material.useAlphaFromDiffuseTexture = true;
  material.diffuseColor = new Color3(...color).scale(scale);
  material.specularColor = Color3.Black();
  material.ambientColor = new Color3(...tint).scale(0.8 * scale);
  return material;
}

/** One more cell a frame at most: at its far edge grass is still as low as the ground. */
function followCamera(scene: Scene, cells: readonly Cell[], range: number, grow: (cell: Cell) => void): void {
  const bare: Cell[] = [];
  let switchedAt = Number.NEGATIVE_INFINITY;
  let hasMoved = true;
  scene.onBeforeRenderObservable.add(() => {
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
