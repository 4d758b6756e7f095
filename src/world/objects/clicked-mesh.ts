import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";

/** Metres before the player from which on something hides him. */
const SEEN_THROUGH_GAP = 2;

/**
 * Which of these meshes a click hit, in pixels of the page. What stands between the camera and the player is drawn
 * see-through, so the click meant what lies behind it.
 */
export function clickedMesh(
  scene: Scene,
  x: number,
  y: number,
  mayHit: (mesh: AbstractMesh) => boolean,
): AbstractMesh | null {
  const { left, top } = scene.getEngine().getRenderingCanvas()!.getBoundingClientRect();
  const { pickedMesh, distance } = scene.pick(x - left, y - top, mayHit);
  const camera = scene.activeCamera;
  const isSeenThrough = camera instanceof ArcRotateCamera && distance < camera.radius - SEEN_THROUGH_GAP;
  return isSeenThrough ? null : pickedMesh;
}
