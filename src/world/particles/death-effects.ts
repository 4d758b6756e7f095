/**
 * What is left of a dead monster: glowing motes and puffs of smoke, for bosses a flash. All systems are made in
 * advance; when many die at once the effects get thinner, then are left out.
 */
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { BoxParticleEmitter } from "@babylonjs/core/Particles/EmitterTypes/boxParticleEmitter";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { Point } from "#shared/protocol/words";
import { radialTexture } from "#world/materials/ground-glow";
import { BOSS_DEATH_SCALE, DEATH_FX_STYLES, type DeathStyle } from "./death-styles";
import type { ParticleTextures } from "./particle-textures";

export interface DeathFxRequest extends Point {
  /** Height of the ground. */
  y: number;
  /** Of the body, like the radius. */
  height: number;
  radius: number;
  style: DeathStyle;
  boss: boolean;
  dissolveMs: number;
}

const DEATH_MOTE_CAP = 450;
const DEATH_PUFF_CAP = 48;
/** Seconds. */
const DEATH_MOTE_LIFE = [1.1, 2.1] as const;
const DEATH_PUFF_LIFE = [1, 1.8] as const;
/** Seconds by which a system's time advances in each frame. */
const UPDATE_STEP = 0.016;
/** Height at which unused systems wait, out of sight. */
const PARKED = -1000;

interface Slot {
  motes: ParticleSystem;
  moteBox: BoxParticleEmitter;
  puffs: ParticleSystem;
  puffBox: BoxParticleEmitter;
  /** Page ms. */
  busyUntil: number;
}

function deathSlots(mobile: boolean, low: boolean): number {
  return mobile || low ? 4 : 8;
}

/** `scale`: share of its particles that another death may have; 0 when it gets no effect. */
export function deathBudget(active: number, mobile: boolean, low: boolean): { slots: number; scale: number } {
  const slots = deathSlots(mobile, low);
  if (active >= slots) return { slots, scale: 0 };
  return { slots, scale: (mobile || low ? 0.5 : 1) * (active <= 2 ? 1 : Math.max(0.3, 2 / active)) };
}

export class DeathEffects {
  private pace = 1;
  private readonly slots: Slot[];
  private readonly flare: ParticleSystem;
  private readonly dot;
  private played = 0;
  private skipped = 0;

  constructor(
    scene: Scene,
    private readonly textures: ParticleTextures,
    private readonly mobile: boolean,
    private low: boolean,
  ) {
    this.dot = radialTexture(scene, "deathDot", [
      [0, 1],
      [0.3, 0.9],
      [0.6, 0.3],
      [1, 0],
    ]);
    for (const { puffTex } of Object.values(DEATH_FX_STYLES)) textures.get(puffTex);
    this.slots = Array.from({ length: deathSlots(mobile, false) }, (_, k) => this.buildSlot(scene, k));
    this.flare = this.buildFlare(scene);
    for (const system of [this.slots[0]!.motes, this.slots[0]!.puffs, this.flare]) prepare(system);
  }

  /** Page ms. */
  info(now: number): { slots: number; busy: number; played: number; skipped: number } {
    const { played, skipped } = this;
    return { slots: deathSlots(this.mobile, this.low), busy: this.busySlots(now), played, skipped };
  }

  /** Below 1 in slow motion. */
  get timeScale(): number {
    return this.pace;
  }

  set timeScale(scale: number) {
    this.pace = scale;
    const systems = this.slots.flatMap(({ motes, puffs }) => [motes, puffs]);
    for (const system of [this.flare, ...systems]) system.updateSpeed = UPDATE_STEP * scale;
  }

  setLow(low: boolean): void {
    this.low = low;
  }

