import type { Scene } from "@babylonjs/core/scene";

/** Everything in view can be drawn as it should look: its shaders and textures are there. Asks for those that are not. */
export function isPictureWhole(scene: Scene): boolean {
  const { data, length } = scene.getActiveMeshes();
  let isWhole = true;
  for (let i = 0; i < length; i++) {
    const drawn = data[i]!.getLOD(scene.activeCamera!); // far models are drawn as coarser ones or not at all
    if (!drawn || drawn.getTotalVertices() === 0) continue; // the crowd shows only figures whose shaders are there
    if (!drawn.isReady(true)) isWhole = false;
  }
  return isWhole;
}
