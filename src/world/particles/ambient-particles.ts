/**
 * What floats in the air of a land: pollen, leaves, ash, sand, snow. The box in which it is born travels with the
 * camera, so it is endless at a fixed cost.
 */
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { Point, Quality } from "#shared/protocol/words";
import type { ParticleTextures } from "./particle-textures";

export type AmbientKey = "pollen" | "leaves" | "ash" | "sand" | "snow" | "ashEmbers" | "motes";

type Triple = readonly [number, number, number];
type Rgba = readonly [number, number, number, number];
type Range = readonly [min: number, max: number];

/** One kind of particle. Each starts between the two directions (metres a second) and the two colours. */
interface AmbientPreset {
  texture: string;
  glows?: boolean;
  capacity: number;
  /** Particles a second. */
  emitRate: number;
  dir1: Triple;
  dir2: Triple;
  /** Metres. */
  size: Range;
  /** Seconds. */
  life: Range;
  colors: readonly [Rgba, Rgba];
  /** Radians a second. */
  angular?: Range;
  /** Where they are born: from the ground to this height. */
  height: number;
  /** Comes and goes gently. */
  soft?: boolean;
}

/** Metres round the camera target. */
const AMBIENT_HALF_BOX = 18;
const AMBIENT_DEAD_COLOR = [0, 0, 0, 0];

const AMBIENT_PRESETS: Readonly<Record<AmbientKey, readonly AmbientPreset[]>> = {
  pollen: [
    {
      texture: "magic_01",
      glows: true,
      capacity: 80,
      emitRate: 10,
      dir1: [-0.2, -0.1, -0.2],
      dir2: [0.2, 0.2, 0.2],
      size: [0.05, 0.1],
      life: [8, 8],
      colors: [
        [1, 0.95, 0.55, 0.8],
        [1, 0.9, 0.5, 0.5],
      ],
      height: 8,
    },
    {
      texture: "light_01",
      capacity: 36,
      emitRate: 4,
      dir1: [0.5, -0.12, -0.25],
      dir2: [1.1, 0.18, 0.25],
      size: [0.07, 0.13],
      life: [9, 9],
      colors: [
        [1, 1, 0.96, 0.85],
        [0.96, 0.98, 0.9, 0.6],
      ],
      height: 5,
      soft: true,
    },
  ],
  leaves: [
    {
      texture: "leaf",
      capacity: 160,
      emitRate: 30,
      dir1: [-0.5, -1.2, -0.5],
      dir2: [0.5, -0.6, 0.5],
      size: [0.18, 0.3],
      life: [8, 8],
      colors: [
        [1, 0.55, 0.1, 1],
        [0.8, 0.2, 0.08, 1],
      ],
      angular: [-2, 2],
      height: 14,
    },
    {
      texture: "magic_01",
      glows: true,
      capacity: 70,
      emitRate: 9,
      dir1: [-0.15, -0.08, -0.15],
      dir2: [0.25, 0.12, 0.15],
      size: [0.05, 0.1],
      life: [8, 8],
      colors: [
        [1, 0.8, 0.45, 0.7],
        [1, 0.7, 0.35, 0.4],
      ],
      height: 6,
    },
  ],
  ash: [fallingAsh(), fogBank([0.62, 0.64, 0.72, 0.075], 0.5)],
  ashEmbers: [
    fallingAsh(),
    {
      texture: "spark_01",
      glows: true,
      capacity: 120,
      emitRate: 20,
      dir1: [-0.3, 0.8, -0.3],
      dir2: [0.3, 1, 0.3],
      size: [0.08, 0.16],
      life: [5, 7],
      colors: [
        [1, 0.55, 0.12, 1],
        [1, 0.3, 0.05, 0.6],
      ],
      height: 8,
    },
  ],
  sand: [
    {
      texture: "smoke_04",
      capacity: 80,
      emitRate: 12,
      dir1: [4, -0.05, -0.4],
      dir2: [6, 0.1, 0.4],
      size: [1.2, 2.5],
      life: [5, 5],
      colors: [
        [0.85, 0.7, 0.45, 0.15],
        [0.8, 0.65, 0.4, 0.1],
      ],
      angular: [-0.3, 0.3],
      height: 3,
    },
  ],
  snow: [
    {
      texture: "magic_01",
      capacity: 300,
      emitRate: 70,
      dir1: [-0.3, -1.1, -0.3],
      dir2: [0.3, -0.9, 0.3],
      size: [0.1, 0.2],
      life: [8, 8],
      colors: [
        [0.75, 0.88, 1, 1],
        [0.6, 0.78, 1, 0.9],
      ],
      height: 14,
    },
    {
      texture: "smoke_04",
      capacity: 30,
      emitRate: 6,
      dir1: [3.2, -0.02, -0.5],
      dir2: [5.2, 0.08, 0.5],
      size: [2.2, 4.2],
      life: [5, 5],
      colors: [
        [0.95, 0.97, 1, 0.1],
        [0.9, 0.94, 1, 0.07],
      ],
      angular: [-0.3, 0.3],
      height: 1.1,
      soft: true,
    },
  ],
  motes: [
    {
      texture: "light_01",
      glows: true,
      capacity: 90,
      emitRate: 12,
      dir1: [-0.25, -0.15, -0.25],
      dir2: [0.25, 0.3, 0.25],
      size: [0.25, 0.45],
      life: [7, 7],
      colors: [
        [0.6, 0.25, 0.9, 0.9],
        [0.35, 0.15, 0.7, 0.35],
      ],
      height: 8,
    },
    fogBank([0.42, 0.34, 0.66, 0.085], 0.35),
  ],
};

