/** Flames on every torch and candle; real light only at the torches that are nearest to the player. */
import { Constants } from "@babylonjs/core/Engines/constants";
import { PointLight } from "@babylonjs/core/Lights/pointLight";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Matrix, Quaternion, Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import type { Point, Quality } from "#shared/protocol/words";
import { fireFlicker } from "#world/particles/campfires";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { KitPoint } from "#world/props/kits/kit-pose";
import { mergeMeshes } from "#world/props/merge-meshes";
import type { Rgb } from "#world/scene/rgb";
import type { Flame } from "./dungeon-dressing";
import { TORCH_HEIGHT, TORCH_LIGHT_INTENSITY, TORCH_REACH } from "./dungeon-themes";

/** Seconds between two looks at which torches are near. */
const PLAN_EVERY = 0.3;
const LIGHTS = { low: 2, high: 4, ultra: 4 };
/** Metres. */
const LIGHT_HEIGHT = TORCH_HEIGHT + 0.35;
const FLAME_HEIGHT = TORCH_HEIGHT + 0.38;
const PARKED = -50;

export interface TorchOptions {
  scene: Scene;
  textures: ParticleTextures;
  pbr: boolean;
  quality: Quality;
  color: Rgb;
  flames: readonly Flame[];
  /** Strong lights that stay where they are. */
  braziers: readonly KitPoint[];
}

interface TorchLight {
  light: PointLight;
  flame: ParticleSystem | null;
  /** Index of the torch that it serves; -1 for none. */
  at: number;
}

export class DungeonTorches {
  private readonly points: Vector3[];
  private readonly braziers: PointLight[];
  private readonly flameMaterial: StandardMaterial;
  private readonly intensity: number;
  private pool: TorchLight[];
  /** Torches by distance; the same array in every plan. */
  private readonly order: number[];
  private time = 0;
  private untilPlan = 0;

  constructor(private readonly options: TorchOptions) {
    const { pbr, braziers, quality } = options;
    this.intensity = TORCH_LIGHT_INTENSITY[pbr ? "pbr" : "legacy"];
    this.points = dungeonLayout().torches.map(
      ({ x, z, yaw }) => new Vector3(x + TORCH_REACH * Math.sin(yaw), LIGHT_HEIGHT, z + TORCH_REACH * Math.cos(yaw)),
    );
    this.order = this.points.map((_, k) => k);
    this.flameMaterial = this.lightFlames();
    this.braziers = braziers.map((place, i) =>
      this.buildLight(`dzBrazier${i}`, Vector3.FromArray(place), pbr ? 22 : 18),
    );
    this.pool = this.buildPool(quality);
  }

  /** How many torches have real light at a time. */
  get lights(): number {
    return this.pool.length;
  }

  setQuality(quality: Quality): void {
    for (const { light, flame } of this.pool) {
      light.dispose();
      flame?.dispose(false);
    }
    this.pool = this.buildPool(quality);
    this.untilPlan = 0;
  }

  /** @frame Seconds. */
  update(dt: number, position: Readonly<Point>): void {
    this.time += dt;
    this.untilPlan -= dt;
    if (this.untilPlan <= 0) {
      this.untilPlan = PLAN_EVERY;
      this.plan(position);
    }
    for (let i = 0; i < this.pool.length; i++) {
      const { light, at } = this.pool[i]!;
      if (at >= 0) light.intensity = this.intensity * fireFlicker(this.time, at);
    }
    for (let i = 0; i < this.braziers.length; i++) {
      this.braziers[i]!.intensity = this.intensity * 2.2 * fireFlicker(0.9 * this.time, 20 + i);
    }
    const flicker = fireFlicker(1.3 * this.time, 3);
    this.flameMaterial.emissiveColor.set(1.6 * flicker, 0.85 * flicker, 0.35);
  }

  /** Lights whose torch is still near keep it: only the others move. */
  private plan({ x, z }: Readonly<Point>): void {
    const distance = (k: number): number => (this.points[k]!.x - x) ** 2 + (this.points[k]!.z - z) ** 2;
    this.order.sort((a, b) => distance(a) - distance(b));
    const wanted = Math.min(this.pool.length, this.order.length);
    const isWanted = (torch: number): boolean => torch >= 0 && this.order.indexOf(torch) < wanted;
    for (const entry of this.pool) {
      if (isWanted(entry.at)) continue;
      const free = this.order.findIndex((torch, rank) => rank < wanted && !this.pool.some(({ at }) => at === torch));
      if (free < 0) continue;
      entry.at = this.order[free]!;
      const point = this.points[entry.at]!;
      entry.light.position.copyFrom(point);
      (entry.flame?.emitter as Vector3 | undefined)?.set(point.x, point.y - 0.08, point.z);
    }
  }

