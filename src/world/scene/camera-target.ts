import { TargetCamera } from "@babylonjs/core/Cameras/targetCamera";
import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";

/** What the active camera looks at, which is where the player stands; null before there is a camera. */
export function cameraTarget(scene: Scene): Readonly<Vector3> | null {
  const camera = scene.activeCamera;
  return camera instanceof TargetCamera ? camera.target : null;
}
