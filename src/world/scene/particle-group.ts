import type { Scene } from "@babylonjs/core/scene";
import { keepParticlesAboveGround } from "./particles-above-ground";

/**
 * What shines and smokes in the air is drawn after the world, which still hides it: first the particles, then the
 * sprites of effects, which smoke would cover.
 */
export const PARTICLE_GROUP = 1;

export function useParticleGroup(scene: Scene): void {
  keepParticlesAboveGround();
  scene.setRenderingAutoClearDepthStencil(PARTICLE_GROUP, false);
  scene.onBeforeRenderObservable.add(() => {
    for (let i = 0; i < scene.particleSystems.length; i++) {
      const system = scene.particleSystems[i]!;
      if (system.renderingGroupId !== PARTICLE_GROUP) system.renderingGroupId = PARTICLE_GROUP;
    }
  });
}
