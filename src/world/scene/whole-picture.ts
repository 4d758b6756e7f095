import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { ISmartArrayLike } from "@babylonjs/core/Misc/smartArray";
import type { Scene } from "@babylonjs/core/scene";

type Meshes = ISmartArrayLike<AbstractMesh>;

/** Everything in view can be drawn as it should look: its shaders and textures are there. Asks for those that are not. */
export function isPictureWhole(scene: Scene, { data, length }: Meshes = scene.getActiveMeshes()): boolean {
  let isWhole = true;
  for (let i = 0; i < length; i++) {
    const drawn = data[i]!.getLOD(scene.activeCamera!); // far models are drawn as coarser ones or not at all
    if (!drawn || drawn.getTotalVertices() === 0) continue; // the crowd shows only figures whose shaders are there
    if (!drawn.isReady(true)) isWhole = false;
  }
  return isWhole;
}

/** Between two frames: the engine forgets what it has drawn as soon as any mesh is disposed. */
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
