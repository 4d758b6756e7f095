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
  const candidates = new Candidates();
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
      candidates.choose(offered, centre, radius + SHADOW_CULL.margin);
      built.offered = offered.length;
      built.reach = radius;
      built.at = now;
      built.x = centre.x;
      built.z = centre.z;
    }
    candidates.keepNear(centre, radius, drawn);
    return drawn;
  };
}

/** Those that may reach into the circle before they are chosen again. */
class Candidates {
  /** Trees and stones: where they are and how wide, three numbers each. Asking hundreds of meshes takes ten times as long. */
  private readonly still: AbstractMesh[] = [];
  private readonly circles: number[] = [];
  private readonly moving: AbstractMesh[] = [];

  choose(meshes: readonly AbstractMesh[], centre: Readonly<Point>, reach: number): void {
    const { still, circles, moving } = this;
    still.length = circles.length = moving.length = 0;
    for (let i = 0; i < meshes.length; i++) {
      const mesh = meshes[i]!;
      if (!isShown(mesh) || !isNear(mesh, centre, reach)) continue;
      if (!mesh.isWorldMatrixFrozen || mesh.parent || mesh.alwaysSelectAsActiveMesh) {
        moving.push(mesh);
        continue;
      }
      const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
      still.push(mesh);
      circles.push(centerWorld.x, centerWorld.z, radiusWorld);
    }
  }

  /** @frame */
  keepNear(centre: Readonly<Point>, reach: number, out: AbstractMesh[]): void {
    const { still, circles, moving } = this;
    const { x, z } = centre;
    let count = 0;
    for (let i = 0; i < still.length; i++) {
      const dx = circles[3 * i]! - x;
      const dz = circles[3 * i + 1]! - z;
      const limit = reach + circles[3 * i + 2]!;
      if (dx * dx + dz * dz <= limit * limit && isShown(still[i]!)) out[count++] = still[i]!;
    }
    for (let i = 0; i < moving.length; i++) {
      const mesh = moving[i]!;
      if (isShown(mesh) && isNear(mesh, centre, reach)) out[count++] = mesh;
    }
    out.length = count;
  }
}

/** Figures that a crowd draws come and go. */
function isShown(mesh: AbstractMesh): boolean {
  return mesh.isVisible && !mesh.isDisposed();
}

function isNear(mesh: AbstractMesh, { x, z }: Readonly<Point>, reach: number): boolean {
  if (mesh.alwaysSelectAsActiveMesh) return true; // bodies in view, which cast only while they are near
  const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
  const dx = centerWorld.x - x;
  const dz = centerWorld.z - z;
  const limit = reach + radiusWorld;
  return dx * dx + dz * dz <= limit * limit;
}
