/**
 * The animation of an opening chest: it shakes harder and harder, then bursts open. Its loot stays hidden until then.
 */

import type { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { ScreenPoint } from "#control/camera/screen-point";
import { gameEvents } from "#control/game-events";
import { buildMotes, tint } from "#entities/gear/gear-particles";
import type { LootView } from "#entities/loot/loot-view";
import { hexToRgb } from "#shared/items/item-colors";
import { groundHeight } from "#world/ground/ground-height";
import type { DropEntry, EntityContext } from "./entity-context";
import type { ScreenPicking } from "./screen-picking";

/** Drops that appear this near belong to the chest, metres. */
const LOOT_RADIUS = 2.2;

export class ChestShake {
  private shakeId: string | null = null;
  /** The chest, kept visible after the server has removed it. */
  private shakeGhost: DropEntry | null = null;
  private shakeK = 0;
  private shakeTime = 0;
  private sparks: ParticleSystem | null = null;
  private burst: ParticleSystem | null = null;
  private readonly chestAt = Vector3.Zero();
  private readonly burstAt = Vector3.Zero();

  constructor(
    private readonly ctx: EntityContext,
    private readonly loot: LootView,
    private readonly picking: ScreenPicking,
    private readonly dot: DynamicTexture,
  ) {}

  /** False if the drop isn't a chest. */
  startChestShake(dropId: string): boolean {
    this.endChestShake(null, false);
    if (!this.ctx.drops.get(dropId)?.state.isChest) return false;
    this.shakeId = dropId;
    this.shakeTime = 0;
    this.sparks ??= this.buildSparks();
    this.sparks.emitRate = 0;
    this.sparks.start();
    return true;
  }

  /** `strength`: 0 to 1. */
  setChestShake(strength: number): void {
    this.shakeK = strength;
    if (this.sparks && this.shakingChest) this.sparks.emitRate = 25 + 140 * strength;
  }

  /** `color`: of the burst, "#rrggbb"; null ends the shaking without an effect. */
  endChestShake(color: string | null, big: boolean): void {
    const chest = this.shakingChest;
    if (chest) {
      if (color) this.burstOpen(chest, color, big);
      chest.root.position.set(chest.x, groundHeight(chest.x, chest.z), chest.z);
      chest.root.rotation.z = 0;
      this.sparks?.stop();
    }
    for (const drop of this.ctx.drops.values()) drop.held = false;
    if (this.shakeGhost) {
      gameEvents.emit("lootGone", { id: this.shakeGhost.id });
      this.loot.remove(this.shakeGhost.vis);
      this.shakeGhost.label.remove();
      this.shakeGhost = null;
    }
    this.shakeId = null;
    this.shakeK = 0;
  }

  chestScreen(out: ScreenPoint): boolean {
    const chest = this.shakingChest;
    return chest !== null && this.picking.project(chest.x, 0.8, chest.z, out);
  }

  /** Whether a new drop at this place has to stay hidden until the chest opens. */
  holds(x: number, z: number): boolean {
    const chest = this.shakingChest;
    return chest !== null && Math.hypot(x - chest.x, z - chest.z) < LOOT_RADIUS;
  }

  /**
   * Call it when the server removes a drop. Returns true if it is the shaking chest, which stays visible until the end.
   */
  keepGhost(entry: DropEntry): boolean {
    if (entry.id !== this.shakeId) return false;
    this.shakeGhost = entry;
    return true;
  }

  /** @frame */
  animateChestShake(dt: number): void {
    const chest = this.shakingChest;
    if (!chest) return;
    this.shakeTime += dt;
    const t = this.shakeTime;
    const amplitude = 0.25 + 0.75 * this.shakeK;
    const ground = groundHeight(chest.x, chest.z);
    chest.root.rotation.z = Math.sin(38 * t) * 0.11 * amplitude;
    chest.root.position.set(
      chest.x + Math.sin(53 * t) * 0.05 * amplitude,
      ground + Math.abs(Math.sin(19 * t)) * 0.08 * amplitude,
      chest.z + Math.sin(41 * t) * 0.04 * amplitude,
    );
    this.chestAt.set(chest.x, ground + 0.75, chest.z);
  }

  dispose(): void {
    this.endChestShake(null, false);
    this.sparks?.dispose();
    this.burst?.dispose();
  }

  private get shakingChest(): DropEntry | null {
    return this.shakeGhost ?? (this.shakeId === null ? null : (this.ctx.drops.get(this.shakeId) ?? null));
  }

  private burstOpen({ x, z }: DropEntry, hex: string, big: boolean): void {
    this.burst ??= this.buildBurst();
    const { burst } = this;
    const color = hexToRgb(hex);
    const [r, g, b] = color;
    burst.color1 = tint(color, 1);
    burst.color2 = new Color4(Math.min(1, r + 0.35), Math.min(1, g + 0.35), Math.min(1, b + 0.35), 1);
    burst.colorDead = tint(color, 0, 0.4);
    burst.minEmitPower = big ? 3 : 2;
    burst.maxEmitPower = big ? 8 : 5;
    burst.maxSize = big ? 0.32 : 0.22;
    this.burstAt.set(x, groundHeight(x, z) + 0.7, z);
    burst.manualEmitCount = big ? 320 : 150;
    burst.start();
  }

  private buildSparks(): ParticleSystem {
    const sparks = buildMotes(this.ctx.scene, this.dot, {
      name: "chestSparks",
      capacity: 260,
      rate: 0,
      colors: [new Color4(1, 0.86, 0.35, 1), new Color4(1, 0.65, 0.15, 1), new Color4(0.6, 0.3, 0, 0)],
      size: [0.05, 0.14],
      life: [0.35, 0.8],
      power: [1.2, 3],
      gravity: -5,
    });
    sparks.createConeEmitter(0.45, Math.PI / 3);
    sparks.emitter = this.chestAt;
    return sparks;
  }

  private buildBurst(): ParticleSystem {
    const white = new Color4(1, 1, 1, 1);
    const burst = buildMotes(this.ctx.scene, this.dot, {
      name: "chestBurst",
      capacity: 340,
      rate: 0,
      colors: [white, white, new Color4(0, 0, 0, 0)],
      size: [0.08, 0.22],
      life: [0.5, 1.3],
      power: [2, 5],
      gravity: -4,
    });
    burst.createSphereEmitter(0.35);
    burst.emitter = this.burstAt;
    return burst;
  }
}
