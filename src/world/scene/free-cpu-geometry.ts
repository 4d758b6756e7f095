import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";

/** Of all that is there, but for pickable meshes: picking reads it. */
export function freeCpuGeometry(scene: Scene): void {
  for (const mesh of scene.meshes) if (!mesh.isPickable) freeVertices(mesh);
}

/** The GPU has them already. A model's would keep its whole file in memory. */
export function freeVertices(mesh: AbstractMesh): void {
  if (!(mesh instanceof Mesh)) return;
  mesh._internalAbstractMeshDataInfo._positions = null; // where the bones moved them while the model was measured
  if (mesh.getIndices()?.length) mesh.geometry!.clearCachedData(); // a second time, the engine would forget how many there are
}