  private buildPool(quality: Quality): TorchLight[] {
    const range = this.options.pbr ? 16 : 14;
    return Array.from({ length: LIGHTS[quality] }, (_, i) => ({
      light: this.buildLight(`dzTorch${i}`, new Vector3(0, PARKED, 0), range),
      flame: quality === "low" ? null : this.buildFlame(i),
      at: -1,
    }));
  }

  private buildLight(name: string, place: Vector3, range: number): PointLight {
    const { scene, color } = this.options;
    const light = new PointLight(name, place, scene);
    light.diffuse = new Color3(...color);
    light.specular = light.diffuse.scale(0.3);
    light.range = range;
    light.intensity = 0;
    return light;
  }

  private buildFlame(i: number): ParticleSystem {
    const { scene, textures } = this.options;
    const flame = new ParticleSystem(`dzTorchFlame${i}`, 24, scene);
    flame.particleTexture = textures.get("flame_04");
    flame.blendMode = ParticleSystem.BLENDMODE_ADD;
    flame.emitter = new Vector3(0, PARKED, 0);
    flame.createDirectedCylinderEmitter(0.06, 0.02, 1, new Vector3(-0.1, 1, -0.1), new Vector3(0.1, 1, 0.1));
    [flame.minEmitPower, flame.maxEmitPower] = [0.35, 0.7];
    [flame.minLifeTime, flame.maxLifeTime] = [0.25, 0.5];
    [flame.minSize, flame.maxSize] = [0.18, 0.34];
    flame.emitRate = 26;
    flame.updateSpeed = 0.016;
    flame.color1 = new Color4(3.6, 2, 0.7, 1);
    flame.color2 = new Color4(3, 1.2, 0.3, 1);
    flame.colorDead = new Color4(1.2, 0.2, 0.05, 0);
    flame.start();
    return flame;
  }

  /** Two crossed quads, drawn wherever something burns. */
  private lightFlames(): StandardMaterial {
    const { scene, textures, flames } = this.options;
    const material = new StandardMaterial("dzFlameMat", scene);
    material.disableLighting = true;
    material.opacityTexture = textures.get("flame_04"); // only its shape: its colours suit the many sparks of a camp fire
    material.diffuseColor = material.specularColor = Color3.Black(); // the default white would hide the emissive colour
    material.emissiveColor = new Color3(1.6, 0.85, 0.35);
    material.alphaMode = Constants.ALPHA_ADD;
    material.backFaceCulling = false;
    material.fogEnabled = false;
    material.disableDepthWrite = true;
    const cards = [0, Math.PI / 2].map((turn) => {
      const card = CreatePlane("dzFlame", { width: 0.42, height: 0.62 }, scene);
      card.rotation.y = turn;
      return card;
    });
    const mesh = mergeMeshes(cards)!;
    mesh.name = "dzFlames";
    mesh.material = material;
    mesh.isPickable = false;
    mesh.alwaysSelectAsActiveMesh = true;
    const matrices = [
      ...this.points.map(({ x, z }) => torchMatrix(x, FLAME_HEIGHT, z, 0)),
      ...flames.map(({ x, y, z, size }) => torchMatrix(x, y + 0.2 * size, z, 3.1 * x, size)),
    ];
    mesh.thinInstanceSetBuffer("matrix", joinMatrices(matrices), 16, true);
    return material;
  }
}

function torchMatrix(x: number, y: number, z: number, yaw: number, size = 1): Matrix {
  return Matrix.Compose(
    new Vector3(size, size, size),
    Quaternion.RotationYawPitchRoll(yaw, 0, 0),
    new Vector3(x, y, z),
  );
}

export function joinMatrices(matrices: readonly Matrix[]): Float32Array {
  const joined = new Float32Array(matrices.length * 16);
  for (const [i, matrix] of matrices.entries()) matrix.copyToArray(joined, i * 16);
  return joined;
}
