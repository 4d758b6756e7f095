/**
 * What stands, hangs and burns in a dungeon. Every choice comes from one generator, seeded with the dungeon's name:
 * all players see the same bones. The order of the steps, and of the draws inside them, belongs to the result.
 */
import { dungeonLayout } from "../../shared/layout/dungeon-layout";
import { fnv1a, mulberry32, type Rng } from "../../shared/random/rng";
import type { KitMaterial } from "../materials/kit-materials";
import type { KitPoint, KitPose } from "../props/kits/kit-pose";
import { MeshKit } from "../props/kits/mesh-kit";
import type { Rgb } from "../scene/map-themes";
import { buildShell } from "./dungeon-shell";
import { DUNGEON_THEMES, type DungeonLook, type DungeonTheme } from "./dungeon-themes";
import { furnishRooms } from "./room-furniture";
import { decorateWalls } from "./wall-decoration";

export interface DungeonModel {
  key: string;
  x: number;
  z: number;
  height: number;
  yaw: number;
  /** Lift. */
  y: number;
}

export interface Flame {
  x: number;
  y: number;
  z: number;
  /** 1 for a torch. */
  size: number;
}

/** Light on the floor. */
export interface FloorGlow {
  x: number;
  z: number;
  radius: number;
  /** Metres along z, when it is stretched. */
  length?: number;
  color: Rgb;
}

/** Models of the dungeon by their own measures: extent, and where their candles burn. */
const FITTED_MODELS = {
  candle_group_a: {
    height: 0.55,
    wicks: [
      [0.008, 0.289, -0.042],
      [0.067, 0.183, 0.098],
      [-0.093, 0.55, 0.149],
      [-0.065, 0.467, 0.106],
    ],
  },
  candle_group_b: {
    height: 0.337,
    wicks: [
      [-0.016, 0.327, -0.099],
      [0.034, 0.337, -0.064],
      [-0.035, 0.184, 0.067],
    ],
  },
  candle_group_c: {
    height: 0.178,
    wicks: [
      [0.085, 0.133, 0.028],
      [-0.074, 0.178, 0.001],
    ],
  },
  chandelier_d: {
    height: 2.686,
    wicks: [
      [-0.849, 0.754, -1.159],
      [-1.367, 0.754, 0.449],
      [0.847, 0.754, 1.171],
      [1.368, 0.754, -0.433],
    ],
  },
  chest_a: { height: 0.852, wicks: [] },
  chest_b: { height: 1.304, wicks: [] },
  coffin_a: { height: 0.677, wicks: [] },
  coffin_b: { height: 0.574, wicks: [] },
  column_b: { height: 4.067, wicks: [] },
  statue: { height: 2.018, wicks: [] },
  door_double: { height: 4.595, wicks: [] },
} satisfies Record<string, { height: number; wicks: KitPoint[] }>;

export type FittedModel = keyof typeof FITTED_MODELS;

export class DungeonDressing {
  readonly look: DungeonLook;
  readonly kit = new MeshKit();
  readonly models: DungeonModel[] = [];
  readonly flames: Flame[] = [];
  readonly glows: FloorGlow[] = [];
  /** Of the last room. */
  readonly lights: KitPoint[] = [];
  greatDoor: { x: number; z: number } | null = null;

  constructor(
    readonly theme: DungeonTheme,
    readonly random: Rng,
  ) {
    this.look = DUNGEON_THEMES[theme];
  }

  pick<T>(list: readonly T[]): T {
    return list[Math.floor(this.random() * list.length)]!;
  }

  turn(): number {
    return 6.28 * this.random();
  }

  slab(
    material: KitMaterial,
    x1: number,
    z1: number,
    x2: number,
    z2: number,
    y0: number,
    y1: number,
    options?: { top?: boolean; bottom?: boolean },
  ): void {
    const pose: KitPose = { x: (x1 + x2) / 2, z: (z1 + z2) / 2, yaw: 0 };
    this.kit.box(material, pose, 0, 0, x2 - x1, z2 - z1, y0, y1, options);
  }

  /** Flat on the floor, with the picture fixed to the ground. Corners run from +z to +x. */
  flat(material: KitMaterial, corners: readonly (readonly [x: number, z: number])[], y: number): void {
    const [x, z] = corners[0]!;
    const [a, b, c, d] = corners.map(([cx, cz]): KitPoint => [cx - x, y, cz - z]) as [
      KitPoint,
      KitPoint,
      KitPoint,
      KitPoint,
    ];
    this.kit.quad(material, { x, z, yaw: 0 }, [a, b, c, d], ([dx, , dz]) => [x + dx, z + dz]);
  }

  floor(material: KitMaterial, x1: number, z1: number, x2: number, z2: number, y: number): void {
    this.flat(
      material,
      [
        [x1, z1],
        [x1, z2],
        [x2, z2],
        [x2, z1],
      ],
      y,
    );
  }

  glow(x: number, z: number, radius: number, strength: number, length?: number): void {
    const [r, g, b] = this.look.glow;
    this.glows.push({ x, z, radius, length, color: [r * strength, g * strength, b * strength] });
  }

  model(key: string, x: number, z: number, height: number, yaw: number, y = 0): void {
    this.models.push({ key, x, z, height, yaw, y });
  }

  /** One of the dungeon's own models, at a share of its height, with its candles lit. */
  fitted(
    name: FittedModel,
    x: number,
    z: number,
    yaw: number,
    size: { share: number } | { height: number },
    y = 0,
  ): void {
    const { height, wicks } = FITTED_MODELS[name];
    const scale = "share" in size ? size.share : size.height / height;
    this.model(`fp/${name}`, x, z, height * scale, yaw, y);
    const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
    for (const [wx, wy, wz] of wicks) {
      const [a, b] = [-wx * scale, wz * scale];
      this.flames.push({
        x: x + a * cos + b * sin,
        y: y + wy * scale + 0.03,
        z: z - a * sin + b * cos,
        size: name === "chandelier_d" ? 0.3 : 0.17,
      });
    }
  }
}

export function layoutDungeon(id: string, theme: DungeonTheme): DungeonDressing {
  const dressing = new DungeonDressing(theme, mulberry32(fnv1a(`real:${id}`)));
  const geometry = dungeonLayout();
  buildShell(dressing, geometry);
  decorateWalls(dressing, geometry);
  furnishRooms(dressing, geometry);
  return dressing;
}