  /** False when too many run. */
  play(request: Readonly<DeathFxRequest>, now: number): boolean {
    const { slots, scale } = deathBudget(this.busySlots(now), this.mobile, this.low);
    const slot = scale > 0 ? this.freeSlot(slots, now) : null;
    if (!slot) {
      this.skipped++;
      return false;
    }
    this.played++;
    const seconds = (request.dissolveMs / 1000) * 0.75;
    this.releaseMotes(slot, request, scale, seconds);
    this.releasePuffs(slot, request, scale, seconds);
    if (request.boss && !this.low) this.flash(request);
    slot.busyUntil = now + ((seconds + DEATH_MOTE_LIFE[1]) * 1000) / this.pace + 150;
    return true;
  }

  dispose(): void {
    for (const { motes, puffs } of this.slots) {
      motes.dispose(false);
      puffs.dispose(false);
    }
    this.flare.dispose(false);
    this.dot.dispose();
  }

  private busySlots(now: number): number {
    let busy = 0;
    for (const slot of this.slots) if (slot.busyUntil > now) busy++;
    return busy;
  }

  private freeSlot(allowed: number, now: number): Slot | null {
    for (let k = 0; k < allowed; k++) if (this.slots[k]!.busyUntil <= now) return this.slots[k]!;
    return null;
  }

  private releaseMotes({ motes, moteBox }: Slot, request: Readonly<DeathFxRequest>, scale: number, seconds: number) {
    const style = DEATH_FX_STYLES[request.style];
    const size = request.boss ? BOSS_DEATH_SCALE.size : 1;
    const wide = bodyWidth(request);
    const spread = style.rise < 0 ? 0.9 : 0.45;
    (motes.emitter as Vector3).set(request.x, request.y, request.z);
    moteBox.minEmitBox.set(-wide, 0.05, -wide);
    moteBox.maxEmitBox.set(wide, bodyHeight(request), wide);
    moteBox.direction1.set(-spread, 0.6, -spread);
    moteBox.direction2.set(spread, 1, spread);
    motes.color1.set(...style.mote, 1);
    motes.color2.set(...style.mote, 0.85);
    motes.colorDead.set(...style.moteEnd, 0);
    motes.minSize = style.moteSize[0] * size;
    motes.maxSize = style.moteSize[1] * size;
    [motes.minEmitPower, motes.maxEmitPower] = style.power;
    motes.gravity.set(0, style.rise, 0);
    const count = Math.min(
      DEATH_MOTE_CAP,
      Math.round(style.motes * scale * (request.boss ? BOSS_DEATH_SCALE.count : 1)),
    );
    burst(motes, count / seconds, seconds);
  }

  private releasePuffs({ puffs, puffBox }: Slot, request: Readonly<DeathFxRequest>, scale: number, seconds: number) {
    const style = DEATH_FX_STYLES[request.style];
    const size = request.boss ? BOSS_DEATH_SCALE.size : 1;
    const wide = 0.8 * bodyWidth(request);
    const [r, g, b, a] = style.puff;
    puffs.particleTexture = this.textures.get(style.puffTex);
    (puffs.emitter as Vector3).set(request.x, request.y, request.z);
    puffBox.minEmitBox.set(-wide, 0.05, -wide);
    puffBox.maxEmitBox.set(wide, 0.6 * bodyHeight(request), wide);
    puffs.color1.set(r, g, b, a);
    puffs.color2.set(r, g, b, 0.7 * a);
    puffs.colorDead.set(r, g, b, 0);
    puffs.minSize = Math.max(0.9, 0.7 * request.height) * size;
    puffs.maxSize = Math.max(1.6, 1.2 * request.height) * size;
    puffs.gravity.set(0, style.rise < 0 ? 0.05 : 0.35, 0);
    const wanted = Math.round(style.puffs * scale * (request.boss ? BOSS_DEATH_SCALE.count : 1));
    burst(puffs, Math.min(DEATH_PUFF_CAP, Math.max(3, wanted)) / (0.6 * seconds), 0.6 * seconds);
  }

