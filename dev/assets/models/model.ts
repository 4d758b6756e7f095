import type { Part } from "../kit/joinery/bake";
import type { LeafLook } from "../kit/joinery/leaf-sheet";
import type { Solid } from "../kit/joinery/solid";

/** One model of the game: wood, stone and cloth painted into a picture of its own, and leaves that share a sheet. */
export interface Model {
  /** Below `/assets/`, without `.glb`. */
  path: string;
  /** Side of the painted picture. */
  texels: number;
  material?: string;
  /** Files that the game reads as text carry their bytes inside. */
  ending?: "glb" | "gltf";
  /** The game never asks for a `_low` file of this one. */
  single?: boolean;
  /** Sparse: the plain variant for the distance and for weak machines. */
  build: (sparse: boolean) => {
    solids: readonly Solid[];
    leaves?: { part: Part; sheet: LeafLook };
    /** What needs a material of its own: flames, and levels of detail. */
    apart?: readonly { material: string; texels: number; solids: readonly Solid[] }[];
  };
}
