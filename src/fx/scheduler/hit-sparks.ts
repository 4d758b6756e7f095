/** The sparks of all hits, out of one particle system: each hit waits in a queue until its sparks have started. */
import { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { effectParticles, releaseParticles } from "#fx/effect-particles";
import type { WorldPoint } from "#fx/locate";
import { groundHeight } from "#world/ground/ground-height";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { Rgb } from "#world/scene/rgb";

const WHITE: Rgb = [1, 1, 1];
const QUEUE = 12;

/** A hit whose sparks have not all started. */
interface SparkRequest extends WorldPoint {
  left: number;
  color: Rgb;
  crit: boolean;
}

export class HitSparks {
  readonly system: ParticleSystem;
  private readonly queue = Array.from({ length: QUEUE }, (): SparkRequest => {
    return { x: 0, y: 0, z: 0, left: 0, color: WHITE, crit: false };
  });
  private write = 0;
  private read = 0;

  constructor(scene: Scene, textures: ParticleTextures) {
    const system = effectParticles(scene, "fx_hitSparks", textures.get("spark_01"), {
      blend: "add",
      capacity: 144,
      gravity: -9,
      size: [0.25, 0.5],
      life: [0.18, 0.38],
      power: [2.5, 5],
    });
    system.billboardMode = ParticleSystem.BILLBOARDMODE_STRETCHED;
    system.colorDead.set(1, 0.3, 0.05, 0);
    // The engine calls this first for each particle: what is set here also holds for its direction, size and colour.
    system.startPositionFunction = (_world, position) => {
      const { x, y, z, color, crit } = this.next();
      const [r, g, b] = color;
      system.color1.set(r, g, b, 1);
      system.color2.set(Math.min(1, r + 0.25), Math.min(1, g + 0.25), Math.min(1, b + 0.25), 1);
      system.minSize = crit ? 0.35 : 0.25;
      system.maxSize = crit ? 0.7 : 0.5;
      system.minEmitPower = crit ? 4 : 2.5;
      system.maxEmitPower = crit ? 8 : 5;
      position.set(x + 0.15 * spread(), y + 0.2 * spread(), z + 0.15 * spread());
    };
    system.startDirectionFunction = (_world, direction) => {
      const angle = Math.random() * 2 * Math.PI;
      direction.set(Math.cos(angle), 0.2 + 0.9 * Math.random(), Math.sin(angle));
    };
    this.system = system;
  }

  /** `share`: of the particles. */
  emitSparks(x: number, z: number, color: Rgb, crit: boolean, share: number): void {
    const { queue, system } = this;
    const after = (this.write + 1) % QUEUE;
    if (after === this.read) {
      system.manualEmitCount = Math.max(0, system.manualEmitCount - queue[this.read]!.left);
      this.read = (this.read + 1) % QUEUE;
    }
    const request = queue[this.write]!;
    request.x = x;
    request.y = groundHeight(x, z) + (crit ? 1.15 : 1);
    request.z = z;
    request.left = Math.max(1, Math.round((crit ? 16 : 8) * share));
    request.color = color;
    request.crit = crit;
    this.write = after;
    releaseParticles(system, request.left);
  }

  private next(): SparkRequest {
    const { queue } = this;
    while (queue[this.read]!.left === 0 && this.read !== this.write) this.read = (this.read + 1) % QUEUE;
    const request = queue[this.read]!;
    if (request.left > 0) request.left--;
    return request;
  }
}

function spread(): number {
  return 2 * Math.random() - 1;
}
