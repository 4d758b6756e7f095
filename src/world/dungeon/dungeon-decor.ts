/** What light and dirt leave on the floor: dark corners, a glowing sign in each room, pools of warm light. */
import { Constants } from "@babylonjs/core/Engines/constants";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { VertexData } from "@babylonjs/core/Meshes/mesh.vertexData";
import type { Scene } from "@babylonjs/core/scene";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import type { Rect } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { GROUND_WEAR_LIFT, groundWearGeometry } from "#world/ground/ground-wear";
import { radialTexture } from "#world/materials/ground-glow";
import { drawBossSeal } from "#world/objects/boss-seal";
import type { Rgb } from "#world/scene/rgb";
import type { FloorGlow } from "./dungeon-dressing";
import { pillarPlaces } from "./dungeon-shell";
import { DUNGEON_FLOOR_FX, type DungeonTheme, TORCH_HEIGHT } from "./dungeon-themes";
import { joinMatrices } from "./dungeon-torches";

/** Metres: pool of a torch on the floor, how far into the room, glow on its wall. */
const TORCH_GLOW = { floor: 3.8, into: 1.5, wall: 1.9, behind: 0.26 };
const GLOW_POOL_GAIN = 0.95;
const SHADE_LIFT = 0.036;

type Spot = Parameters<typeof groundWearGeometry>[0][number];

export class DungeonDecor {
  private readonly seals: StandardMaterial;
  private readonly pools: StandardMaterial;
  private readonly sealAlpha: number;

  constructor(scene: Scene, id: string, theme: DungeonTheme, torch: Rgb, glows: readonly FloorGlow[]) {
    const { seal, sealAlpha, shade, pool } = DUNGEON_FLOOR_FX[theme];
    this.sealAlpha = sealAlpha;
    shadeFloor(scene, id, shade);
    this.seals = laySeals(scene, seal, sealAlpha);
    this.pools = layPools(scene, torch, pool, glows);
  }

  /** @frame Flicker of the flames and seconds. */
  update(flicker: number, time: number): void {
    const level = 0.82 + 0.18 * flicker;
    this.pools.emissiveColor.set(level, level, level);
    this.seals.alpha = this.sealAlpha * (0.8 + 0.2 * Math.sin(0.9 * time));
  }
}

/** Seed for the dirt, always the same for a dungeon. The sum is cut to 32 bits only at the end. */
function decorSeed(id: string): number {
  let hash = 7;
  for (let i = 0; i < id.length; i++) hash = 31 * hash + id.charCodeAt(i);
  return hash % 2 ** 32;
}

function shadeFloor(scene: Scene, id: string, color: Rgb): void {
  const { rooms, corridors } = dungeonLayout();
  const seed = decorSeed(id);
  const spots: Spot[] = [];
  const blot = (x: number, z: number, r: number, a: number): void => {
    spots.push({ x, z, r, a, seed: seed + spots.length });
  };
  const random = mulberry32(seed);
  for (const [k, room] of rooms.entries()) {
    const { x1, z1, x2, z2 } = room;
    for (const x of [x1, x2]) for (const z of [z1, z2]) blot(x, z, 4.2, 0.5);
    for (const z of pillarPlaces(room)) {
      blot(x1 + 0.1, z, 1.9, 0.42);
      blot(x2 - 0.1, z, 1.9, 0.42);
    }
    for (let i = 0; i < 12 + 2 * k; i++) {
      const x = x1 + 1.5 + random() * (x2 - x1 - 3);
      const z = z1 + 1.5 + random() * (z2 - z1 - 3);
      blot(x, z, 0.8 + 3.4 * random() * random(), 0.14 + 0.2 * random());
    }
  }
  const { positions, colors, indices } = groundWearGeometry(spots, color, () => SHADE_LIFT - GROUND_WEAR_LIFT, 8);
  const band = (rim: Rect, nx: number, nz: number, metres: number, alpha: number): void => {
    const first = positions.length / 3;
    for (const [x, z, into] of [
      [rim.x1, rim.z1, 0],
      [rim.x2, rim.z2, 0],
      [rim.x2, rim.z2, metres],
      [rim.x1, rim.z1, metres],
    ] as const) {
      positions.push(x + nx * into, 0.032, z + nz * into);
      colors.push(...color, into === 0 ? alpha : 0);
    }
    indices.push(first, first + 1, first + 2, first, first + 2, first + 3);
  };
  for (const { x1, z1, x2, z2 } of rooms) {
    band({ x1, z1, x2, z2: z1 }, 0, 1, 2.24, 0.496);
    band({ x1, z1: z2, x2, z2 }, 0, -1, 3.2, 0.62);
    band({ x1, z1, x2: x1, z2 }, 1, 0, 3.2, 0.62);
    band({ x1: x2, z1, x2, z2 }, -1, 0, 3.2, 0.62);
  }
  for (const { x1, z1, x2, z2 } of corridors) {
    band({ x1, z1, x2: x1, z2 }, 1, 0, 1.6, 0.6);
    band({ x1: x2, z1, x2, z2 }, -1, 0, 1.6, 0.6);
  }

  const data = new VertexData();
  Object.assign(data, { positions, colors, indices });
  const mesh = new Mesh("dzShade", scene);
  data.applyToMesh(mesh);
  mesh.hasVertexAlpha = true;
  const material = floorMaterial(scene, "dzShadeMat", Color3.White(), 1);
  layOnFloor(mesh, material, 1);
}

