import type { Material } from "@babylonjs/core/Materials/material";

/**
 * Copies a material, and hides the scene's meshes from the engine meanwhile: for each property that is set, it would
 * search all of them for users of the copy, which has none yet. Returns the material itself if the engine can't copy
 * it.
 */
export function copyMaterial<M extends Material>(material: M, name: string, change?: (copy: M) => void): M {
  const scene = material.getScene();
  const { meshes } = scene;
  scene.meshes = [];
  try {
    const copy = material.clone(name) as M | null;
    if (copy) change?.(copy);
    return copy ?? material;
  } finally {
    scene.meshes = meshes;
  }
}
