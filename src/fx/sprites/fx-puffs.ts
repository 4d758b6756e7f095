/**
 * One particle system for all bursts of a preset. Each new particle picks one of the frame's bursts, so that far
 * apart fights can share the system.
 */

import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { effectParticles, PARTICLE_STEP, type Rgba, releaseParticles } from "#fx/effect-particles";
import type { WorldPoint } from "#fx/locate";
import type { PuffPreset } from "./puff-presets";
import { type SkillFxSkin, tintBySkin } from "./skill-fx-skins";

/** Out of sight: sprites wait here for their first place. */
export const PARK_POSITION = new Vector3(0, -1000, 0);

interface PuffBurst {
  x: number;
  y: number;
  z: number;
  radius: number;
  dx: number;
  dy: number;
  dz: number;
  spread: number;
  count: number;
}

/** The objects are reused in later frames; only the first `length` are valid. */
interface BurstList {
  bursts: PuffBurst[];
  length: number;
}

export class FxPuffs {
  readonly system: ParticleSystem;
  private queued: BurstList = { bursts: [], length: 0 };
  private active: BurstList = { bursts: [], length: 0 };
  private total = 0;
  private current: PuffBurst | null = null;

  constructor(scene: Scene, name: string, preset: PuffPreset, texture: Texture, skin: SkillFxSkin | null) {
    const { sheet, colors, size, rotation = [0, 0], spin = [0, 0], growth } = preset;
    const system = effectParticles(scene, name, texture, preset, sheet !== undefined);
    this.system = system;
    if (sheet) {
      const { columns, rows, play } = sheet;
      const fitCells = () => {
        const { width, height } = texture.getSize();
        system.spriteCellWidth = width / columns;
        system.spriteCellHeight = height / rows;
      };
      if (texture.isReady()) fitCells();
      else texture.onLoadObservable.addOnce(fitCells);
      system.startSpriteCellID = 0;
      system.endSpriteCellID = columns * rows - 1;
      system.spriteCellLoop = false;
      system.spriteRandomStartCell = play === "random cell";
      system.spriteCellChangeSpeed = play === "random cell" ? 0 : 1;
    }
    const tinted = ([r, g, b, alpha]: Rgba) => {
      const color = skin ? tintBySkin(skin, [r, g, b]) : ([r, g, b] as const);
      return new Color4(...color, alpha);
    };
    system.color1 = tinted(colors[0]);
    system.color2 = tinted(colors[1]);
    system.colorDead = tinted(colors[2]);
    for (const [at, factor] of growth ?? []) system.addSizeGradient(at, size[0] * factor, size[1] * factor);
    [system.minInitialRotation, system.maxInitialRotation] = rotation;
    [system.minAngularSpeed, system.maxAngularSpeed] = spin;
    // For each particle, the engine asks first for the place and then for the direction.
    system.startPositionFunction = (_world, position) => this.setStartPosition(position);
    system.startDirectionFunction = (_world, direction) => this.setStartDirection(direction);
  }

  queue(at: WorldPoint, count: number, radius: number, dx: number, dy: number, dz: number, spread: number): void {
    const { queued } = this;
    let burst = queued.bursts[queued.length];
    if (!burst) {
      burst = { x: 0, y: 0, z: 0, radius: 0, dx: 0, dy: 0, dz: 0, spread: 0, count: 0 };
      queued.bursts.push(burst);
    }
    queued.length++;
    burst.x = at.x;
    burst.y = at.y;
    burst.z = at.z;
    burst.radius = radius;
    burst.dx = dx;
    burst.dy = dy;
    burst.dz = dz;
    burst.spread = spread;
    burst.count = count;
  }

  /** @frame Lets go what was queued since the last frame. */
  release(slowMo: number): void {
    const { queued, active, system } = this;
    if (queued.length === 0 && active.length === 0) return;
    active.length = 0;
    this.active = queued;
    this.queued = active;
    this.total = 0;
    for (let i = 0; i < queued.length; i++) this.total += queued.bursts[i]!.count;
    system.updateSpeed = PARTICLE_STEP / slowMo;
    if (this.total <= 0) return;
    system.manualEmitCount = 0; // drops older particles that still wait for the texture
    releaseParticles(system, this.total);
  }

  dispose(): void {
    this.system.dispose(false);
  }

  private setStartPosition(position: Vector3): void {
    const burst = this.pick();
    this.current = burst;
    if (!burst) {
      position.copyFrom(PARK_POSITION);
      return;
    }
    // evenly through a sphere, which is flattened
    const distance = burst.radius * Math.cbrt(Math.random());
    const up = 2 * Math.random() - 1;
    const turn = 2 * Math.PI * Math.random();
    const across = distance * Math.sqrt(1 - up * up);
    position.set(burst.x + across * Math.cos(turn), burst.y + 0.6 * distance * up, burst.z + across * Math.sin(turn));
  }

  private setStartDirection(direction: Vector3): void {
    const burst = this.current;
    if (!burst) {
      direction.setAll(0);
      return;
    }
    const { dx, dy, dz, spread } = burst;
    direction.set(
      dx + (Math.random() - 0.5) * spread,
      dy + (Math.random() - 0.5) * 0.6 * spread,
      dz + (Math.random() - 0.5) * spread,
    );
  }

  /** Bigger bursts more often. */
  private pick(): PuffBurst | null {
    const { bursts, length } = this.active;
    let left = Math.random() * this.total;
    for (let i = 0; i < length; i++) {
      left -= bursts[i]!.count;
      if (left < 0) return bursts[i]!;
    }
    return null;
  }
}