function laySeals(scene: Scene, color: Rgb, alpha: number): StandardMaterial {
  const material = floorMaterial(scene, "dzSealMat", new Color3(...color), 1.5);
  material.opacityTexture = drawBossSeal(scene);
  material.alpha = alpha;
  material.alphaMode = Constants.ALPHA_ADD;
  const { centres } = dungeonLayout();
  const mesh = CreateGround("dzSeals", { width: 2, height: 2 }, scene);
  const matrices = centres.map(({ x, z }, i) => {
    const size = i === centres.length - 1 ? 7.5 : 5.2;
    return Matrix.Compose(
      new Vector3(size, 1, size),
      Quaternion.RotationYawPitchRoll(0.4 * i, 0, 0),
      new Vector3(x, SHADE_LIFT, z),
    );
  });
  mesh.thinInstanceSetBuffer("matrix", joinMatrices(matrices), 16, true);
  layOnFloor(mesh, material, 2);
  return material;
}

/** Lays pools of light on the floor, and on the walls behind the torches. */
function layPools(scene: Scene, torch: Rgb, share: number, glows: readonly FloorGlow[]): StandardMaterial {
  const matrices: Matrix[] = [];
  const colors: number[] = [];
  const add = (size: Vector3, turn: Quaternion, place: Vector3, color: Rgb, strength: number): void => {
    matrices.push(Matrix.Compose(size, turn, place));
    colors.push(color[0] * strength, color[1] * strength, color[2] * strength, 1);
  };
  const flat = Quaternion.RotationYawPitchRoll(0, Math.PI / 2, 0);
  const { floor, into, wall, behind } = TORCH_GLOW;
  for (const { x, z, yaw } of dungeonLayout().torches) {
    const [dx, dz] = [Math.sin(yaw), Math.cos(yaw)];
    add(new Vector3(floor, floor, 1), flat, new Vector3(x + dx * into, 0.04, z + dz * into), torch, share);
    const upright = Quaternion.RotationYawPitchRoll(yaw, 0, 0);
    add(
      new Vector3(wall, wall, 1),
      upright,
      new Vector3(x - dx * behind, TORCH_HEIGHT + 0.25, z - dz * behind),
      torch,
      0.9 * share,
    );
  }
  for (const { x, z, radius, length, color } of glows) {
    const size = new Vector3(radius, length === undefined ? radius : length / 2, 1);
    add(size, flat, new Vector3(x, 0.045, z), color, GLOW_POOL_GAIN);
  }
  const material = floorMaterial(scene, "dzPoolMat", Color3.White(), 2);
  material.diffuseTexture = radialTexture(scene, "dzGlowTex", [
    [0, 1],
    [0.25, 0.62],
    [0.55, 0.2],
    [0.8, 0.05],
    [1, 0],
  ]);
  material.useAlphaFromDiffuseTexture = true;
  material.alphaMode = Constants.ALPHA_ADD;
  const mesh = CreatePlane("dzPools", { size: 2 }, scene);
  mesh.thinInstanceSetBuffer("matrix", joinMatrices(matrices), 16, true);
  mesh.thinInstanceSetBuffer("color", new Float32Array(colors), 4, true);
  layOnFloor(mesh, material, 3);
  return material;
}

function floorMaterial(scene: Scene, name: string, color: Color3, layer: number): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  material.disableLighting = true;
  material.diffuseColor = material.specularColor = Color3.Black();
  material.emissiveColor = color;
  material.backFaceCulling = false;
  material.disableDepthWrite = true;
  material.zOffset = -layer;
  return material;
}

function layOnFloor(mesh: Mesh, material: StandardMaterial, order: number): void {
  mesh.material = material;
  mesh.alphaIndex = order;
  mesh.isPickable = false;
  mesh.alwaysSelectAsActiveMesh = true;
}
