/**
 * Renderers of glows and shadows keep the list of what they drew last. It is never emptied, only written over, so
 * players and monsters that are long gone would stay in memory with all their bones.
 */
import type { Scene } from "@babylonjs/core/scene";

export function forgetGoneMeshes(scene: Scene): void {
  let someAreGone = false;
  scene.onMeshRemovedObservable.add(() => {
    someAreGone = true;
  });
  scene.onBeforeAnimationsObservable.add(() => {
    if (!someAreGone) return;
    someAreGone = false; // once a frame: a crowd leaves by the hundred
    for (const renderer of scene.objectRenderers) {
      renderer.getActiveMeshes().dispose();
      renderer.renderingManager.freeRenderingGroups();
    }
  });
}
