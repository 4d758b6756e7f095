import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";

/**
 * Lets go of the corners of what stands for good: the graphics card has them, and nobody else asks for them. What can be
 * clicked keeps them.
 */
export function freeCpuGeometry(scene: Scene): void {
  for (const mesh of scene.meshes) {
    if (mesh instanceof Mesh && mesh.isWorldMatrixFrozen && !mesh.isPickable) mesh.geometry?.clearCachedData();
  }
}
