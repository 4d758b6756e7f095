/** What flies where a boss attack lands. Two particle systems serve all landings. */
import type { ParticleSystem } from "@babylonjs/core/Particles/particleSystem";
import type { Scene } from "@babylonjs/core/scene";
import { effectParticles, releaseParticles } from "#fx/effect-particles";
import { ownEntry } from "#shared/own-entry";
import type { BossAttackType, CastShape } from "#shared/protocol/combat-messages";
import { groundHeight } from "#world/ground/ground-height";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { TelegraphCast } from "./boss-telegraphs";
import { HEAL_SHIELD_COLOR, themeColors } from "./boss-themes";
import { telegraphPoint } from "./telegraph-shapes";

/** Particles a shape. */
const BOSS_BURST_BUDGETS: Readonly<Record<BossAttackType, { glow: number; dust: number }>> = {
  slam: { glow: 36, dust: 22 },
  cone: { glow: 34, dust: 16 },
  line: { glow: 30, dust: 14 },
  meteor: { glow: 20, dust: 10 },
  summon: { glow: 8, dust: 6 },
  heal: { glow: 36, dust: 0 },
  enrage: { glow: 0, dust: 0 },
  shield: { glow: 0, dust: 0 },
  touch: { glow: 0, dust: 0 },
};
const BOSS_BURST_CAPS = { high: 150, low: 60 };
const LOW_SHARE = 0.4;

function bossBurstCount(perShape: number, shapes: number, low: boolean): number {
  return Math.min(
    low ? BOSS_BURST_CAPS.low : BOSS_BURST_CAPS.high,
    Math.round(perShape * shapes * (low ? LOW_SHARE : 1)),
  );
}

export class BossBursts {
  private readonly glow: ParticleSystem;
  private readonly dust: ParticleSystem;
  /** The shapes of all attacks that land in this frame: new particles start inside them. */
  private shapes: readonly CastShape[] = [];

  constructor(scene: Scene, textures: ParticleTextures) {
    this.glow = effectParticles(scene, "bossFxGlow", textures.get("flare_01"), {
      blend: "add",
      capacity: BOSS_BURST_CAPS.high,
      size: [0.35, 0.9],
      life: [0.35, 0.8],
      power: [3, 8],
      gravity: -7,
    });
    this.dust = effectParticles(scene, "bossFxDust", textures.get("smoke_04"), {
      blend: "mix",
      capacity: BOSS_BURST_CAPS.high,
      size: [1, 2.1],
      life: [0.6, 1.2],
      power: [0.6, 1.8],
      gravity: 0.4,
    });
    this.dust.maxInitialRotation = 2 * Math.PI;
    [this.dust.minAngularSpeed, this.dust.maxAngularSpeed] = [-1.5, 1.5];
    this.startInShapes(this.glow, 0.15, 0.45, 1);
    this.startInShapes(this.dust, 0.25, 0.8, 0.35);
  }

  land({ type, theme, shapes }: Pick<TelegraphCast, "type" | "theme" | "shapes">, low: boolean): void {
    const budget = ownEntry(BOSS_BURST_BUDGETS, type);
    if (!budget || shapes.length === 0) return;
    const { glow, dust } = type === "heal" ? { glow: HEAL_SHIELD_COLOR, dust: HEAL_SHIELD_COLOR } : themeColors(theme);
    const othersLand = this.glow.manualEmitCount > 0 || this.dust.manualEmitCount > 0;
    this.shapes = othersLand ? [...this.shapes, ...shapes] : shapes;
    const [r, g, b] = glow;
    this.glow.color1.set(r, g, b, 1);
    this.glow.color2.set(Math.min(1, r + 0.25), Math.min(1, g + 0.25), Math.min(1, b + 0.25), 1);
    this.glow.colorDead.set(r / 2, g / 2, b / 2, 0);
    releaseParticles(this.glow, bossBurstCount(budget.glow, shapes.length, low));
    this.dust.color1.set(...dust, 0.6);
    this.dust.color2.set(dust[0] * 0.85, dust[1] * 0.85, dust[2] * 0.85, 0.45);
    this.dust.colorDead.set(...dust, 0);
    releaseParticles(this.dust, bossBurstCount(budget.dust, shapes.length, low));
  }

  /** `lowest`: metres above the ground, where `highest` is .55. */
  private startInShapes(system: ParticleSystem, lowest: number, aside: number, up: number): void {
    system.startPositionFunction = (_world, position) => {
      const shape = this.shapes[Math.floor(Math.random() * this.shapes.length)]!;
      telegraphPoint(shape, Math.random, position);
      position.y = groundHeight(position.x, position.z) + lowest + Math.random() * (0.55 - lowest);
    };
    system.startDirectionFunction = (_world, direction) => {
      direction.set(aside * (2 * Math.random() - 1), up, aside * (2 * Math.random() - 1));
    };
  }
}
