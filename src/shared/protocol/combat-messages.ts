import type { EntityId, Point, StatusKind } from "./words";

export interface DamageMessage {
  sourceId: EntityId;
  targetId: EntityId;
  amount: number;
  crit: boolean;
  /** Absent for a basic attack. */
  skillId?: string;
  /** The status behind it, when it is damage over time. */
  dot?: StatusKind;
  immune?: boolean;
  blocked?: boolean;
  pierce?: boolean;
}

/** A player attacks or casts; the damage follows. */
export interface CastMessage {
  sourceId: EntityId;
  /** Absent for a basic attack. */
  skillId?: string;
  /** From the animation when absent. */
  castMs?: number;
  dash?: DashRecord;
  /** Bolt of a mage's basic attack. */
  bolt?: Flight;
  /** Basic attack from horseback. */
  ride?: Flight;
  /** Where a mage's spell goes. */
  aim?: Point & { targetId?: EntityId; flyMs: number };
}

export interface DashRecord {
  fromX: number;
  fromZ: number;
  toX: number;
  toZ: number;
}

export interface Flight {
  targetId: EntityId;
  /** 0 when nothing flies. */
  flyMs: number;
}

/** A mage's spell takes effect. */
export interface SpellMessage extends Point {
  sourceId: EntityId;
  skillId: string;
  /** In the order in which they are hit. */
  targets: EntityId[];
  /** Metres. */
  radius?: number;
}

export interface StatusMessage {
  sourceId: EntityId;
  targetId: EntityId;
  kind: StatusKind | "freeze";
  ms: number;
  /** 1 when absent. */
  stacks?: number;
}

export interface BuffMessage {
  playerId: EntityId;
  /** Skill, "item:" and an item id, or "xp_scroll". */
  skillId: string;
  ms: number;
  level: number;
}

export type DismountReason = "hit" | "player_hit" | "arena" | "duel" | "trade" | "move" | "damage";

/** The way onto the horse and down again: whistle, the horse runs in, in the saddle, off. */
export interface MountMessage {
  playerId: EntityId;
  /** `slow`: the rider is slower for a while. */
  kind: "cast" | "arrive" | "on" | "off" | "slow";
  /** Length of the whistle or of the horse's run. */
  ms?: number;
  /** With `arrive`; as `mountCoat` of the rider. */
  coat?: string;
  /** With `slow` and, after a fall, `off`. */
  slowMs?: number;
  /** With `off`. */
  reason?: DismountReason;
}

export type BossAttackType = "slam" | "cone" | "line" | "meteor" | "summon" | "enrage" | "heal" | "shield" | "touch";

export type BossTheme = "nature" | "bone" | "sand" | "ice" | "fire" | "shadow";

export interface BossCastMessage {
  bossId: EntityId;
  skillId: string;
  name: string;
  type: BossAttackType;
  theme: BossTheme;
  ms: number;
  /** Where it will hit. */
  shapes: CastShape[];
}

/** An area on the ground that starts at its point. */
export interface CastShape extends Point {
  kind: "line" | "circle" | "cone";
  /** Radians from +x towards +z. */
  facing: number;
  /** Metres; the length of a line. */
  radius: number;
  /** Of a line, in metres. */
  width?: number;
  /** Opening of a cone. */
  angleDeg?: number;
}

export interface BossCastEndMessage {
  bossId: EntityId;
  skillId: string;
  /** False when the attack was broken off. */
  landed: boolean;
}

export interface BossShieldMessage {
  bossId: EntityId;
  name: string;
  ms: number;
}
