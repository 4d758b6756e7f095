/** Fire out of a boss's mouth while its cone attack lands. */
import { Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { effectParticles } from "#fx/effect-particles";
import type { WorldPoint } from "#fx/locate";
import type { MonsterState } from "#shared/protocol/room-state";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { BossFxEntries } from "./boss-fx-entry";
import { LOST_END_MS, type TelegraphCast } from "./boss-telegraphs";

/** Ms before the cast time ends, and after the landing. */
const STARTS_EARLY = 650;
const LASTS = 450;
const BREATH_THEMES: ReadonlySet<string> = new Set(["fire", "shadow"]);
const BREATH_BUDGETS = { high: { capacity: 420, rate: 260 }, low: { capacity: 160, rate: 90 } };
/** Seconds from the mouth to the ground. */
const FLIGHT = 0.55;
/** Metres: it aims a little above the arena's floor. */
const AIM_HEIGHT = 0.15;
const SIZE = [0.6, 1.6] as const;

export class BossBreath {
  /** Breaths since the player entered the map. */
  count = 0;
  private system: ParticleSystem | null = null;
  private readonly origin = new Vector3();
  private readonly way = new Vector3();
  /**
   * The cast whose fire is shown. Kept, because a landed cast disappears from the list a moment before its fire ends.
   */
  private last: TelegraphCast | null = null;

  constructor(
    private readonly scene: Scene,
    private readonly textures: ParticleTextures,
  ) {}

  /** @frame */
  update(now: number, casts: readonly TelegraphCast[], monsters: BossFxEntries<MonsterState>, low: boolean): void {
    const { last } = this;
    this.last = null;
    for (const cast of casts) if (!this.last && breathes(cast, now)) this.aim(cast, monsters, low);
    if (!this.last && last && last.flashAt !== null && breathes(last, now)) this.aim(last, monsters, low);
    if (this.last && !last) this.count++;
    const { system } = this;
    if (!system) return;
    system.emitRate = this.last ? BREATH_BUDGETS[low ? "low" : "high"].rate : 0;
    if (this.last) system.start();
    else system.stop();
  }

  private aim(cast: TelegraphCast, monsters: BossFxEntries<MonsterState>, low: boolean): void {
    const boss = monsters.get(cast.bossId);
    const mouth = boss && !boss.state.dead ? boss.avatar.mouthPoint() : null;
    const shape = cast.shapes[0];
    if (!mouth || !shape) return;
    this.system ??= this.build(low);
    this.last = cast;
    const away = 0.75 * shape.radius;
    const { x, y, z }: WorldPoint = mouth;
    this.origin.set(x, y, z);
    this.way.set(
      shape.x + Math.cos(shape.facing) * away - x,
      AIM_HEIGHT - y,
      shape.z + Math.sin(shape.facing) * away - z,
    );
    const speed = this.way.length() / FLIGHT;
    this.way.normalize();
    this.system.minEmitPower = 0.8 * speed;
    this.system.maxEmitPower = 1.1 * speed;
  }

  private build(low: boolean): ParticleSystem {
    const system = effectParticles(this.scene, "bossFxBreath", this.textures.get("fire_01"), {
      blend: "add",
      capacity: BREATH_BUDGETS[low ? "low" : "high"].capacity,
      size: SIZE,
      life: [0.4, 0.65],
      power: [1, 1],
      gravity: 1.5,
    });
    system.manualEmitCount = -1;
    system.maxScaleX = 1.4;
    [system.minAngularSpeed, system.maxAngularSpeed] = [-2, 2];
    system.addSizeGradient(0, 0.8 * SIZE[0], 0.8 * SIZE[1]);
    system.addSizeGradient(1, 3.2 * SIZE[0], 3.2 * SIZE[1]);
    system.addColorGradient(0, new Color4(1, 0.9, 0.5, 1));
    system.addColorGradient(0.3, new Color4(1, 0.55, 0.15, 1));
    system.addColorGradient(0.75, new Color4(0.85, 0.22, 0.05, 0.8));
    system.addColorGradient(1, new Color4(0.25, 0.05, 0.02, 0));
    system.startPositionFunction = (_world, position) => void position.copyFrom(this.origin);
    system.startDirectionFunction = (_world, direction) => {
      const { x, y, z } = this.way;
      direction.set(x + jitter(0.08), y + jitter(0.048), z + jitter(0.08));
    };
    return system;
  }
}

function breathes({ type, theme, start, ms, flashAt }: TelegraphCast, now: number): boolean {
  if (type !== "cone" || !BREATH_THEMES.has(theme)) return false;
  if (flashAt !== null) return now - flashAt < LASTS;
  const elapsed = now - start;
  return elapsed > ms - STARTS_EARLY && elapsed < ms + LOST_END_MS;
}

function jitter(most: number): number {
  return most * (2 * Math.random() - 1);
}
