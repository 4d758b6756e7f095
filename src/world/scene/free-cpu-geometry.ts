import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";

/**
 * Frees the vertex data of static meshes, which the GPU has already. Pickable meshes keep theirs: picking reads it.
 */
export function freeCpuGeometry(scene: Scene): void {
  for (const mesh of scene.meshes) {
    if (mesh instanceof Mesh && mesh.isWorldMatrixFrozen && !mesh.isPickable) mesh.geometry?.clearCachedData();
  }
}
