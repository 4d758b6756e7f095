/** The place on the ground under the pointer, for those who walk by clicking. */
import type { Camera } from "@babylonjs/core/Cameras/camera";
import { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";
import type { Point } from "#shared/protocol/words";
import { groundHeight, terrainGrid } from "./ground-height";

interface Vector {
  x: number;
  y: number;
  z: number;
}

/** Page pixels; `height` counts where the ray meets no terrain. */
export function pickGround(scene: Scene, camera: Camera, x: number, y: number, height: number): Point | null {
  const canvas = scene.getEngine().getRenderingCanvasClientRect();
  const ray = scene.createPickingRay(x - (canvas?.left ?? 0), y - (canvas?.top ?? 0), Matrix.Identity(), camera);
  const hit = terrainGrid() && marchToGround(ray.origin, ray.direction, groundHeight);
  return hit ?? rayToPlane(ray.origin, ray.direction, height);
}

/** Steps along the ray until it is under the ground, then halves the last step. */
export function marchToGround(
  origin: Vector,
  direction: Vector,
  height: (x: number, z: number) => number,
  farthest = 400,
  step = 0.5,
): Point | null {
  const length = Math.hypot(direction.x, direction.y, direction.z) || 1;
  const dx = direction.x / length;
  const dy = direction.y / length;
  const dz = direction.z / length;
  const isAbove = (t: number) => origin.y + dy * t > height(origin.x + dx * t, origin.z + dz * t);
  if (!isAbove(0)) return null;
  let above = 0;
  let below = step;
  while (isAbove(below)) {
    above = below;
    below += step;
    if (below > farthest) return null;
  }
  for (let i = 0; i < 20; i++) {
    const middle = (above + below) / 2;
    if (isAbove(middle)) above = middle;
    else below = middle;
  }
  return { x: origin.x + dx * below, z: origin.z + dz * below };
}

export function rayToPlane(origin: Vector, direction: Vector, height: number): Point | null {
  if (Math.abs(direction.y) < 1e-6) return null;
  const t = (height - origin.y) / direction.y;
  return t > 0 ? { x: origin.x + direction.x * t, z: origin.z + direction.z * t } : null;
}
