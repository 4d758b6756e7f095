/** Mist and light around the stones that call monsters. It surges when a stone is hit and bursts when it breaks. */
import type { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { EntityId, Point } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import { groundGlow, groundGlowMaterial, radialTexture } from "#world/materials/ground-glow";
import type { Rgb } from "#world/scene/rgb";
import type { ParticleTextures } from "./particle-textures";

/** The caller may reuse one object for all stones. */
export interface StoneMistState extends Point {
  height: number;
  color: Rgb;
  dead: boolean;
  /** Page ms of the last hit. */
  hitAt: number;
  visible: boolean;
}

/** Particles at a time and a second; range in metres. */
interface StoneMistTier {
  pool: { capacity: number; rate: number };
  wisps: { capacity: number; rate: number } | null;
  range: number;
}

const LOW_TIER: StoneMistTier = { pool: { capacity: 9, rate: 1.8 }, wisps: null, range: 30 };
const HIGH_TIER: StoneMistTier = { pool: { capacity: 20, rate: 3.6 }, wisps: { capacity: 12, rate: 3 }, range: 60 };

/** Metres. */
const POOL_HEIGHT = 0.55;
const STONE_GLOW_HALF = 3;
const STONE_GLOW_ALPHA = 0.65;
const STONE_GLOW_FADE_MS = 2200;
const HIT_MS = 700;
const BURST_MS = 450;
const MIST_POWER = { still: [0.25, 0.5], burst: [0.9, 1.8] } as const;
const WISP_POWER = { still: [0.25, 0.55], burst: [1.2, 2.2] } as const;

interface Mist extends Point {
  id: EntityId;
  color: Rgb;
  glow: Mesh;
  pool: ParticleSystem;
  wisps: ParticleSystem | null;
  phase: number;
  running: boolean;
  /** Page ms; null while the stone stands. */
  brokeAt: number | null;
  touched: number;
}

function stoneMistTier(quality: EffectQuality): StoneMistTier {
  return quality === "low" ? LOW_TIER : HIGH_TIER;
}

/** 3 right after a hit, down to 1. */
export function hitBoost(sinceHit: number): number {
  return sinceHit >= 0 && sinceHit < HIT_MS ? 1 + 2 * (1 - sinceHit / HIT_MS) : 1;
}

/** Strength of the light on the ground. `sinceBreak`: null while the stone stands. */
export function stoneGlow(now: number, phase: number, sinceHit: number, sinceBreak: number | null): number {
  if (sinceBreak !== null) return Math.max(0, 1 - sinceBreak / STONE_GLOW_FADE_MS) * 1.3;
  return 0.8 + 0.12 * Math.sin(now * 0.0013 + phase) + 0.25 * (hitBoost(sinceHit) - 1);
}

export class StoneMists {
  private readonly mists = new Map<EntityId, Mist>();
  private readonly materials = new Map<string, StandardMaterial>();
  private glowTexture: Texture | null = null;
  private frame = 0;

  constructor(
    private readonly scene: Scene,
    private readonly textures: ParticleTextures,
    private quality: EffectQuality,
  ) {}

  get info(): { mists: number; running: number } {
    let running = 0;
    for (const mist of this.mists.values()) if (mist.running) running++;
    return { mists: this.mists.size, running };
  }

  setQuality(quality: EffectQuality): void {
    if (quality === this.quality) return;
    this.quality = quality;
    for (const mist of this.mists.values()) this.remove(mist);
  }

  /** @frame Call this first, then `touch` for every stone in view, then `end`. */
  begin(): void {
    this.frame++;
  }

  /** `distance`: metres from the camera target. */
  touch(id: EntityId, stone: Readonly<StoneMistState>, distance: number, now: number): void {
    let mist = this.mists.get(id);
    if (mist && (mist.x !== stone.x || mist.z !== stone.z || !sameColor(mist.color, stone.color))) {
      this.remove(mist);
      mist = undefined;
    }
    if (!mist) {
      mist = this.build(id, stone);
      this.mists.set(id, mist);
    }
    mist.touched = this.frame;
    if (stone.dead && mist.brokeAt === null) this.burst(mist, now);
    else if (!stone.dead && mist.brokeAt !== null) settle(mist);

    const tier = stoneMistTier(this.quality);
    const sinceBreak = mist.brokeAt === null ? null : now - mist.brokeAt;
    const glow = stone.visible ? stoneGlow(now, mist.phase, now - stone.hitAt, sinceBreak) : 0;
    mist.glow.setEnabled(glow > 0.01);
    mist.glow.visibility = glow;

    const running = stone.visible && distance <= tier.range && (sinceBreak === null || sinceBreak < BURST_MS);
    if (running !== mist.running) {
      mist.running = running;
      for (let k = 0; k < 2; k++) {
        const system = k === 0 ? mist.pool : mist.wisps;
        if (running) system?.start();
        else system?.stop();
      }
    }
    if (!running || sinceBreak !== null) return;
    const boost = hitBoost(now - stone.hitAt);
    mist.pool.emitRate = tier.pool.rate * boost;
    if (mist.wisps && tier.wisps) mist.wisps.emitRate = tier.wisps.rate * boost;
  }

  /** Takes away the mist of stones that are gone. */
  end(): void {
    for (const mist of this.mists.values()) if (mist.touched !== this.frame) this.remove(mist);
  }

  dispose(): void {
    for (const mist of this.mists.values()) this.remove(mist);
    for (const material of this.materials.values()) material.dispose();
    this.glowTexture?.dispose();
  }

  private burst(mist: Mist, now: number): void {
    const { pool, wisps } = stoneMistTier(this.quality);
    mist.brokeAt = now;
    mist.pool.emitRate = 9 * pool.rate;
    [mist.pool.minEmitPower, mist.pool.maxEmitPower] = MIST_POWER.burst;
    if (!mist.wisps || !wisps) return;
    mist.wisps.emitRate = 6 * wisps.rate;
    [mist.wisps.minEmitPower, mist.wisps.maxEmitPower] = WISP_POWER.burst;
  }

  private remove({ id, glow, pool, wisps }: Mist): void {
    pool.dispose(false);
    wisps?.dispose(false);
    glow.dispose();
    this.mists.delete(id);
  }

  private build(id: EntityId, { x, z, height, color, dead }: Readonly<StoneMistState>): Mist {
    const ground = groundHeight(x, z);
    const glow = groundGlow(this.scene, `stoneMistGlow_${id}`, 2 * STONE_GLOW_HALF, this.glowMaterial(color));
    glow.position.set(x, ground + 0.06, z);
    return {
      id,
      x,
      z,
      color: [...color],
      glow,
      pool: this.buildPool(id, new Vector3(x, ground + POOL_HEIGHT, z), color),
      wisps: this.buildWisps(id, new Vector3(x, ground + 0.45 * height, z), color, height),
      phase: (0.37 * x + 0.61 * z) % (2 * Math.PI),
      running: false,
      brokeAt: dead ? Number.NEGATIVE_INFINITY : null,
      touched: this.frame,
    };
  }

  private buildPool(id: EntityId, emitter: Vector3, color: Rgb): ParticleSystem {
    const { capacity, rate } = stoneMistTier(this.quality).pool;
    const system = this.buildSystem(`stoneMist_${id}`, capacity, "smoke_01", emitter);
    const thick = this.quality === "low" ? 1 : 0.9;
    system.createCylinderEmitter(1.1, 0.6, 0.3, 0.25);
    [system.minEmitPower, system.maxEmitPower] = MIST_POWER.still;
    [system.minLifeTime, system.maxLifeTime] = [4.5, 7];
    system.addSizeGradient(0, 1, 1.5);
    system.addSizeGradient(1, 2.8, 4.2);
    system.addColorGradient(0, paler(color, 0, 0));
    system.addColorGradient(0.25, paler(color, thick, 0));
    system.addColorGradient(0.7, paler(color, 0.6 * thick, 0.15));
    system.addColorGradient(1, paler(color, 0, 0.25));
    [system.minAngularSpeed, system.maxAngularSpeed] = [-0.25, 0.25];
    system.gravity = new Vector3(0, 0.02, 0);
    system.emitRate = rate;
    system.preWarmCycles = 60;
    return system;
  }

  private buildWisps(id: EntityId, emitter: Vector3, color: Rgb, height: number): ParticleSystem | null {
    const { wisps } = stoneMistTier(this.quality);
    if (!wisps) return null;
    const system = this.buildSystem(`stoneWisp_${id}`, wisps.capacity, "smoke_04", emitter);
    const [low, high] = [new Vector3(-0.25, 1, -0.25), new Vector3(0.25, 1, 0.25)];
    system.createDirectedCylinderEmitter(0.55, 0.6 * height, 1, low, high);
    [system.minEmitPower, system.maxEmitPower] = WISP_POWER.still;
    [system.minLifeTime, system.maxLifeTime] = [2.2, 3.6];
    system.addSizeGradient(0, 0.35, 0.63);
    system.addSizeGradient(1, 0.8, 1.44);
    system.addColorGradient(0, paler(color, 0, 0.1));
    system.addColorGradient(0.3, paler(color, 0.85, 0.2));
    system.addColorGradient(1, paler(color, 0, 0.4));
    [system.minAngularSpeed, system.maxAngularSpeed] = [-0.6, 0.6];
    system.gravity = new Vector3(0, 0.05, 0);
    system.emitRate = wisps.rate;
    system.preWarmCycles = 30;
    return system;
  }

  private buildSystem(name: string, capacity: number, texture: string, emitter: Vector3): ParticleSystem {
    const system = new ParticleSystem(name, capacity, this.scene);
    system.particleTexture = this.textures.get(texture);
    system.blendMode = ParticleSystem.BLENDMODE_STANDARD;
    system.emitter = emitter;
    system.maxInitialRotation = 2 * Math.PI;
    system.updateSpeed = 0.016;
    system.preWarmStepOffset = 5;
    return system;
  }

  private glowMaterial(color: Rgb): StandardMaterial {
    const name = `stoneMistGlow_${color.map((part) => part.toFixed(3)).join()}`;
    let material = this.materials.get(name);
    if (!material) {
      this.glowTexture ??= radialTexture(this.scene, "stoneMistGlowTex", [
        [0, 1],
        [0.35, 0.7],
        [0.7, 0.22],
        [1, 0],
      ]);
      material = groundGlowMaterial(this.scene, name, color, this.glowTexture, STONE_GLOW_ALPHA);
      this.materials.set(name, material);
    }
    return material;
  }
}

function settle(mist: Mist): void {
  mist.brokeAt = null;
  [mist.pool.minEmitPower, mist.pool.maxEmitPower] = MIST_POWER.still;
  if (mist.wisps) [mist.wisps.minEmitPower, mist.wisps.maxEmitPower] = WISP_POWER.still;
}

function sameColor(a: Rgb, b: Rgb): boolean {
  return a[0] === b[0] && a[1] === b[1] && a[2] === b[2];
}

function paler([r, g, b]: Rgb, alpha: number, white: number): Color4 {
  return new Color4(r + (1 - r) * white, g + (1 - g) * white, b + (1 - b) * white, alpha);
}
