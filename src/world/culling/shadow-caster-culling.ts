/**
 * Only what stands near the player casts shadows. Coarse candidates are chosen a few times a second, and only those are
 * tested in every frame.
 */

import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";

/** Metres. */
const SHADOW_CULL = { margin: 8, moveM: 2, everyMs: 250 } as const;

/** `reach` in metres; without a target every caster is drawn. */
export function cullShadowCasters(
  shadows: ShadowGenerator,
  scene: Scene,
  target: () => Point | null,
  reach: () => number,
  clock: () => number = () => performance.now(),
): void {
  const map = shadows.getShadowMap();
  if (!map) return;
  const candidates: AbstractMesh[] = [];
  const drawn: AbstractMesh[] = [];
  const built = { offered: -1, reach: 0, at: 0, x: 0, z: 0 };
  let frame = -1;

  map.getCustomRenderList = (_layer, offered) => {
    const centre = target();
    if (!centre || !offered) {
      built.offered = -1;
      frame = -1;
      return offered as AbstractMesh[] | null;
    }
    if (frame === scene.getFrameId()) return drawn; // the same for every cascade
    frame = scene.getFrameId();
    const radius = reach();
    const now = clock();
    const moved = groundDistance(centre.x - built.x, centre.z - built.z);
    const stale =
      built.offered !== offered.length ||
      built.reach !== radius ||
      now - built.at >= SHADOW_CULL.everyMs ||
      moved > SHADOW_CULL.moveM;
    if (stale) {
      keepNear(offered, centre, radius + SHADOW_CULL.margin, candidates);
      built.offered = offered.length;
      built.reach = radius;
      built.at = now;
      built.x = centre.x;
      built.z = centre.z;
    }
    keepNear(candidates, centre, radius, drawn, false);
    return drawn;
  };
}

/** Fills `out` with those whose bounding sphere reaches into the circle. `hidden`: also those that may be shown again soon. */
function keepNear(
  meshes: readonly AbstractMesh[],
  centre: Readonly<Point>,
  reach: number,
  out: AbstractMesh[],
  hidden = true,
): void {
  let count = 0;
  for (let i = 0; i < meshes.length; i++) {
    const mesh = meshes[i]!;
    if (mesh.isDisposed() || !(hidden || mesh.isVisible)) continue;
    if (mesh.alwaysSelectAsActiveMesh) {
      out[count++] = mesh; // bodies in view, which cast only while they are near
      continue;
    }
    const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
    const dx = centerWorld.x - centre.x;
    const dz = centerWorld.z - centre.z;
    const limit = reach + radiusWorld;
    if (dx * dx + dz * dz <= limit * limit) out[count++] = mesh;
  }
  out.length = count;
}
