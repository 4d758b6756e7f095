import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";

/** Frees the vertex data of all meshes that aren't pickable: picking reads it. */
export function freeCpuGeometry(scene: Scene): void {
  for (const mesh of scene.meshes) if (!mesh.isPickable) freeVertices(mesh);
}

/** Frees vertex data that the GPU already has. A model's data would keep its whole file in memory. */
export function freeVertices(mesh: AbstractMesh): void {
  if (!(mesh instanceof Mesh)) return;
  mesh._internalAbstractMeshDataInfo._positions = null; // as moved by the bones, left over from measuring the model
  if (mesh.getIndices()?.length) mesh.geometry!.clearCachedData(); // cleared twice, the mesh would lose its index count
}
