/**
 * What stands in the place of a model of the map's layout. The layout knows only rough words ("a large pine here");
 * each land has its own answer to them.
 */
import type { PlacedModel } from "#shared/collision/model-shapes";
import type { MapZone } from "#shared/protocol/catalogue/map-info";
import type { KitPose } from "./kits/kit-pose";
import type { MeshKit } from "./kits/mesh-kit";

export type BuiltPiece = "house" | "longhouse" | "hall" | "tower" | "watchtower" | "well" | "stall" | "hay" | "banner";

export interface PropEntry {
  /** One of these is chosen, depending on the prop's place. */
  readonly models: readonly string[];
  /** Of the laid-out height; 1 when absent. */
  scale?: number;
  /** Makes the model as wide as the ground that the layout keeps free. */
  fit?: boolean;
  extras?: readonly (readonly [model: string, dx: number, dz: number, height: number, yaw: number])[];
  /** Models that `make` places, and that have to be loaded for it. */
  uses?: readonly string[];
  hide?: boolean;
  built?: BuiltPiece;
  make?: (context: PropMakeContext) => void;
}

export interface PlaceOptions {
  /** Metres that the model may cover round its middle; its own width when absent. */
  fitR?: number;
  /** Lift, metres. */
  y?: number;
  /** Metres round its middle within which it touches the ground. */
  seatR?: number;
}

export interface PropMakeContext {
  kit: MeshKit;
  p: PlacedModel;
  /** Physically based materials. */
  fine: boolean;
  town: MapZone | null;
  /** World place of a point beside and before the prop. */
  at(dx: number, dz: number): readonly [x: number, z: number];
  place(model: string, x: number, z: number, height: number, yaw: number, options?: PlaceOptions): void;
}

/** Two more trees beside each tree of the border, smaller: [dx, dz, share of the height]. */
const BORDER_SATELLITES = [
  [2.8, 2.6, 0.84],
  [-2.4, -2.9, 0.78],
] as const;

export function madeEntry(make: (context: PropMakeContext) => void, uses: readonly string[] = []): PropEntry {
  return { models: [], uses, make };
}

/** A tree, or with `border` a clump of three where the map ends. */
export function modelEntry(
  models: readonly string[],
  { scale = 1, border }: { scale?: number; border?: readonly string[] } = {},
): PropEntry {
  return {
    models,
    scale,
    uses: [...models, ...(border ?? [])],
    make({ p, at, place }) {
      const height = p.height * scale;
      const clump = p.kind === "border" ? border : undefined;
      const list = clump ?? models;
      place(spotPick(list, p.x, p.z), p.x, p.z, height, p.yaw);
      if (!clump) return;
      BORDER_SATELLITES.forEach(([dx, dz, share], s) => {
        const [x, z] = at(dx, dz);
        place(spotPick(clump, x, z, s + 1), x, z, height * share, p.yaw + 2.1 * s);
      });
    },
  };
}

/** 0 to 996: chance that is the same on every client. */
export function spotHash(x: number, z: number, salt = 0): number {
  const a = Math.imul(Math.round(10 * x) + 7919 * salt, 73856093);
  const b = Math.imul(Math.round(10 * z), 19349663);
  return ((a ^ b) >>> 0) % 997;
}

export function spotPick<T>(list: readonly T[], x: number, z: number, salt = 0): T {
  return list[spotHash(x, z, salt) % list.length]!;
}

export function propPose({ x, z, yaw }: PlacedModel): KitPose {
  return { x, z, yaw };
}
