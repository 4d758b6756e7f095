/**
 * Leaves out of the shadow map what stands too far away to throw a shadow near the player. The engine would draw every
 * tree of the map into it, in every frame.
 */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Point } from "../../shared/protocol/words";

/** Metres that a shadow may fall. */
const LONGEST_SHADOW = 15;

/** `player` is read in every frame; `reach`: metres of ground around it that show shadows. */
export function drawNearCasters(shadows: ShadowGenerator, player: Readonly<Point>, reach: number): void {
  const map = shadows.getShadowMap();
  if (!map) return;
  const near: AbstractMesh[] = [];
  map.getCustomRenderList = (_pass, casters, count) => {
    if (!casters) return null;
    near.length = 0;
    for (let i = 0; i < count; i++) {
      const caster = casters[i]!;
      if (!caster.isWorldMatrixFrozen || isNear(caster, player, reach + LONGEST_SHADOW)) near.push(caster);
    }
    return near;
  };
}

function isNear(caster: AbstractMesh, { x, z }: Readonly<Point>, metres: number): boolean {
  const { centerWorld, radiusWorld } = caster.getBoundingInfo().boundingSphere;
  const reach = metres + radiusWorld;
  return (centerWorld.x - x) ** 2 + (centerWorld.z - z) ** 2 <= reach * reach;
}
