/** Particles that fly when a pooled effect starts. */
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { SphereParticleEmitter } from "@babylonjs/core/Particles/EmitterTypes/sphereParticleEmitter";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { type EffectParticlesLook, effectParticles, type Rgba } from "#fx/effect-particles";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { FxKind } from "./fx-kinds";
import type { FxSlot } from "./fx-scheduler";

interface FxBurstSpec extends Omit<EffectParticlesLook, "capacity"> {
  texture: string;
  count: number;
  /** Each particle starts between the two and dies in the third. */
  colors: readonly [Rgba, Rgba, Rgba];
  /** For a variant other than 0. */
  variantColors?: readonly [Rgba, Rgba];
  /** Out of a sphere, out of the upper half of one, or straight up from a disc. */
  shape: "sphere" | "hemi" | "rise";
  /** Metres, like the height above the ground. */
  radius: number;
  y: number;
  /** The radius grows with the effect. */
  sized?: boolean;
  stretched?: boolean;
  spin?: boolean;
  highOnly?: boolean;
}

export const FX_BURSTS: Partial<Record<FxKind, readonly FxBurstSpec[]>> = {
  spin: [
    {
      texture: "spark_04",
      blend: "add",
      count: 14,
      size: [0.15, 0.35],
      life: [0.25, 0.5],
      power: [2, 5],
      gravity: -4,
      shape: "sphere",
      radius: 0.6,
      y: 0.9,
      sized: true,
      stretched: true,
      colors: [
        [1, 0.7, 0.25, 1],
        [1, 0.45, 0.1, 1],
        [1, 0.2, 0, 0],
      ],
    },
  ],
  shockwave: [
    {
      texture: "dirt_02",
      blend: "mix",
      count: 20,
      size: [0.25, 0.55],
      life: [0.5, 0.9],
      power: [4, 8],
      gravity: -18,
      shape: "hemi",
      radius: 0.35,
      y: 0.15,
      sized: true,
      spin: true,
      colors: [
        [0.42, 0.33, 0.22, 1],
        [0.55, 0.45, 0.32, 1],
        [0.4, 0.32, 0.22, 0],
      ],
    },
  ],
  impact: [
    {
      texture: "smoke_04",
      blend: "mix",
      count: 10,
      size: [0.8, 1.5],
      life: [0.5, 0.9],
      power: [0.8, 1.8],
      gravity: 0.3,
      shape: "hemi",
      radius: 0.5,
      y: 0.2,
      spin: true,
      colors: [
        [0.85, 0.78, 0.66, 0.55],
        [0.75, 0.68, 0.56, 0.45],
        [0.7, 0.64, 0.55, 0],
      ],
    },
  ],
  slash: [
    {
      texture: "spark_05",
      blend: "add",
      count: 8,
      size: [0.15, 0.3],
      life: [0.15, 0.3],
      power: [5, 9],
      gravity: -3,
      shape: "sphere",
      radius: 0.2,
      y: 1.05,
      stretched: true,
      colors: [
        [0.9, 0.7, 1, 1],
        [0.7, 0.4, 1, 1],
        [0.5, 0.2, 1, 0],
      ],
    },
  ],
  warcry: [
    {
      texture: "fire_01",
      blend: "add",
      count: 22,
      size: [0.2, 0.45],
      life: [0.5, 0.9],
      power: [2, 4.5],
      gravity: 1.5,
      shape: "rise",
      radius: 0.9,
      y: 0.1,
      spin: true,
      colors: [
        [1, 0.6, 0.2, 1],
        [1, 0.35, 0.08, 1],
        [0.6, 0.08, 0, 0],
      ],
    },
  ],
  shadow: [
    {
      texture: "smoke_04",
      blend: "mix",
      count: 16,
      size: [0.9, 1.7],
      life: [0.4, 0.75],
      power: [0.6, 1.8],
      gravity: 0.5,
      shape: "hemi",
      radius: 0.45,
      y: 0.5,
      spin: true,
      colors: [
        [0.2, 0.12, 0.3, 0.8],
        [0.1, 0.07, 0.16, 0.7],
        [0.08, 0.04, 0.12, 0],
      ],
    },
    {
      texture: "spark_05",
      blend: "add",
      count: 8,
      size: [0.12, 0.26],
      life: [0.2, 0.4],
      power: [2, 5],
      gravity: -2,
      shape: "sphere",
      radius: 0.3,
      y: 1,
      stretched: true,
      colors: [
        [0.85, 0.6, 1, 1],
        [0.6, 0.3, 1, 1],
        [0.4, 0.1, 0.9, 0],
      ],
    },
  ],
  levelUp: [
    {
      texture: "star_06",
      blend: "add",
      count: 30,
      size: [0.15, 0.35],
      life: [0.8, 1.3],
      power: [1.5, 3.5],
      gravity: 0.5,
      shape: "rise",
      radius: 0.7,
      y: 0.1,
      spin: true,
      colors: [
        [1, 0.9, 0.45, 1],
        [1, 0.75, 0.25, 1],
        [1, 0.6, 0.1, 0],
      ],
    },
  ],
  upgradeOk: [
    {
      texture: "star_01",
      blend: "add",
      count: 24,
      size: [0.15, 0.35],
      life: [0.5, 1],
      power: [2, 5],
      gravity: -2,
      shape: "sphere",
      radius: 0.2,
      y: 1.2,
      spin: true,
      colors: [
        [1, 0.9, 0.5, 1],
        [1, 0.72, 0.25, 1],
        [1, 0.55, 0.1, 0],
      ],
      variantColors: [
        [0.85, 0.55, 1, 1],
        [0.6, 0.3, 1, 1],
      ],
    },
  ],
  upgradeFail: [
    {
      texture: "smoke_01",
      blend: "mix",
      count: 14,
      size: [0.9, 1.6],
      life: [0.7, 1.2],
      power: [0.5, 1.2],
      gravity: 0.6,
      shape: "hemi",
      radius: 0.4,
      y: 0.9,
      spin: true,
      colors: [
        [0.6, 0.6, 0.63, 0.75],
        [0.45, 0.45, 0.48, 0.65],
        [0.35, 0.35, 0.38, 0],
      ],
    },
    {
      texture: "spark_05",
      blend: "add",
      count: 6,
      size: [0.12, 0.22],
      life: [0.5, 0.8],
      power: [1, 2],
      gravity: -6,
      shape: "sphere",
      radius: 0.3,
      y: 1.4,
      stretched: true,
      colors: [
        [0.6, 0.5, 0.4, 1],
        [0.45, 0.4, 0.35, 1],
        [0.2, 0.15, 0.1, 0],
      ],
    },
  ],
  bossSpawn: [
    {
      texture: "magic_01",
      blend: "add",
      count: 40,
      size: [0.15, 0.3],
      life: [1, 1.6],
      power: [1, 3],
      gravity: 0.4,
      shape: "rise",
      radius: 1.8,
      y: 0.1,
      spin: true,
      highOnly: true,
      colors: [
        [0.8, 0.5, 1, 1],
        [0.55, 0.3, 1, 1],
        [0.4, 0.1, 0.8, 0],
      ],
    },
  ],
  stoneBreak: [
    {
      texture: "dirt_02",
      blend: "mix",
      count: 18,
      size: [0.25, 0.6],
      life: [0.6, 1],
      power: [4, 8],
      gravity: -18,
      shape: "hemi",
      radius: 0.6,
      y: 0.5,
      spin: true,
      colors: [
        [0.5, 0.5, 0.52, 1],
        [0.38, 0.38, 0.4, 1],
        [0.35, 0.35, 0.37, 0],
      ],
    },
    {
      texture: "smoke_04",
      blend: "mix",
      count: 10,
      size: [1, 2],
      life: [0.7, 1.1],
      power: [0.6, 1.6],
      gravity: 0.2,
      shape: "hemi",
      radius: 0.8,
      y: 0.3,
      spin: true,
      colors: [
        [0.75, 0.72, 0.68, 0.5],
        [0.65, 0.62, 0.58, 0.4],
        [0.6, 0.58, 0.55, 0],
      ],
    },
  ],
  teleport: [
    {
      texture: "magic_01",
      blend: "add",
      count: 24,
      size: [0.15, 0.3],
      life: [0.6, 1],
      power: [1, 2.5],
      gravity: 0.5,
      shape: "rise",
      radius: 0.6,
      y: 0.1,
      spin: true,
      colors: [
        [0.55, 0.8, 1, 1],
        [0.3, 0.55, 1, 1],
        [0.2, 0.3, 1, 0],
      ],
    },
  ],
};

