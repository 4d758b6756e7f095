/**
 * Golden particles that rise from rare drops, so that players see them from afar. All drops share one particle system.
 */

import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { Point, Rarity } from "#shared/protocol/words";
import { groundHeight } from "#world/ground/ground-height";
import type { ParticleTextures } from "#world/particles/particle-textures";

const MOST_POINTS = 32;
const SPARKLE_CAPACITY = 120;
const SPARKLE_RARITIES: ReadonlySet<Rarity | ""> = new Set(["rare", "epic", "legendary"]);
const MOTES_PER_POINT = 6;

interface LootPoint extends Point {
  id: string;
}

/** The newest rare drops, oldest first. */
export class LootPoints {
  private readonly points: LootPoint[] = [];
  private turn = 0;

  get count(): number {
    return this.points.length;
  }

  get ids(): string[] {
    return this.points.map(({ id }) => id);
  }

  has(id: string): boolean {
    return this.points.some((point) => point.id === id);
  }

  /** Returns false for common drops, which don't sparkle. */
  add(id: string, x: number, z: number, rarity: Rarity | ""): boolean {
    if (!id || !SPARKLE_RARITIES.has(rarity)) return false;
    this.remove(id);
    if (this.points.length >= MOST_POINTS) this.points.shift();
    this.points.push({ id, x, z });
    return true;
  }

  remove(id: string): boolean {
    const index = this.points.findIndex((point) => point.id === id);
    if (index >= 0) this.points.splice(index, 1);
    return index >= 0;
  }

  /** @frame Returns the points in turn. */
  nextPoint(): LootPoint | null {
    if (this.turn >= this.points.length) this.turn = 0;
    return this.points[this.turn++] ?? null;
  }
}

export class LootSparkle {
  private readonly points = new LootPoints();
  private readonly motes: ParticleSystem;
  private low: boolean;

  constructor(scene: Scene, textures: ParticleTextures, quality: EffectQuality) {
    this.low = quality === "low";
    this.motes = this.build(scene, textures);
  }

  add(id: string, x: number, z: number, rarity: Rarity | ""): void {
    if (this.points.add(id, x, z, rarity)) this.refresh();
  }

  remove(id: string): void {
    if (this.points.remove(id)) this.refresh();
  }

  setQuality(quality: EffectQuality): void {
    this.low = quality === "low";
    this.refresh();
  }

  private refresh(): void {
    const active = this.low ? 0 : this.points.count;
    this.motes.emitRate = MOTES_PER_POINT * active;
    // Always called, even if `isStarted()` is true: a stopped system counts as started until its last particle has
    // faded.
    if (active > 0) this.motes.start();
    else this.motes.stop();
  }

  private build(scene: Scene, textures: ParticleTextures): ParticleSystem {
    const motes = new ParticleSystem("lootSparkle", SPARKLE_CAPACITY, scene);
    motes.particleTexture = textures.get("star_01");
    motes.emitter = Vector3.Zero();
    motes.emitRate = 0;
    motes.blendMode = ParticleSystem.BLENDMODE_ADD;
    motes.disposeOnStop = false;
    motes.preventAutoStart = true;
    motes.updateSpeed = 0.016;
    motes.color1 = new Color4(1, 0.9, 0.45, 1);
    motes.color2 = new Color4(1, 0.75, 0.25, 1);
    motes.colorDead = new Color4(1, 0.6, 0.1, 0);
    motes.minSize = 0.12;
    motes.maxSize = 0.28;
    motes.minLifeTime = 0.7;
    motes.maxLifeTime = 1.2;
    motes.minEmitPower = 0.3;
    motes.maxEmitPower = 0.8;
    motes.minAngularSpeed = -3;
    motes.maxAngularSpeed = 3;
    motes.gravity = new Vector3(0, 0.3, 0);
    motes.startPositionFunction = (_world, out) => {
      const point = this.points.nextPoint();
      if (!point) {
        out.set(0, -100, 0); // below the ground, out of sight
        return;
      }
      const height = groundHeight(point.x, point.z) + 0.15 + 0.5 * Math.random();
      out.set(point.x + spread(0.7), height, point.z + spread(0.7));
    };
    motes.startDirectionFunction = (_world, out) => {
      out.set(spread(0.3), 1, spread(0.3));
    };
    return motes;
  }
}

function spread(width: number): number {
  return (Math.random() - 0.5) * width;
}
