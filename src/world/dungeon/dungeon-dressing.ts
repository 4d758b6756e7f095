/**
 * What stands, hangs and burns in a dungeon. Every choice comes from one generator, seeded with the dungeon's name:
 * all players see the same bones. The order of the steps, and of the draws inside them, belongs to the result.
 */
import { dungeonLayout } from "#shared/layout/dungeon-layout";
import type { Point, Rect } from "#shared/protocol/words";
import { type Rng, seededRandom } from "#shared/random/rng";
import type { KitMaterial } from "#world/materials/kit-materials";
import type { BoxOptions } from "#world/props/kits/geometry-buffer";
import type { KitPoint, KitPose } from "#world/props/kits/kit-pose";
import { MeshKit } from "#world/props/kits/mesh-kit";
import type { Rgb } from "#world/scene/rgb";
import { buildShell } from "./dungeon-shell";
import {
  CANDLE_PROPS,
  DUNGEON_GLOW_COLORS,
  DUNGEON_THEMES,
  type DungeonLook,
  type DungeonTheme,
  type FittedModel,
} from "./dungeon-themes";
import { furnishRooms } from "./room-furniture";
import { decorateWalls } from "./wall-decoration";

export interface DungeonModel {
  key: string;
  x: number;
  z: number;
  height: number;
  yaw: number;
  /** Metres above the floor. */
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

export class DungeonDressing {
  readonly look: DungeonLook;
  readonly kit = new MeshKit();
  /** See `OuterSides`. The cells are smaller than a room, so that each wall becomes a mesh of its own. */
  readonly outerSides = new MeshKit(16);
  readonly models: DungeonModel[] = [];
  readonly flames: Flame[] = [];
  readonly glows: FloorGlow[] = [];
  /** Lights of the last room. */
  readonly lights: KitPoint[] = [];
  greatDoor: { x: number; z: number } | null = null;
  /** Places in the last room: the braziers, and the left and the right chest. */
  readonly braziers: readonly Point[];
  readonly chests: readonly [Point, Point];

  constructor(
    readonly theme: DungeonTheme,
    readonly random: Rng,
    readonly lastRoom: Rect,
  ) {
    this.look = DUNGEON_THEMES[theme];
    const { x2, z2 } = lastRoom;
    const chest = theme === "ates" ? { x: 3.4, z: z2 - 0.9 } : { x: x2 - 2.2, z: z2 - 1 };
    this.chests = [{ x: -chest.x, z: chest.z }, chest];
    this.braziers = [-7.5, 7.5].map((x) => ({ x, z: z2 - 1.1 }));
  }

  /** True when a thing at this place would hide a chest, or stand in the fire of a brazier. */
  isTaken(x: number, z: number, metres: number): boolean {
    return [...this.braziers, ...this.chests].some((place) => Math.hypot(place.x - x, place.z - z) < metres);
  }

  /** For things that find no room: they still take their random numbers, so that all later things stay the same. */
  unseen(): DungeonDressing {
    return new DungeonDressing(this.theme, this.random, this.lastRoom);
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
    options?: BoxOptions,
  ): void {
    const pose: KitPose = { x: (x1 + x2) / 2, z: (z1 + z2) / 2, yaw: 0 };
    this.kit.box(material, pose, 0, 0, x2 - x1, z2 - z1, y0, y1, options);
  }

  /** The outer side of a wall that looks towards +z. */
  outerSide(material: KitMaterial, x1: number, x2: number, z: number, y0: number, y1: number): void {
    const corners: [KitPoint, KitPoint, KitPoint, KitPoint] = [
      [x1, y0, 0],
      [x2, y0, 0],
      [x2, y1, 0],
      [x1, y1, 0],
    ];
    this.outerSides.quad(material, { x: 0, z, yaw: 0 }, corners, ([x, y]) => [x, -y]);
  }

  /** Flat on the floor, with the texture fixed to the ground. Corners run from +z to +x. */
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
    const [r, g, b] = DUNGEON_GLOW_COLORS[this.theme];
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
    const {
      size: [, height],
      wicks,
    } = CANDLE_PROPS[name];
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
  const geometry = dungeonLayout();
  const dressing = new DungeonDressing(theme, seededRandom(`real:${id}`), geometry.rooms.at(-1)!);
  buildShell(dressing, geometry);
  decorateWalls(dressing, geometry);
  furnishRooms(dressing, geometry);
  return dressing;
}
