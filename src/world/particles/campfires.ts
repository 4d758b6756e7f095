/** Fires that burn: flames, sparks and smoke, and for the large ones a bed of embers and light that flickers. */
import { PointLight } from "@babylonjs/core/Lights/pointLight";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateCylinder } from "@babylonjs/core/Meshes/Builders/cylinderBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { PlacedModel } from "#shared/collision/model-shapes";
import type { GatePost } from "#shared/layout/map-layout";
import type { Point, Quality } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { groundGlow, groundGlowMaterial, radialTexture } from "#world/materials/ground-glow";
import { ParticleBatch } from "./particle-batch";
import type { ParticleTextures } from "./particle-textures";

export interface FireSpot extends Point {
  /** Size of its flames; 1 for a campfire. */
  size: number;
  /** With light and embers. */
  main: boolean;
  /** Above the ground, metres. */
  y?: number;
}

const BONFIRE_SIZE = 0.45;
const GATE_POST_FIRE = { lift: 0.1, size: 0.85 };

export function campfireSpots(props: readonly PlacedModel[]): FireSpot[] {
  return props.flatMap(({ x, z, kind, model }): FireSpot[] => {
    if (kind === "fire") return [{ x, z, size: 1, main: true }];
    return model === "ov/Bonfire_Lit" ? [{ x, z, size: BONFIRE_SIZE, main: false }] : [];
  });
}

/** `height`: top of the posts, metres. */
export function gatePostFireSpots(posts: readonly GatePost[], height: number): FireSpot[] {
  return posts.map(({ x, z }) => ({
    x,
    z,
    size: GATE_POST_FIRE.size,
    main: false,
    y: height + GATE_POST_FIRE.lift,
  }));
}

type Rgba = readonly [number, number, number, number];
type Range = readonly [min: number, max: number];

/** `size`, `speed`, `radius` and `y` count for a fire of size 1. */
interface FirePreset {
  texture: string;
  glows?: boolean;
  capacity: number;
  /** Particles a second. */
  rate: number;
  /** Seconds. */
  life: Range;
  size: Range;
  speed: Range;
  spread: number;
  radius: number;
  /** Where they are born, metres above the fire's foot. */
  y: number;
  /** Upward. */
  gravity: number;
  colors: readonly [first: Rgba, second: Rgba, dead: Rgba];
}

const FIRE_FLAMES: FirePreset = {
  texture: "flame_04",
  capacity: 30,
  rate: 32,
  life: [0.5, 0.9],
  size: [0.5, 0.85],
  speed: [0.6, 1.1],
  spread: 0.2,
  radius: 0.2,
  y: 0.3,
  gravity: 0.3,
  colors: [
    [1.7, 1.05, 0.3, 0.95],
    [1.6, 0.62, 0.12, 0.9],
    [0.95, 0.14, 0.03, 0],
  ],
};

const FIRE_CORE: FirePreset = {
  ...FIRE_FLAMES,
  glows: true,
  capacity: 26,
  rate: 28,
  size: [0.45, 0.8],
  colors: [
    [4.2, 2.5, 0.8, 1],
    [3.8, 1.5, 0.3, 1],
    [2, 0.3, 0.05, 0.3],
  ],
};

const FIRE_SPARKS: FirePreset = {
  texture: "spark_01",
  glows: true,
  capacity: 24,
  rate: 5,
  life: [1.1, 2.3],
  size: [0.1, 0.2],
  speed: [1.3, 2.6],
  spread: 0.55,
  radius: 0.2,
  y: 0.5,
  gravity: 0.35,
  colors: [
    [2.5, 1.1, 0.3, 1],
    [2.5, 1.1, 0.3, 1],
    [1.2, 0.2, 0.05, 0],
  ],
};

const FIRE_SMOKE: FirePreset = {
  texture: "smoke_04",
  capacity: 20,
  rate: 3.2,
  life: [2.6, 4.2],
  size: [0.7, 1.2],
  speed: [0.7, 1.1],
  spread: 0.18,
  radius: 0.15,
  y: 1.1,
  gravity: 0.12,
  colors: [
    [0.3, 0.28, 0.27, 0.55],
    [0.36, 0.35, 0.34, 0.4],
    [0.4, 0.4, 0.4, 0],
  ],
};

