/**
 * The engine compiles a shader when it first draws a material, which delays the frame in which a new kind of monster or
 * house comes into view. Here shaders are compiled before that, at most one a frame.
 */
import type { Material } from "@babylonjs/core/Materials/material";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { Steps } from "#shared/steps";

/** Compiles the shaders of the whole scene before the first frame, also those for shadows. True when all are ready. */
export function* compileShaders(scene: Scene): Steps<boolean> {
  let areReady = true;
  for (const mesh of [...scene.meshes]) {
    if (!isDrawn(mesh)) continue;
    if (!mesh.isReady(true, mesh.forcedInstanceCount > 0)) areReady = false;
    yield;
  }
  return areReady;
}

/** True for meshes that are drawn themselves: neither instances nor hidden figures that the crowd draws. */
function isDrawn(mesh: AbstractMesh): mesh is Mesh {
  return !mesh.isAnInstance && (mesh.isVisible || mesh.hasInstances);
}

/** Meshes checked in a frame. */
const CHECKS = 20;

export function precompileShaders(scene: Scene): void {
  const compiled = new WeakSet<Material>();
  let next = 0;
  scene.onBeforeAnimationsObservable.add(() => {
    const { meshes } = scene;
    for (let checks = 0; checks < CHECKS && meshes.length > 0; checks++) {
      next = (next + 1) % meshes.length;
      const mesh = meshes[next]!;
      if (!isDrawn(mesh)) continue;
      const parts = mesh.subMeshes;
      for (let i = 0; i < (parts?.length ?? 0); i++) {
        const part = parts[i]!;
        const material = part.getMaterial(false);
        if (!material || part.effect || compiled.has(material)) continue;
        const instanced = mesh.hasInstances || mesh.hasThinInstances;
        if (material.isReadyForSubMesh(mesh, part, instanced)) compiled.add(material);
        return;
      }
    }
  });
}
