/**
 * Draws the particles of many systems in one draw call: those of all fires, or the motes of everybody's gear. Each
 * system still moves its own; with the same texture they share all uniforms.
 */
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { Particle } from "@babylonjs/core/Particles/particle";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";

interface Part {
  system: ParticleSystem;
  pace: () => number;
}

const everyFrame = (): number => 1;

export class ParticleBatch {
  private readonly parts: Part[] = [];
  private readonly all: ParticleSystem;

  /** `most`: particles drawn at most; `blendMode`: as the engine's particle systems have it. */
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
    all.startPositionFunction = () => {}; // else it would be culled while its emitter is out of view
    all.updateFunction = (particles) => this.gather(particles);
    all.start();
    this.all = all;
  }

  /** `pace`: 1 to move in every frame, 3 in every third; 0 to rest unseen. */
  add(system: ParticleSystem, pace = everyFrame): void {
    const part: Part = { system, pace };
    const animate = system.animate.bind(system);
    let frame = this.parts.length; // different starts, so that systems with the same pace take turns
    let passed = 0;
    system.animate = () => {
      const every = pace();
      passed = every === 0 ? 0 : passed + this.scene.getAnimationRatio();
      if (every === 0 || ++frame % every !== 0) return;
      system.preWarmStepOffset = passed;
      passed = 0;
      animate(true); // moves them, without uploading anything to the GPU
    };
    system.render = () => 0;
    this.parts.push(part);
    system.onDisposeObservable.addOnce(() => this.parts.splice(this.parts.indexOf(part), 1));
  }

  dispose(): void {
    this.all.dispose(false);
  }

  /** @frame Collects the particles of all systems, as the last frame has moved them. */
  private gather(out: Particle[]): void {
    let count = 0;
    for (let i = 0; i < this.parts.length; i++) {
      const { system, pace } = this.parts[i]!;
      const { emitter, particles } = system;
      if (pace() === 0 || !emitter || ("isEnabled" in emitter && !(emitter as AbstractMesh).isEnabled())) continue;
      for (let k = 0; k < particles.length && count < this.most; k++) out[count++] = particles[k]!;
    }
    out.length = count;
  }
}
