/** Particles that nobody can see are neither moved nor drawn: their emitter is taken off for the frame. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { IParticleSystem } from "@babylonjs/core/Particles/IParticleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { outsideFrustum } from "./frustum";

/** Metres that particles fly beyond their emitter. */
const PARTICLE_CULL_MARGIN = 15;

/** Some systems place their particles themselves, wherever the emitter is. */
type SelfPlacing = IParticleSystem & { startPositionFunction?: unknown };

export interface ParticleCulling {
  /** Systems held back in the last frame. */
  readonly culled: number;
  dispose(): void;
}

export function cullParticles(scene: Scene, far: () => number): ParticleCulling {
  let culled = 0;
  const held: IParticleSystem[] = [];
  const emitters: (AbstractMesh | Vector3)[] = [];

  const before = scene.onBeforeParticlesRenderingObservable.add(() => {
    const camera = scene.activeCamera;
    const planes = scene.frustumPlanes;
    if (!camera || !planes) return;
    const range = (far() + PARTICLE_CULL_MARGIN) ** 2;
    const systems: readonly SelfPlacing[] = scene.particleSystems;
    for (let i = 0; i < systems.length; i++) {
      const system = systems[i]!;
      const { emitter } = system;
      if (!emitter || system.startPositionFunction || !system.isStarted()) continue;
      const at = emitter instanceof Vector3 ? emitter : emitter.absolutePosition;
      const isFar = Vector3.DistanceSquared(camera.globalPosition, at) > range;
      if (!isFar && !outsideFrustum(planes, at.x, at.y, at.z, PARTICLE_CULL_MARGIN)) continue;
      // An unseen burst is dropped: else it would start when the camera turns to it.
      if (system.targetStopDuration > 0) system.stop();
      if (system.manualEmitCount > 0) system.manualEmitCount = 0;
      held.push(system);
      emitters.push(emitter);
      system.emitter = null;
    }
    culled = held.length;
  });

  const after = scene.onAfterParticlesRenderingObservable.add(() => {
    for (let i = 0; i < held.length; i++) held[i]!.emitter = emitters[i]!;
    held.length = 0;
    emitters.length = 0;
  });

  return {
    get culled() {
      return culled;
    },
    dispose() {
      before.remove();
      after.remove();
    },
  };
}
