/**
 * Draws the motes of everybody's gear at once. Each piece still moves its own; they differ in nothing that the shader
 * has to know, and as light they can be added up in any order.
 */
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Particle } from "@babylonjs/core/Particles/particle";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";

/** Motes: a hundred players in the finest gear have half of them. */
const MOST = 4096;

export class MotesTogether {
  private readonly systems: ParticleSystem[] = [];
  private readonly all: ParticleSystem;

  constructor(
    private readonly scene: Scene,
    texture: BaseTexture,
  ) {
    const all = new ParticleSystem("gearMotes", MOST, scene);
    all.particleTexture = texture as ParticleSystem["particleTexture"];
    all.blendMode = ParticleSystem.BLENDMODE_ADD;
    all.emitter = Vector3.Zero();
    all.emitRate = 0;
    all.startPositionFunction = () => {}; // else it would rest while its emitter is out of view
    all.updateFunction = (particles) => this.gather(particles);
    all.start();
    this.all = all;
  }

  add(system: ParticleSystem): void {
    const animate = system.animate.bind(system);
    system.animate = () => {
      system.preWarmStepOffset = this.scene.getAnimationRatio();
      animate(true); // moves them, without sending anything to the graphics card
    };
    system.render = () => 0;
    this.systems.push(system);
    system.onDisposeObservable.addOnce(() => this.systems.splice(this.systems.indexOf(system), 1));
  }

  dispose(): void {
    this.all.dispose(false);
  }

  /** @frame As they were left in the frame before. */
  private gather(out: Particle[]): void {
    let count = 0;
    for (let i = 0; i < this.systems.length; i++) {
      const { emitter, particles } = this.systems[i]!;
      if (!(emitter as AbstractMesh | null)?.isEnabled()) continue;
      for (let k = 0; k < particles.length && count < MOST; k++) out[count++] = particles[k]!;
    }
    out.length = count;
  }
}
