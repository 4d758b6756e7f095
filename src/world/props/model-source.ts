/** What the scene needs of the store of loaded models. */
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";

export interface ModelSource {
  /** Models come in their low versions. */
  readonly lowDetail: boolean;
  hasProp(key: string): boolean;
  /** At height 0 of the world; null when not loaded. */
  prop(key: string, x: number, z: number, height: number, yaw?: number): TransformNode | null;
  /** Half the width and depth of a prop that is scaled to a height of 1 m; `height` is its real one. */
  propBounds(key: string): { halfX: number; halfZ: number; height: number } | null;
  character(key: string, height: number): { readonly root: TransformNode } | null;
}
