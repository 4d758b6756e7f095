import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { FxBlend } from "./effect-material";

export type Range = readonly [min: number, max: number];
export type Rgba = readonly [r: number, g: number, b: number, alpha: number];

export interface EffectParticlesLook {
  blend: FxBlend;
  /** Most particles at a time. */
  capacity: number;
  /** Metres. */
  size: Range;
  /** Seconds. */
  life: Range;
  /** Metres a second. */
  power: Range;
  /** Metres a second², upwards. */
  gravity: number;
}

/** Seconds that pass for particles in a frame. */
export const PARTICLE_STEP = 0.016;

/** A system that stays and emits what `releaseParticles` asks for. */
export function effectParticles(
  scene: Scene,
  name: string,
  texture: BaseTexture,
  look: EffectParticlesLook,
  /** The texture shows several cells. */
  isSheet = false,
): ParticleSystem {
  const system = new ParticleSystem(name, look.capacity, scene, null, isSheet);
  system.particleTexture = texture;
  system.blendMode = look.blend === "add" ? ParticleSystem.BLENDMODE_ADD : ParticleSystem.BLENDMODE_STANDARD;
  system.emitter = new Vector3();
  system.emitRate = 0;
  system.manualEmitCount = 0;
  system.disposeOnStop = false;
  system.updateSpeed = PARTICLE_STEP;
  [system.minSize, system.maxSize] = look.size;
  [system.minLifeTime, system.maxLifeTime] = look.life;
  [system.minEmitPower, system.maxEmitPower] = look.power;
  system.gravity = new Vector3(0, look.gravity, 0);
  system.color1 = new Color4();
  system.color2 = new Color4();
  system.colorDead = new Color4();
  return system;
}

/** A system without new particles stops after this long, because it costs time in each frame. Longer than any frame. */
const IDLE_STOP_SECONDS = 1;

/** Emits particles with the next frame, in addition to those that already wait for it. */
export function releaseParticles(system: ParticleSystem, count: number): void {
  system.manualEmitCount = Math.max(0, system.manualEmitCount) + count;
  system.targetStopDuration = IDLE_STOP_SECONDS;
  system.start();
}
