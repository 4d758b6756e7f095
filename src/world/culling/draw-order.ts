import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { Scene } from "@babylonjs/core/scene";

/** Solid things that share a shader are drawn one after the other: each change of it costs more than their order gains. */
export function sortByShader(scene: Scene): void {
  scene.setRenderingOrder(0, (a, b) => shaderOf(a) - shaderOf(b) || materialOf(a) - materialOf(b));
}

function shaderOf(part: SubMesh): number {
  return part.effect?.uniqueId ?? 0;
}

function materialOf(part: SubMesh): number {
  return part.getMaterial()?.uniqueId ?? 0;
}
