/**
 * Draws the particles of many systems at once: those of all fires, or the motes of everybody's gear. Each system still
 * moves its own; with the same picture they differ in nothing that the shader has to know.
 */
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Particle } from "@babylonjs/core/Particles/particle";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";

export class ParticlesTogether {
  private readonly systems: ParticleSystem[] = [];
  private readonly all: ParticleSystem;

  /** `most`: particles that are drawn; `blendMode`: as the engine's particle systems have it. */
  constructor(
    name: string,
    private readonly scene: Scene,
    texture: BaseTexture,
    private readonly most: number,
    blendMode = ParticleSystem.BLENDMODE_ADD,
  ) {
    const all = new ParticleSystem(name, most, scene);
    all.particleTexture = texture as ParticleSystem["particleTexture"];
    all.blendMode = blendMode;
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
      if (!emitter || ("isEnabled" in emitter && !(emitter as AbstractMesh).isEnabled())) continue;
      for (let k = 0; k < particles.length && count < this.most; k++) out[count++] = particles[k]!;
    }
    out.length = count;
  }
}
