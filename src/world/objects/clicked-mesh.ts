import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";

/** Which of these meshes a click hit, in pixels of the page. `within`: metres from the camera. */
export function clickedMesh(
  scene: Scene,
  x: number,
  y: number,
  within: number,
  mayHit: (mesh: AbstractMesh) => boolean,
): AbstractMesh | null {
  const { left, top } = scene.getEngine().getRenderingCanvas()!.getBoundingClientRect();
  const { pickedMesh, distance } = scene.pick(x - left, y - top, mayHit);
  return distance <= within ? pickedMesh : null;
}
