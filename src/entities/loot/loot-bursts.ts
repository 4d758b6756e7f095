/** Sparks when a drop lands or is picked up. */

import type { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import type { Rgb } from "#world/scene/rgb";

const BURST_POOL_SIZE = 4;
const CAPACITY = 48;

export class LootBursts {
  private readonly systems: ParticleSystem[] = [];
  private next = 0;

  constructor(
    private readonly scene: Scene,
    private readonly star: Texture,
  ) {}

  /** `lift`: height above the position, metres. */
  burst(at: Vector3, [r, g, b]: Rgb, count: number, lift: number): void {
    if (count <= 0) return;
    const system = this.take();
    system.color1.set(Math.min(1, r * 0.6 + 0.4), Math.min(1, g * 0.6 + 0.4), Math.min(1, b * 0.6 + 0.4), 1);
    system.color2.set(r, g, b, 1);
    system.colorDead.set(r / 2, g / 2, b / 2, 0);
    (system.emitter as Vector3).set(at.x, at.y + lift, at.z);
    system.manualEmitCount = count;
    if (!system.isStarted()) system.start();
  }

  dispose(): void {
    for (const system of this.systems) system.dispose(false);
  }

  private take(): ParticleSystem {
    if (this.systems.length < BURST_POOL_SIZE) this.systems.push(this.buildSparkle());
    this.next = (this.next + 1) % this.systems.length;
    return this.systems[this.next]!;
  }

  private buildSparkle(): ParticleSystem {
    const system = new ParticleSystem("lootBurst", CAPACITY, this.scene);
    system.particleTexture = this.star;
    system.emitter = Vector3.Zero();
    system.createBoxEmitter(
      new Vector3(-0.8, 1.6, -0.8),
      new Vector3(0.8, 2.6, 0.8),
      new Vector3(-0.15, 0, -0.15),
      new Vector3(0.15, 0.1, 0.15),
    );
    system.minEmitPower = 0.6;
    system.maxEmitPower = 1.4;
    system.gravity.set(0, -2.5, 0);
    system.minSize = 0.05;
    system.maxSize = 0.14;
    system.minLifeTime = 0.35;
    system.maxLifeTime = 0.8;
    system.minAngularSpeed = -4;
    system.maxAngularSpeed = 4;
    system.emitRate = 0;
    system.manualEmitCount = 0;
    system.updateSpeed = 0.016;
    system.blendMode = ParticleSystem.BLENDMODE_ADD;
    system.disposeOnStop = false;
    system.preventAutoStart = true;
    return system;
  }
}
