/** The data that all parts of the entity view share. */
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

/** Created by the constructor of `EntityView`, and passed to each part as the first argument. */
export interface EntityContext {
  readonly scene: Scene;
  readonly models: ModelCache;
  readonly shadows: ShadowGenerator;
  readonly map: MapInfo;
  /** Parent element of all name tags. */
  readonly labels: HTMLElement;
  /** "" until the room is joined. */
  selfId: EntityId;
  readonly crowd: Crowd;

  readonly players: EntityMap<PlayerEntry>;
  readonly monsters: EntityMap<MonsterEntry>;
  readonly drops: EntityMap<DropEntry>;
  readonly npcs: EntityMap<NpcEntry>;

  // Updated by `update`, before it calls the parts.
  /** The camera's target. All distances are measured from it. */
  readonly focus: Point;
  /** Page clock in seconds, for pulsing glows. */
  glowTime: number;
  /**
   * Clock for dying bodies, ms. It advances only in frames, by at most 1,000 ms each, so that no death is missed after
   * the page was hidden.
   */
  deathClock: number;

  deathFx: DeathEffects | null;
  /** When a model has loaded, check this and the avatar's `disposed` before using it. */
  disposed: boolean;
  /** Loads a model, unless it is already being loaded. Then rebuilds the bodies that need it. */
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
  /** The monster's type when the body was created. */
  readonly type: string;
  /** Model key of its look. */
  readonly model: string;
  named: boolean;
  /** When the monster was first seen dead, page clock; 0 while it lives. */
  diedAt: number;
  death: DeathSchedule | null;
  /** While it attacks: the facing towards its target, and until when it counts (page clock). */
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