function fireParticleSet(quality: Quality, main: boolean): FirePreset[] {
  if (quality === "low") {
    if (!main) return [];
    return [
      { ...FIRE_FLAMES, capacity: 16, rate: 17 },
      { ...FIRE_CORE, capacity: 10, rate: 10 },
    ];
  }
  if (main) return [FIRE_FLAMES, FIRE_CORE, FIRE_SPARKS, FIRE_SMOKE];
  return [
    { ...FIRE_FLAMES, capacity: 10, rate: 10 },
    { ...FIRE_CORE, capacity: 8, rate: 8 },
  ];
}

/** Brightness around 1. `time` in seconds; `index` gives each fire a flicker of its own. */
export function fireFlicker(time: number, index = 0): number {
  const phase = 7.31 * index;
  return (
    1 +
    0.11 * Math.sin(9.7 * time + phase) +
    0.08 * Math.sin(23.3 * time + 1.7 * phase) +
    0.06 * Math.sin(3.1 * time + 0.6 * phase)
  );
}

const FIRE_LIGHT = { intensity: 0.95, range: 14, y: 1.5 };
const FIRE_GROUND_GLOW = { radius: 3.75, color: [1, 0.48, 0.14], alpha: 0.68 } as const;

/** The light on the ground is too much for low quality. */
function fireGlowShown(quality: Quality): boolean {
  return quality !== "low";
}

function fireGlowAlpha(flicker: number): number {
  return FIRE_GROUND_GLOW.alpha * Math.min(1.1, Math.max(0.8, 0.6 + 0.4 * flicker));
}

/** Most particles of one kind that are drawn at once: more than all fires in view have. */
const MOST_DRAWN = 1024;

interface Hearth {
  light: PointLight;
  bed: StandardMaterial;
  glow: Mesh;
}

export class CampfireEffects {
  /** Null: a fire without light. */
  private readonly hearths: readonly (Hearth | null)[];
  private readonly systems: ParticleSystem[] = [];
  /** By name of the systems: flames, embers, sparks, smoke. */
  private readonly drawn = new Map<string, ParticleBatch>();
  private glowMaterial: StandardMaterial | null = null;
  private time = 0;

  /** `light`: strength of the fires' lamps. */
  constructor(
    private readonly scene: Scene,
    private readonly textures: ParticleTextures,
    private readonly spots: readonly FireSpot[],
    private quality: Quality,
    private readonly light = 1,
  ) {
    this.hearths = spots.map((spot, index) => (spot.main ? this.buildHearth(spot, index) : null));
    this.ignite();
  }

  get liveParticles(): number {
    let live = 0;
    for (const system of this.systems) live += system.getActiveCount();
    return live;
  }

  setQuality(quality: Quality): void {
    if (quality === this.quality) return;
    this.quality = quality;
    for (const system of this.systems) system.dispose(false);
    for (const together of this.drawn.values()) together.dispose();
    this.systems.length = 0;
    this.drawn.clear();
    this.ignite();
    for (const hearth of this.hearths) hearth?.glow.setEnabled(fireGlowShown(quality));
  }

  /** @frame Seconds. */
  update(dt: number): void {
    this.time += dt;
    for (let i = 0; i < this.hearths.length; i++) {
      const hearth = this.hearths[i];
      if (!hearth) continue;
      const flicker = fireFlicker(this.time, i + 1);
      hearth.light.intensity = FIRE_LIGHT.intensity * this.light * flicker;
      hearth.light.range = FIRE_LIGHT.range * (0.94 + 0.06 * flicker);
      hearth.bed.emissiveColor.set(0.9 * flicker, 0.32 * flicker * flicker, 0.06);
      if (this.glowMaterial) this.glowMaterial.alpha = fireGlowAlpha(flicker);
    }
  }

