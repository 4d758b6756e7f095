import type { Material } from "@babylonjs/core/Materials/material";

/**
 * For each property that changes, the engine goes through all meshes of the scene to tell those that wear the material.
 * None wears a new copy yet, also while `change` is at work on it. Itself where the engine has no copy of its kind.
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
