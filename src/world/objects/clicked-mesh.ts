import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";

/** Metres. A figure that is only this little behind the hit point gets the click: it may stand on a gate's steps. */
const DEPTH = 1;

/** Which of these meshes a click hit, in pixels of the page. `within`: metres along the ground from the camera. */
export function clickedMesh(
  scene: Scene,
  x: number,
  y: number,
  within: number,
  mayHit: (mesh: AbstractMesh) => boolean,
): AbstractMesh | null {
  const { left, top } = scene.getEngine().getRenderingCanvas()!.getBoundingClientRect();
  const { pickedMesh, pickedPoint } = scene.pick(x - left, y - top, mayHit);
  if (!pickedPoint) return null;
  const eye = scene.activeCamera!.globalPosition;
  return groundDistance(pickedPoint.x - eye.x, pickedPoint.z - eye.z) <= within - DEPTH ? pickedMesh : null;
}
