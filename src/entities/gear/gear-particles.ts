/**
 * Particles that rise from gear. Only this class starts and disposes them, because of two traps in the engine. A
 * stopped system counts as started until its last particle has died, which never happens while it is hidden. And
 * disposing a mesh also disposes its particle systems, together with the texture that all of them share.
 */
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Lerp } from "@babylonjs/core/Maths/math.scalar.functions";
import { type Matrix, Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Particle } from "@babylonjs/core/Particles/particle";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { Avatar } from "#entities/avatar/avatar";
import { ParticleBatch } from "#world/particles/particle-batch";
import type { Rgb } from "#world/scene/rgb";
import { surfacePlaces } from "./surface-places";

type Range = readonly [min: number, max: number];
type MoteColors = readonly [Color4, Color4, dead: Color4];

interface MoteStyle {
  capacity: number;
  rate: number;
  size: Range;
  life: Range;
  power: Range;
  /** Positive values accelerate the particles upwards. */
  gravity: number;
}

export interface MoteSpec extends MoteStyle {
  name: string;
  colors: MoteColors;
}

interface ShineStyle extends MoteStyle {
  from: "body" | "weapon" | "every blade";
  /** Particles grow quickly and then fade, instead of keeping their size. */
  flares?: boolean;
}

const SPARKS = {
  capacity: 90,
  size: [0.045, 0.085],
  life: [0.2, 0.75],
  power: [0.02, 0.25],
  gravity: 0.5,
  flares: true,
} as const;
/** `fullAt`: share of the lifetime; the others: shares of the full size. */
const FLARE = { first: 0.35, fullAt: 0.15, last: 0.08 };
const WEAPON_AURA = {
  from: "weapon",
  size: [0.03, 0.1],
  life: [0.4, 0.9],
  power: [0.02, 0.25],
  gravity: 0.45,
} as const;
const BODY_AURA = { from: "body", size: [0.04, 0.12], power: [0.02, 0.15], gravity: 0.6 } as const;

export type Shine =
  "weaponSparks" | "armorSparks" | "specialTrail" | "mythicWeapon" | "mythicArmor" | "boughtWeapon" | "boughtArmor";

const SHINES: Readonly<Record<Shine, ShineStyle>> = {
  weaponSparks: { ...SPARKS, from: "weapon", rate: 32 },
  armorSparks: { ...SPARKS, from: "body", rate: 14 },
  specialTrail: {
    from: "every blade",
    capacity: 90,
    rate: 55,
    size: [0.04, 0.13],
    life: [0.3, 0.7],
    power: [0.05, 0.35],
    gravity: 0.6,
  },
  mythicWeapon: { ...WEAPON_AURA, capacity: 70, rate: 38 },
  mythicArmor: { ...BODY_AURA, capacity: 110, rate: 30, life: [0.4, 1.3] },
  boughtWeapon: { ...WEAPON_AURA, capacity: 50, rate: 36 },
  boughtArmor: { ...BODY_AURA, capacity: 70, rate: 22, life: [0.4, 1.2] },
};

/**
 * Particles farther than this from the camera's target (metres) move only in every third frame, by less than a pixel.
 */
const NEAR = 4;

/** Limit of particles. A hundred players in the best gear need half of it. */
const MOST_MOTES = 4096;

interface Wearer {
  running: boolean;
  systems: Map<Shine, ParticleSystem[]>;
}

export class GearParticles {
  /** The particle texture; also used for the sparks of chests. */
  readonly dot: DynamicTexture;
  private readonly wearers = new WeakMap<Avatar, Wearer>();
  private readonly together: ParticleBatch;

  constructor(private readonly scene: Scene) {
    this.dot = createDot(scene);
    this.together = new ParticleBatch("gearMotes", scene, this.dot, MOST_MOTES);
  }

  /**
   * Replaces the particles of this kind on the gear that the player wears now. `colors`: null removes them. Removing an
   * item from the body removes its particles as well.
   */
  show(avatar: Avatar, shine: Shine, colors: MoteColors | null): void {
    const { systems, running } = this.wearerOf(avatar);
    for (const system of systems.get(shine) ?? []) system.dispose();
    const built = colors ? this.build(avatar, shine, colors) : [];
    if (running) for (const system of built) system.start();
    systems.set(shine, built);
  }

  /** @frame `on`: the player is alive and visible. */
  setRunning(avatar: Avatar, on: boolean): void {
    const wearer = this.wearerOf(avatar);
    if (wearer.running === on) return;
    wearer.running = on;
    for (const systems of wearer.systems.values())
      for (const system of systems) {
        if (on) system.start();
        else system.stop();
      }
  }

  dispose(): void {
    this.together.dispose();
    this.dot.dispose();
  }

  private build(avatar: Avatar, shine: Shine, colors: MoteColors): ParticleSystem[] {
    const { from, flares = false, ...style } = SHINES[shine];
    const worn = from === "body" ? largestFirst(avatar.bodyMeshes) : avatar.weapons;
    const pace = () => (avatar.inView ? (avatar.distance < NEAR ? 1 : 3) : 0);
    return worn.slice(0, from === "every blade" ? worn.length : 1).flatMap((mesh) => {
      const place = from === "body" ? onLimbs(avatar.rig) : onSurface(mesh);
      if (!place) return [];
      const system = buildMotes(this.scene, this.dot, { ...style, name: shine, colors });
      system.updateFunction = (motes) => move(system, motes, flares);
      if (flares) system.minScaleX = system.maxScaleX = system.minScaleY = system.maxScaleY = FLARE.first;
      system.emitter = mesh;
      system.startPositionFunction = place;
      system.startDirectionFunction = upwards;
      this.together.add(system, pace);
      return system;
    });
  }

