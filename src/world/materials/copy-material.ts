import type { Material } from "@babylonjs/core/Materials/material";

/**
 * For each property that changes, the engine goes through all meshes of the scene to tell those that wear the material.
 * None wears a new copy. Itself where the engine has no copy of its kind.
 */
export function copyMaterial<M extends Material>(material: M, name: string): M {
  const scene = material.getScene();
  const { meshes } = scene;
  scene.meshes = [];
  try {
    return (material.clone(name) as M | null) ?? material;
  } finally {
    scene.meshes = meshes;
  }
}
