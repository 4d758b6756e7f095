/**
 * Renderers of glows and shadows keep the list of what they drew last. It is never emptied, only written over, so
 * players and monsters that are long gone would stay in memory with all their bones.
 */
import type { Scene } from "@babylonjs/core/scene";

export function forgetGoneMeshes(scene: Scene): void {
  scene.onMeshRemovedObservable.add(() => {
    for (const renderer of scene.objectRenderers) {
      renderer.getActiveMeshes().dispose();
      renderer.renderingManager.freeRenderingGroups();
    }
  });
}
