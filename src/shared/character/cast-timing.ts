/**
 * When things happen inside a swing or a cast. Animation, effects and the server's hits all
 * take their moments from here; they drift apart as soon as one of them rounds on its own.
 */

import type { MonsterDef } from "#shared/protocol/catalogue/monsters";
import type { SkillDef } from "#shared/protocol/catalogue/skills";

/** Base play speed of animation clips. */
export const ANIM_SPEED = 1.15;
/** Times the base speed: attack and skill clips of players. */
export const PLAYER_ATTACK_ANIM_SPEED = 0.75;
/** Play rate of the players' run clip. */
export const RUN_ANIM_RATE = 1.5;
/** Basic attack clip at speed 1. */
export const ATTACK_CLIP_MS = 1050;
/** Share of a basic attack's time at which it hits. */
export const ATTACK_HIT_FRACTION = 0.65;
/** Size of elite monsters. */
export const ELITE_SCALE = 1.25;

const DEFAULT_CLIP_SPEED = ANIM_SPEED * PLAYER_ATTACK_ANIM_SPEED;

export interface SkillAnimTiming {
  /** At speed 1. */
  clipMs: number;
  /** Share of the cast at which it hits. */
  hitShare: number;
}

const DEFAULT_SKILL_ANIM_TIMING: SkillAnimTiming = { clipMs: 1100, hitShare: 0.65 };

export const SKILL_ANIM_TIMING: ReadonlyMap<string, SkillAnimTiming> = new Map([
  ["warrior_cleave", { clipMs: 2400, hitShare: 0.65 }],
  ["warrior_quake", { clipMs: 1630, hitShare: 0.7 }],
  ["warrior_slam", { clipMs: 1100, hitShare: 0.7 }],
  ["assassin_stab", { clipMs: 1600, hitShare: 0.6 }],
  ["assassin_fan", { clipMs: 1170, hitShare: 0.65 }],
  ["assassin_finisher", { clipMs: 670, hitShare: 0.7 }],
  ["warrior_warcry", { clipMs: 1667, hitShare: 0.4 }],
  ["assassin_shadowstep", { clipMs: 400, hitShare: 0.6 }],
  ["mage_fire", { clipMs: 1100, hitShare: 0.6 }],
  ["mage_lightning", { clipMs: 1100, hitShare: 0.6 }],
  ["mage_ice", { clipMs: 1300, hitShare: 0.65 }],
  ["mage_blood", { clipMs: 1400, hitShare: 0.6 }],
]);

const timingOf = (skillId: string): SkillAnimTiming => SKILL_ANIM_TIMING.get(skillId) ?? DEFAULT_SKILL_ANIM_TIMING;

/** For skills that define no cast time: the clip at its default speed. */
export function defaultCastMs(skillId: string): number {
  return Math.round(timingOf(skillId).clipMs / DEFAULT_CLIP_SPEED);
}

/** Moves evenly from the first level's time to the last one's. */
export function skillCastMs(
  skill: { id: string } & Pick<SkillDef, "castMs" | "castMsMax" | "maxLevel">,
  level: number,
): number {
  const first = skill.castMs && skill.castMs > 0 ? skill.castMs : defaultCastMs(skill.id);
  const last = skill.castMsMax && skill.castMsMax > 0 ? skill.castMsMax : first;
  const share = Math.min(1, Math.max(0, (level - 1) / Math.max(1, skill.maxLevel - 1)));
  return Math.round(first + (last - first) * share);
}

/** From the start of the cast; without a cast time, or with 0, that of the clip at its default speed counts. */
export function skillHitDelayMs(skillId: string, castMs?: number | null): number {
  const { clipMs, hitShare } = timingOf(skillId);
  return Math.round((castMs || clipMs / DEFAULT_CLIP_SPEED) * hitShare);
}

/** Play speed that fits a clip into a cast. */
export function clipSpeed(clipMs: number, castMs: number): number {
  return clipMs > 0 && castMs > 0 ? clipMs / castMs : DEFAULT_CLIP_SPEED;
}

/** From the start of the swing. Slow weapons hit no later than the clip at its default speed. */
export function attackHitDelayMs(intervalMs: number): number {
  return Math.round(Math.min(intervalMs, ATTACK_CLIP_MS / DEFAULT_CLIP_SPEED) * ATTACK_HIT_FRACTION);
}

/** Between two basic attacks. */
export function attackInterval(baseMs: number, speedPct: number | null | undefined, capPct = 100): number {
  return baseMs / (1 + Math.min(Math.max(0, speedPct ?? 0), Math.max(0, capPct)) / 100);
}

export function monsterHitRadius(def: Pick<MonsterDef, "hitRadius">, elite: boolean): number {
  return elite ? def.hitRadius * ELITE_SCALE : def.hitRadius;
}

export function skillLockedText(level: number): string {
  return `Bu beceri ${level}. seviyede açılır`;
}