  private buildHearth({ x, z }: FireSpot, index: number): Hearth {
    const { scene } = this;
    const ground = groundHeight(x, z);
    const light = new PointLight(`fireLight${index}`, new Vector3(x, ground + FIRE_LIGHT.y, z), scene);
    light.diffuse = new Color3(1, 0.6, 0.25);
    light.specular = new Color3(0.4, 0.25, 0.1);
    light.intensity = FIRE_LIGHT.intensity * this.light;
    light.range = FIRE_LIGHT.range;

    const shape = { diameterTop: 0.35, diameterBottom: 1, height: 0.16, tessellation: 9 };
    const bed = CreateCylinder(`fireBed${index}`, shape, scene);
    bed.position.set(x, ground + 0.08, z);
    bed.isPickable = false;
    const embers = new StandardMaterial(`fireBedMat${index}`, scene);
    embers.diffuseColor = new Color3(0.25, 0.09, 0.03);
    embers.specularColor = Color3.Black();
    embers.emissiveColor = new Color3(0.9, 0.32, 0.06);
    bed.material = embers;

    const glow = groundGlow(scene, `fireGlow${index}`, 2 * FIRE_GROUND_GLOW.radius, this.sharedGlow());
    glow.position.set(x, ground + 0.04, z);
    glow.setEnabled(fireGlowShown(this.quality));
    return { light, bed: embers, glow };
  }

  private sharedGlow(): StandardMaterial {
    if (!this.glowMaterial) {
      const { color, alpha } = FIRE_GROUND_GLOW;
      const shape = radialTexture(this.scene, "fireGlowTex", [
        [0, 1],
        [0.25, 0.8],
        [0.6, 0.3],
        [1, 0],
      ]);
      this.glowMaterial = groundGlowMaterial(this.scene, "fireGlowMat", color, shape, alpha);
    }
    return this.glowMaterial;
  }

  private ignite(): void {
    for (const spot of this.spots)
      for (const preset of fireParticleSet(this.quality, spot.main)) {
        const system = this.buildSystem(spot, preset);
        this.drawnLike(system).add(system);
        this.systems.push(system);
      }
  }

  private drawnLike({ name, particleTexture, blendMode }: ParticleSystem): ParticleBatch {
    let together = this.drawn.get(name);
    if (!together) {
      together = new ParticleBatch(`${name}s`, this.scene, particleTexture!, MOST_DRAWN, blendMode);
      this.drawn.set(name, together);
    }
    return together;
  }

  private buildSystem({ x, z, size, y = 0 }: FireSpot, preset: FirePreset): ParticleSystem {
    const { texture, glows, capacity, spread, colors } = preset;
    const system = new ParticleSystem(`fire-${texture}-${glows ? "add" : "std"}`, capacity, this.scene);
    system.particleTexture = this.textures.get(texture);
    system.blendMode = glows ? ParticleSystem.BLENDMODE_ADD : ParticleSystem.BLENDMODE_STANDARD;
    system.emitter = new Vector3(x, groundHeight(x, z) + y + preset.y * size, z);
    const [low, high] = [new Vector3(-spread, 1, -spread), new Vector3(spread, 1, spread)];
    system.createDirectedCylinderEmitter(preset.radius * size, 0.05, 1, low, high);
    system.minEmitPower = preset.speed[0] * size;
    system.maxEmitPower = preset.speed[1] * size;
    system.emitRate = preset.rate;
    [system.minLifeTime, system.maxLifeTime] = preset.life;
    system.minSize = preset.size[0] * size;
    system.maxSize = preset.size[1] * size;
    system.minAngularSpeed = -1.2;
    system.maxAngularSpeed = 1.2;
    system.maxInitialRotation = 2 * Math.PI;
    system.gravity = new Vector3(0, preset.gravity, 0);
    system.updateSpeed = 0.016;
    [system.color1, system.color2, system.colorDead] = colors.map((color) => new Color4(...color)) as [
      Color4,
      Color4,
      Color4,
    ];
    system.preWarmCycles = 40;
    system.preWarmStepOffset = 2;
    system.start();
    return system;
  }
}