  private wearerOf(avatar: Avatar): Wearer {
    let wearer = this.wearers.get(avatar);
    if (!wearer) {
      wearer = { running: false, systems: new Map() };
      this.wearers.set(avatar, wearer);
    }
    return wearer;
  }
}

export function tint([r, g, b]: Rgb, alpha: number, factor = 1): Color4 {
  return new Color4(r * factor, g * factor, b * factor, alpha);
}

export function auraColors([first, second]: readonly [Rgb, Rgb]): MoteColors {
  return [tint(first, 0.95), tint(second, 0.8), tint(second, 0, 0.4)];
}

/** A particle system that doesn't start by itself, and doesn't dispose the shared texture. */
export function buildMotes(scene: Scene, dot: DynamicTexture, spec: MoteSpec): ParticleSystem {
  const system = new ParticleSystem(spec.name, spec.capacity, scene);
  const dispose = system.dispose.bind(system);
  system.dispose = () => dispose(false);
  // When a mesh is copied, as for the second dagger, the engine clones its particle systems and their texture.
  // Returning the same system prevents that.
  system.clone = () => system;
  system.particleTexture = dot;
  [system.color1, system.color2, system.colorDead] = spec.colors;
  [system.minSize, system.maxSize] = spec.size;
  [system.minLifeTime, system.maxLifeTime] = spec.life;
  [system.minEmitPower, system.maxEmitPower] = spec.power;
  system.gravity = new Vector3(0, spec.gravity, 0);
  system.emitRate = spec.rate;
  system.blendMode = ParticleSystem.BLENDMODE_ADD;
  system.disposeOnStop = false;
  system.preventAutoStart = true;
  return system;
}

/** Replaces the engine's update of particles, which handles many features that aren't used here and was slow. */
function move(system: ParticleSystem, motes: Particle[], flares: boolean): void {
  const step = system.updateSpeed * system.preWarmStepOffset;
  const rise = system.gravity.y * step;
  for (let i = 0; i < motes.length; i++) {
    const mote = motes[i]!;
    mote.age += step;
    if (mote.age >= mote.lifeTime) {
      system.recycleParticle(mote);
      i--; // the last particle now has this index
      continue;
    }
    const { position, direction, color, colorStep } = mote;
    position.addInPlaceFromFloats(direction.x * step, direction.y * step, direction.z * step);
    direction.y += rise;
    color.r += colorStep.r * step;
    color.g += colorStep.g * step;
    color.b += colorStep.b * step;
    color.a = Math.max(0, color.a + colorStep.a * step);
    if (!flares) continue;
    const { first, fullAt, last } = FLARE;
    const share = mote.age / mote.lifeTime;
    const size = share < fullAt ? Lerp(first, 1, share / fullAt) : Lerp(1, last, (share - fullAt) / (1 - fullAt));
    mote.scale.set(size, size);
  }
}

function createDot(scene: Scene): DynamicTexture {
  const texture = new DynamicTexture("specialDot", 32, scene, false);
  texture.hasAlpha = true;
  const pen = texture.getContext() as CanvasRenderingContext2D;
  const gradient = pen.createRadialGradient(16, 16, 0, 16, 16, 16);
  gradient.addColorStop(0, "rgba(255, 255, 255, 1)");
  gradient.addColorStop(0.4, "rgba(255, 255, 255, 0.6)");
  gradient.addColorStop(1, "rgba(255, 255, 255, 0)");
  pen.fillStyle = gradient;
  pen.fillRect(0, 0, 32, 32);
  texture.update();
  return texture;
}

function largestFirst(meshes: readonly AbstractMesh[]): readonly AbstractMesh[] {
  return [...meshes].sort((a, b) => b.getTotalVertices() - a.getTotalVertices());
}

const LIMBS = /^(spine_0[12]|neck_01|Head|upperarm_[lr]|lowerarm_[lr]|hand_[lr]|thigh_[lr]|calf_[lr]|foot_[lr])$/;
/** Distance from the bones to the surface of the clothes, metres. */
const BODY_RADIUS = 0.16;

/** Writes a random start position; null if the mesh has no surface for it. */
type StartPlace = ((meshToWorld: Matrix, out: Vector3) => void) | null;

/**
 * Start positions around the bones of a body. The vertices can't be used: they are in the rest pose, with the arms
 * spread.
 */
function onLimbs(rig: TransformNode | null): StartPlace {
  const bones = rig?.getChildTransformNodes(false, (node) => LIMBS.test(node.name)) ?? [];
  if (bones.length === 0) return null;
  return (_toWorld, out) => {
    const bone = bones[Math.floor(Math.random() * bones.length)]!;
    const end = bone.getAbsolutePosition();
    const start = (bone.parent as TransformNode).getAbsolutePosition();
    Vector3.LerpToRef(start, end, Math.random(), out);
    const angle = Math.random() * 2 * Math.PI;
    out.x += Math.cos(angle) * BODY_RADIUS;
    out.y += (Math.random() - 0.5) * BODY_RADIUS;
    out.z += Math.sin(angle) * BODY_RADIUS;
  };
}

function onSurface(mesh: AbstractMesh): StartPlace {
  const places = surfacePlaces(mesh);
  if (places.length === 0) return null;
  return (toWorld, out) => {
    const place = places[Math.floor(Math.random() * places.length)]!;
    Vector3.TransformCoordinatesToRef(place, toWorld, out);
  };
}

function upwards(_toWorld: Matrix, out: Vector3): void {
  out.set((Math.random() - 0.5) * 0.6, 1, (Math.random() - 0.5) * 0.6);
}
