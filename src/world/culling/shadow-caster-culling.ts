/**
 * Only what stands near the player casts shadows. Coarse candidates are chosen a few times a second, and only those are
 * tested in every frame. Of cascades, each draws only what can throw a shadow into it.
 */

import { CascadedShadowGenerator } from "@babylonjs/core/Lights/Shadows/cascadedShadowGenerator";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import type { Point } from "#shared/protocol/words";
import { outsideFrustum } from "./frustum";
import { KeptShadows } from "./kept-shadows";

/** Metres. */
const SHADOW_CULL = { margin: 8, moveM: 2, everyMs: 250 } as const;

/** In the last frame: casters that were offered, and those that were drawn. */
export interface CasterCounts {
  listed: number;
  drawn: number;
}

/** `reach` in metres; without a target every caster is drawn. */
export function cullShadowCasters(
  shadows: ShadowGenerator,
  scene: Scene,
  target: () => Point | null,
  reach: () => number,
  clock: () => number = () => performance.now(),
): Readonly<CasterCounts> {
  const map = shadows.getShadowMap();
  if (!map) return { listed: 0, drawn: 0 };
  const kept = KeptShadows.of(shadows);
  const candidates = new Candidates();
  const drawn: AbstractMesh[] = [];
  const inCascade: AbstractMesh[] = [];
  const ofThisPass = (): AbstractMesh[] => {
    return shadows instanceof CascadedShadowGenerator ? chooseInView(scene, drawn, inCascade) : drawn;
  };
  const built = { offered: -1, reach: 0, at: 0, x: 0, z: 0 };
  let frame = -1;
  let listed = 0;

  map.getCustomRenderList = (_layer, offered) => {
    const centre = target();
    listed = offered?.length ?? 0;
    if (!centre || !offered) {
      built.offered = -1;
      frame = -1;
      return offered as AbstractMesh[] | null;
    }
    if (frame === scene.getFrameId() && !kept) return ofThisPass(); // already chosen in this frame, for another cascade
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
      const differ = candidates.choose(offered, centre, radius + SHADOW_CULL.margin);
      if (differ && !kept?.drawing) kept?.forget();
      built.offered = offered.length;
      built.reach = radius;
      built.at = now;
      built.x = centre.x;
      built.z = centre.z;
    }
    drawn.length = 0;
    if (!kept || kept.drawing) candidates.addStill(centre, radius, drawn);
    if (!kept?.drawing) candidates.addMoving(centre, radius, drawn);
    return ofThisPass();
  };
  return {
    get listed() {
      return listed;
    },
    get drawn() {
      return frame === -1 ? listed : drawn.length;
    },
  };
}

/** Casters whose shadows may reach into the circle before the next choice. */
class Candidates {
  /** Trees and stones. `circles` has x, z and radius of each: asking the meshes themselves takes ten times as long. */
  private readonly still: AbstractMesh[] = [];
  private readonly circles: number[] = [];
  private readonly moving: AbstractMesh[] = [];

  /** True when the list of things that stand still has changed. */
  choose(meshes: readonly AbstractMesh[], centre: Readonly<Point>, reach: number): boolean {
    const { still, circles, moving } = this;
    const before = still.length;
    let count = 0;
    let differs = false;
    circles.length = moving.length = 0;
    for (let i = 0; i < meshes.length; i++) {
      const mesh = meshes[i]!;
      if (!isShown(mesh) || !mesh.isEnabled() || !isNear(mesh, centre, reach)) continue;
      if (!mesh.isWorldMatrixFrozen || mesh.parent || mesh.alwaysSelectAsActiveMesh) {
        moving.push(mesh);
        continue;
      }
      const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
      if (still[count] !== mesh) differs = true;
      still[count++] = mesh;
      circles.push(centerWorld.x, centerWorld.z, radiusWorld);
    }
    still.length = count;
    return differs || count !== before;
  }

  addStill({ x, z }: Readonly<Point>, reach: number, out: AbstractMesh[]): void {
    const { still, circles } = this;
    for (let i = 0; i < still.length; i++) {
      const dx = circles[3 * i]! - x;
      const dz = circles[3 * i + 1]! - z;
      const limit = reach + circles[3 * i + 2]!;
      if (dx * dx + dz * dz <= limit * limit && isShown(still[i]!)) out.push(still[i]!);
    }
  }

  /** @frame */
  addMoving(centre: Readonly<Point>, reach: number, out: AbstractMesh[]): void {
    const { moving } = this;
    for (let i = 0; i < moving.length; i++) {
      const mesh = moving[i]!;
      if (isShown(mesh) && isNear(mesh, centre, reach)) out.push(mesh);
    }
  }
}

/** @frame Tests only the sides of the cascade's view: what stands nearer to the sun throws its shadow into it, too. */
function chooseInView({ frustumPlanes }: Scene, meshes: readonly AbstractMesh[], out: AbstractMesh[]): AbstractMesh[] {
  const SIDES = 2;
  out.length = 0;
  for (let i = 0; i < meshes.length; i++) {
    const mesh = meshes[i]!;
    const { centerWorld, radiusWorld } = mesh.getBoundingInfo().boundingSphere;
    const { x, y, z } = centerWorld;
    if (mesh.alwaysSelectAsActiveMesh || !outsideFrustum(frustumPlanes, x, y, z, radiusWorld, SIDES)) out.push(mesh);
  }
  return out;
}

/** Figures are hidden while a crowd draws them. */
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
