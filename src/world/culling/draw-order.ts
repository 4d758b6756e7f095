import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { Scene } from "@babylonjs/core/scene";

/** Draws solid meshes by shader, not from front to back: switching shaders costs more than that order would save. */
export function sortByShader(scene: Scene): void {
  scene.setRenderingOrder(0, (a, b) => shaderOf(a) - shaderOf(b) || materialOf(a) - materialOf(b));
}

function shaderOf(part: SubMesh): number {
  return part.effect?.uniqueId ?? 0;
}

function materialOf(part: SubMesh): number {
  return part.getMaterial()?.uniqueId ?? 0;
}
