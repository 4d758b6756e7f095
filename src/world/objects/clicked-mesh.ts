import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";

/** Which of these meshes a click hit, in pixels of the page. */
export function clickedMesh(
  scene: Scene,
  x: number,
  y: number,
  mayHit: (mesh: AbstractMesh) => boolean,
): AbstractMesh | null {
  const { left, top } = scene.getEngine().getRenderingCanvas()!.getBoundingClientRect();
  return scene.pick(x - left, y - top, mayHit).pickedMesh;
}
