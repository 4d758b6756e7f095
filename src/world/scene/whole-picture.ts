import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { ISmartArrayLike } from "@babylonjs/core/Misc/smartArray";
import type { Scene } from "@babylonjs/core/scene";

type Meshes = ISmartArrayLike<AbstractMesh>;

/** True when the shaders and textures of everything in view are ready. Requests those that are missing. */
export function isPictureWhole(scene: Scene, { data, length }: Meshes = scene.getActiveMeshes()): boolean {
  let isWhole = true;
  for (let i = 0; i < length; i++) {
    const drawn = data[i]!.getLOD(scene.activeCamera!); // far models are drawn as coarser ones or not at all
    if (!drawn || drawn.getTotalVertices() === 0) continue; // the crowd shows only figures whose shaders are there
    if (!drawn.isReady(true)) isWhole = false;
  }
  return isWhole;
}

/** For use between two frames: the engine's own list is emptied as soon as any mesh is disposed. */
export function meshesInView(scene: Scene): Meshes {
  const { data, length } = scene.getActiveMeshCandidates();
  const planes = scene.frustumPlanes;
  const inView = data
    .slice(0, length)
    .filter(
      (mesh) => mesh.isVisible && mesh.isEnabled() && (mesh.alwaysSelectAsActiveMesh || mesh.isInFrustum(planes)),
    );
  return { data: inView, length: inView.length };
}