  private flash(request: Readonly<DeathFxRequest>): void {
    const { flare } = this;
    const { glow } = DEATH_FX_STYLES[request.style];
    (flare.emitter as Vector3).set(request.x, request.y + 0.6 * bodyHeight(request), request.z);
    flare.color1.set(...glow, 1);
    flare.color2.set(...glow, 0.8);
    flare.colorDead.set(...glow, 0);
    flare.minSize = Math.max(4, 1.4 * request.height);
    flare.maxSize = Math.max(6, 2 * request.height);
    flare.manualEmitCount = 3;
    flare.targetStopDuration = 0.7;
    flare.start();
  }

  private buildSlot(scene: Scene, k: number): Slot {
    const motes = buildSystem(scene, `deathMotes${k}`, DEATH_MOTE_CAP);
    motes.particleTexture = this.dot;
    motes.blendMode = ParticleSystem.BLENDMODE_ADD;
    const moteBox = motes.createBoxEmitter(
      new Vector3(-0.5, 0, -0.5),
      new Vector3(0.5, 1, 0.5),
      new Vector3(-0.4, 0.6, -0.4),
      new Vector3(0.4, 1, 0.4),
    );
    [motes.minLifeTime, motes.maxLifeTime] = DEATH_MOTE_LIFE;
    [motes.minAngularSpeed, motes.maxAngularSpeed] = [-2, 2];

    const puffs = buildSystem(scene, `deathPuff${k}`, DEATH_PUFF_CAP);
    puffs.particleTexture = this.textures.get("smoke_01");
    puffs.blendMode = ParticleSystem.BLENDMODE_STANDARD;
    const puffBox = puffs.createBoxEmitter(
      new Vector3(-0.5, 0, -0.5),
      new Vector3(0.5, 0.6, 0.5),
      new Vector3(-0.3, 0.3, -0.3),
      new Vector3(0.3, 0.8, 0.3),
    );
    [puffs.minLifeTime, puffs.maxLifeTime] = DEATH_PUFF_LIFE;
    [puffs.minEmitPower, puffs.maxEmitPower] = [0.2, 0.6];
    [puffs.minAngularSpeed, puffs.maxAngularSpeed] = [-0.5, 0.5];
    return { motes, moteBox, puffs, puffBox, busyUntil: 0 };
  }

  private buildFlare(scene: Scene): ParticleSystem {
    const flare = buildSystem(scene, "deathFlare", 4);
    flare.particleTexture = this.textures.get("flare_01");
    flare.blendMode = ParticleSystem.BLENDMODE_ADD;
    flare.createPointEmitter(Vector3.Zero(), Vector3.Zero());
    [flare.minLifeTime, flare.maxLifeTime] = [0.35, 0.55];
    flare.minEmitPower = flare.maxEmitPower = 0;
    return flare;
  }
}

function buildSystem(scene: Scene, name: string, capacity: number): ParticleSystem {
  const system = new ParticleSystem(name, capacity, scene);
  system.emitter = new Vector3(0, PARKED, 0);
  system.maxInitialRotation = 2 * Math.PI;
  system.updateSpeed = UPDATE_STEP;
  system.emitRate = 0;
  system.disposeOnStop = false;
  system.gravity = Vector3.Zero();
  system.color1 = new Color4();
  system.color2 = new Color4();
  system.colorDead = new Color4();
  return system;
}

/** `isReady` compiles the shaders, which all slots share. Else the first death would halt the game. */
function prepare(system: ParticleSystem): void {
  Texture.WhenAllReady([system.particleTexture!], () => system.isReady());
}

function burst(system: ParticleSystem, rate: number, seconds: number): void {
  system.emitRate = rate;
  system.targetStopDuration = seconds;
  system.start();
}

function bodyWidth({ radius, height }: Readonly<DeathFxRequest>): number {
  return Math.max(0.35, radius, 0.32 * height);
}

function bodyHeight({ height }: Readonly<DeathFxRequest>): number {
  return Math.max(0.3, Math.min(0.45 * height, 1.6));
}
