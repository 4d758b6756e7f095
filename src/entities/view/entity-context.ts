/** What the parts of the entity view share. */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import type { Avatar } from "#entities/avatar/avatar";
import type { Crowd } from "#entities/crowd/crowd";
import type { LootVisual } from "#entities/loot/loot-view";
import type { ModelCache } from "#entities/models/model-cache";
import type { DeathSchedule } from "#entities/monsters/monster-deaths";
import type { SnapshotBuffer } from "#entities/motion/snapshot-buffer";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { DropState, MonsterState, PlayerState } from "#shared/protocol/room-state";
import type { EntityId, Point } from "#shared/protocol/words";
import type { DeathEffects } from "#world/particles/death-effects";
import type { EntityEntry } from "./entity-entry";
import type { EntityMap } from "./entity-map";
import type { NpcRole } from "./npc-views";

/** One for each view, made by its constructor and handed to every part first. */
export interface EntityContext {
  readonly scene: Scene;
  readonly models: ModelCache;
  readonly shadows: ShadowGenerator;
  readonly map: MapInfo;
  /** Every tag goes in here. */
  readonly labels: HTMLElement;
  /** "" until the room is joined. */
  selfId: EntityId;
  readonly crowd: Crowd;

  readonly players: EntityMap<PlayerEntry>;
  readonly monsters: EntityMap<MonsterEntry>;
  readonly drops: EntityMap<DropEntry>;
  readonly npcs: EntityMap<NpcEntry>;

  // Written by `update` before it calls a part.
  /** The camera target: all ranges count from here. */
  readonly focus: Point;
  /** Page time in seconds: glows and pulses. */
  glowTime: number;
  /** Ms that pass only with frames, at most 1,000 in each: dying bodies. */
  deathClock: number;

  deathFx: DeathEffects | null;
  /** Late loads look here, and at `disposed` of their avatar, before they act. */
  disposed: boolean;
  /** Asks for a model once; the bodies that waited for it are rebuilt when it comes. */
  lazyLoad(modelKey: string): void;
}

export interface PlayerEntry extends EntityEntry<PlayerState> {
  readonly id: EntityId;
  readonly avatar: Avatar;
  state: PlayerState;
  readonly buf: SnapshotBuffer;
}

export interface MonsterEntry extends EntityEntry<MonsterState> {
  readonly id: EntityId;
  readonly avatar: Avatar;
  state: MonsterState;
  readonly buf: SnapshotBuffer;
  /** As which it was made. */
  readonly type: string;
  /** Model key of its look. */
  readonly model: string;
  named: boolean;
  /** Page ms at which it was first seen dead; 0 while it lives. */
  diedAt: number;
  death: DeathSchedule | null;
  /** Facing toward whom it strikes, until that page ms. */
  strikesAt: number;
  strikesUntil: number;
}

export interface NpcEntry {
  readonly id: NpcRole;
  readonly avatar: Avatar;
  /** Model key. */
  readonly model: string;
  placeAnew(): void;
}

export interface DropEntry extends Readonly<Point> {
  readonly id: string;
  readonly root: TransformNode;
  readonly vis: LootVisual;
  state: DropState;
  readonly label: HTMLElement;
  labelWanted: boolean;
  /** Hidden until the chest beside it has stopped shaking. */
  held: boolean;
}
