/** Sparks and motes that rise from gear and bodies. */
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import { BoxParticleEmitter } from "@babylonjs/core/Particles/EmitterTypes/boxParticleEmitter";
import { MeshParticleEmitter } from "@babylonjs/core/Particles/EmitterTypes/meshParticleEmitter";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { Rgb } from "#world/scene/rgb";

type Range = readonly [min: number, max: number];

export interface MoteSpec {
  name: string;
  capacity: number;
  rate: number;
  colors: readonly [Color4, Color4, dead: Color4];
  size: Range;
  life: Range;
  power: Range;
  /** Upwards. */
  gravity: number;
}

/** Where nobody sees them. */
const FAR = new Vector3(0, -1000, 0);

export function tint([r, g, b]: Rgb, alpha: number, factor = 1): Color4 {
  return new Color4(r * factor, g * factor, b * factor, alpha);
}

export function createDot(scene: Scene): DynamicTexture {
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

/** Waits to be started by hand. */
export function buildMotes(scene: Scene, dot: DynamicTexture, spec: MoteSpec): ParticleSystem {
  const system = new ParticleSystem(spec.name, spec.capacity, scene);
  system.particleTexture = dot;
  system.emitter = FAR;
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

/** From the surface of a weapon. */
export function emitFromMesh(system: ParticleSystem, mesh: AbstractMesh): void {
  system.startPositionFunction = null;
  system.startDirectionFunction = null;
  system.particleEmitterType = new MeshParticleEmitter(mesh);
  system.emitter = mesh;
}

const LIMBS = /^(spine_0[12]|neck_01|Head|upperarm_[lr]|lowerarm_[lr]|hand_[lr]|thigh_[lr]|calf_[lr]|foot_[lr])$/;
/** How far clothes reach from the bones, metres. */
const BODY_RADIUS = 0.16;

/** From all over a body as it stands now: the surface of its mesh would still have the arms spread. */
export function emitFromBody(system: ParticleSystem, rig: TransformNode, mesh: AbstractMesh): void {
  const bones = rig.getChildTransformNodes(false, (node) => LIMBS.test(node.name));
  if (bones.length === 0) {
    emitFromMesh(system, mesh);
    return;
  }
  system.emitter = mesh;
  system.startPositionFunction = (_world, out) => {
    const bone = bones[Math.floor(Math.random() * bones.length)]!;
    const end = bone.getAbsolutePosition();
    const start = (bone.parent as TransformNode).getAbsolutePosition();
    Vector3.LerpToRef(start, end, Math.random(), out);
    const angle = Math.random() * 2 * Math.PI;
    out.x += Math.cos(angle) * BODY_RADIUS;
    out.y += (Math.random() - 0.5) * BODY_RADIUS;
    out.z += Math.sin(angle) * BODY_RADIUS;
  };
  system.startDirectionFunction = (_world, out) => {
    out.set((Math.random() - 0.5) * 0.6, 1, (Math.random() - 0.5) * 0.6);
  };
}

export function setRunning(system: ParticleSystem, on: boolean): void {
  if (system.isStarted() === on) return;
  if (on) system.start();
  else system.stop();
}

const NOWHERE = new BoxParticleEmitter();

/** Systems that wait for the next piece of gear that needs them. */
export class MotePool {
  private readonly all: ParticleSystem[] = [];
  private readonly idle: ParticleSystem[] = [];

  constructor(private readonly build: () => ParticleSystem) {}

  take(): ParticleSystem {
    const waiting = this.idle.pop();
    if (waiting) return waiting;
    const system = this.build();
    this.all.push(system);
    return system;
  }

  giveBack(systems: ParticleSystem[]): void {
    for (const system of systems.splice(0)) {
      system.stop();
      system.reset();
      system.emitter = FAR;
      // Else the body that it last belonged to would stay in memory.
      system.particleEmitterType = NOWHERE;
      system.startPositionFunction = system.startDirectionFunction = null;
      this.idle.push(system);
    }
  }

  dispose(): void {
    for (const system of this.all) system.dispose(false);
  }
}
