/** What can be drawn of spells. Points are copied; a follower moves the copy and says false once its target is gone. */
import type { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { WorldPoint } from "#fx/locate";
import type { EffectQuality } from "#platform/settings/settings-store";
import type { School } from "./fx-palettes";
import type { SkillFxSkin } from "./skill-fx-skins";

export type FollowPoint = (at: Vector3) => boolean;

export interface SpellFxLibrary {
  /** Colours everything that is started while it is set. */
  skin: SkillFxSkin | null;
  setQuality(quality: EffectQuality): void;
  dispose(): void;
  bolt(from: WorldPoint, to: WorldPoint, flyMs: number, school?: School): void;
  impact(at: WorldPoint, school?: School): void;
  fireball(from: WorldPoint, to: WorldPoint, flyMs: number): void;
  fireBurst(at: WorldPoint, radius?: number): void;
  burn(at: WorldPoint, ms: number, follow?: FollowPoint | null): void;
  iceRing(at: WorldPoint, radius?: number): void;
  freeze(at: WorldPoint, ms: number, follow?: FollowPoint | null): void;
  bloodPillar(at: WorldPoint, radius?: number): void;
  bloodDrain(from: WorldPoint, to: WorldPoint, ms: number): void;
  lightningStrike(at: WorldPoint): void;
  chainLightning(points: readonly WorldPoint[]): void;
  castCircle(at: WorldPoint, school: School, ms: number, radius?: number, follow?: FollowPoint | null): void;
}
