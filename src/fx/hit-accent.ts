/** Which hits get an accent of their own, and its colour. */
import type { ClassId } from "#shared/protocol/words";
import type { Rgb } from "#world/scene/rgb";

export type FxAttackerClass = ClassId | "monster";

/** Metres from the camera target. */
const ACCENT_RANGES = { own: 60, other: 35 };
/** Running at a time; own hits come on top. */
const MOST_ACCENTS = 14;

const CLASS_IMPACT_COLORS: Readonly<Record<ClassId, Rgb>> = {
  warrior: [1, 0.66, 0.24],
  assassin: [0.62, 0.3, 1],
  mage: [0.55, 0.5, 1],
};

const SKILL_IMPACT_COLORS: ReadonlyMap<string, Rgb> = new Map<string, Rgb>([
  ["mage_fire", [1, 0.45, 0.1]],
  ["mage_ice", [0.45, 0.8, 1]],
  ["mage_lightning", [0.6, 0.7, 1]],
  ["mage_blood", [0.9, 0.08, 0.1]],
]);

export function fxAttackerClass(cls: string | null | undefined): FxAttackerClass {
  return cls === "warrior" || cls === "assassin" || cls === "mage" ? cls : "monster";
}

export interface AccentedHit {
  /** The effect quality is low. */
  low: boolean;
  /** The own character hits or is hit. */
  own: boolean;
  /** Metres from the camera target to the victim. */
  dist: number;
  attacker: FxAttackerClass;
  crit: boolean;
  skill: boolean;
  running: number;
}

export function shouldShowHitFx({ low, own, dist, attacker, crit, skill, running }: AccentedHit): boolean {
  if (dist > (own ? ACCENT_RANGES.own : ACCENT_RANGES.other)) return false;
  if (!own && (low || running >= MOST_ACCENTS)) return false;
  if (attacker !== "monster") return true;
  return !skill && (crit || !low);
}

export function impactColor(skillId: string, attacker: ClassId, skinGlow: Rgb | null | undefined): Rgb {
  return skinGlow ?? SKILL_IMPACT_COLORS.get(skillId) ?? CLASS_IMPACT_COLORS[attacker];
}