const SPARE = 4;

export class FxBurst {
  readonly system: ParticleSystem;
  private readonly emitter: Pick<SphereParticleEmitter, "radius">;

  constructor(
    scene: Scene,
    textures: ParticleTextures,
    name: string,
    private readonly spec: FxBurstSpec,
  ) {
    const { shape, radius, colors } = spec;
    const system = effectParticles(scene, name, textures.get(spec.texture), { ...spec, capacity: spec.count + SPARE });
    system.color1.set(...colors[0]);
    system.color2.set(...colors[1]);
    system.colorDead.set(...colors[2]);
    if (spec.stretched) system.billboardMode = ParticleSystem.BILLBOARDMODE_STRETCHED;
    if (spec.spin) {
      system.maxInitialRotation = 2 * Math.PI;
      [system.minAngularSpeed, system.maxAngularSpeed] = [-6, 6];
    }
    if (shape === "sphere") this.emitter = system.createSphereEmitter(radius, 0);
    else if (shape === "hemi") this.emitter = system.createHemisphericEmitter(radius, 0);
    else {
      const [lean, back] = [new Vector3(-0.15, 1, -0.15), new Vector3(0.15, 1, 0.15)];
      this.emitter = system.createDirectedCylinderEmitter(radius, 0.2, 1, lean, back);
    }
    this.system = system;
  }

  /** `y`: height of the ground. `share`: of the particles. */
  release(slot: Readonly<FxSlot>, y: number, share: number): void {
    const { system, emitter, spec } = this;
    if (spec.highOnly && share < 1) return;
    (system.emitter as Vector3).set(slot.x, y + spec.y, slot.z);
    emitter.radius = spec.sized ? Math.max(0.3, spec.radius * slot.size) : spec.radius;
    if (spec.variantColors) {
      const [first, second] = slot.variant === 0 ? spec.colors : spec.variantColors;
      system.color1.set(...first);
      system.color2.set(...second);
    }
    // not `reset`, which would discard the particles and allocate new ones
    while (system.particles.length > 0) system.recycleParticle(system.particles.at(-1)!);
    system.manualEmitCount = Math.max(1, Math.round(spec.count * share));
    system.targetStopDuration = slot.duration;
    system.start();
  }

  /** Emits nothing more; particles in the air fly on. */
  stop(): void {
    this.system.stop();
  }
}
