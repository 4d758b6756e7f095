/**
 * Releases disposed meshes: the engine remembers what is long gone. Renderers of glows and shadows keep the list of what they drew last, which is
 * never emptied, only written over: players and monsters would stay in memory with all their bones. And with each
 * renderer that goes, every mesh of the scene notes so, also those that it never drew.
 */
import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import type { Scene } from "@babylonjs/core/scene";

export function releaseDisposedMeshes(scene: Scene): void {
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

export function releaseDisposedRenderers(engine: AbstractEngine): void {
  engine.releaseRenderPassId = (id) => {
    delete engine.getRenderPassNames()[id];
    for (const mesh of engine.scenes.flatMap(({ meshes }) => meshes)) {
      mesh._releaseRenderPassId(id);
      for (const part of mesh.subMeshes ?? []) if (part._getDrawWrapper(id)) part._removeDrawWrapper(id);
    }
  };
}