function fallingAsh(): AmbientPreset {
  return {
    texture: "smoke_01",
    capacity: 200,
    emitRate: 40,
    dir1: [-0.35, -0.4, -0.35],
    dir2: [0.35, -0.2, 0.35],
    size: [0.08, 0.18],
    life: [9, 9],
    colors: [
      [0.55, 0.55, 0.55, 0.8],
      [0.35, 0.35, 0.35, 0.6],
    ],
    angular: [-1, 1],
    height: 14,
  };
}

/** Large faint puffs that drift along x just above the ground; `drift` in metres a second. */
function fogBank(color: Rgba, drift: number): AmbientPreset {
  const [r, g, b, a] = color;
  return {
    texture: "smoke_04",
    capacity: 26,
    emitRate: 26 / 9,
    dir1: [0.6 * drift, 0, -0.15],
    dir2: [drift, 0.03, 0.15],
    size: [6, 10],
    life: [9, 9],
    colors: [color, [r, g, b, 0.7 * a]],
    angular: [-0.08, 0.08],
    height: 0.9,
    soft: true,
  };
}

export class AmbientParticles {
  private readonly systems: ParticleSystem[];
  /** Shared by all systems: their particles are born around it. */
  private readonly emitter = Vector3.Zero();
  private active: boolean;
  private started = false;

  constructor(scene: Scene, textures: ParticleTextures, kind: AmbientKey, quality: Quality) {
    this.systems = AMBIENT_PRESETS[kind].map((preset) =>
      buildSystem(`ambient-${kind}`, preset, this.emitter, textures, scene),
    );
    this.active = quality !== "low";
  }

  setQuality(quality: Quality): void {
    this.active = quality !== "low";
    if (this.active) return;
    for (const system of this.systems) {
      system.stop();
      system.reset();
    }
    this.started = false;
  }

  get liveParticles(): number {
    return this.systems.reduce((live, system) => live + system.getActiveCount(), 0);
  }

  get activeSystems(): number {
    return this.systems.filter((system) => system.isStarted() && system.getActiveCount() > 0).length;
  }

  update(center: Readonly<Point>): void {
    if (!this.active) return;
    this.emitter.x = center.x;
    this.emitter.z = center.z;
    if (this.started) return;
    for (const system of this.systems) system.start();
    this.started = true;
  }
}

function buildSystem(
  name: string,
  preset: AmbientPreset,
  emitter: Vector3,
  textures: ParticleTextures,
  scene: Scene,
): ParticleSystem {
  const system = new ParticleSystem(name, preset.capacity, scene);
  system.emitter = emitter;
  system.createBoxEmitter(
    Vector3.FromArray(preset.dir1),
    Vector3.FromArray(preset.dir2),
    new Vector3(-AMBIENT_HALF_BOX, 0, -AMBIENT_HALF_BOX),
    new Vector3(AMBIENT_HALF_BOX, preset.height, AMBIENT_HALF_BOX),
  );
  system.particleTexture = textures.get(preset.texture);
  system.blendMode = preset.glows ? ParticleSystem.BLENDMODE_ADD : ParticleSystem.BLENDMODE_STANDARD;
  system.emitRate = preset.emitRate;
  system.minEmitPower = system.maxEmitPower = 1;
  system.updateSpeed = 0.016;
  system.preWarmCycles = 60;
  system.preWarmStepOffset = 1;
  system.gravity = Vector3.Zero();
  [system.minSize, system.maxSize] = preset.size;
  [system.minLifeTime, system.maxLifeTime] = preset.life;
  [system.minAngularSpeed, system.maxAngularSpeed] = preset.angular ?? [0, 0];
  const [first, second] = preset.colors.map((color) => new Color4(...color)) as [Color4, Color4];
  system.color1 = first;
  system.color2 = second;
  system.colorDead = Color4.FromArray(AMBIENT_DEAD_COLOR);
  if (preset.soft) {
    const clear = [new Color4(first.r, first.g, first.b, 0), new Color4(second.r, second.g, second.b, 0)] as const;
    system.addColorGradient(0, ...clear);
    system.addColorGradient(0.2, first, second);
    system.addColorGradient(0.7, first, second);
    system.addColorGradient(1, ...clear);
  }
  return system;
}
