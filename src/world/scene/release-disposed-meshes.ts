/**
 * Releases disposed meshes, which the engine would keep in memory with all their bones: renderers of glows and shadow
 * maps never clear the list of what they drew last, only write over it. And each disposed renderer leaves an entry in
 * every mesh of the scene, also in those that it never drew.
 * @engine Memory grows while one plays when this no longer fits.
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
    someAreGone = false; // frees once a frame, not once a mesh: hundreds can go at the same time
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
