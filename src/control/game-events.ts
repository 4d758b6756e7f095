/**
 * What happened in the game, told to whoever cares: sounds, effects and windows listen without the
 * combat code or the room messages knowing them.
 */
import type { EmptyPayload, EntityId, PotionKind, RareTier, Rarity } from "#shared/protocol/words";

export interface CastEvent {
  sourceId: EntityId;
  skillId: string | null;
  castMs: number;
  self: boolean;
}

export interface WorldSpotEvent {
  id: EntityId;
  x: number;
  z: number;
}

/** `fresh`: not there before the player came. */
export interface LootDropEvent {
  id: string;
  x: number;
  z: number;
  rarity: Rarity | "";
  fresh: boolean;
  tier: RareTier | null;
}

export interface LootGoneEvent {
  id: string;
}

/** Payloads are reused by those who emit: read them during the call, never keep them. */
export interface GameEvents {
  /** `self`: the own character hits or is hit. `dot`: damage over time, nobody strikes. */
  hit: { targetId: EntityId; sourceId: EntityId; crit: boolean; skillId: string | null; self: boolean; dot?: boolean };
  cast: CastEvent;
  buff: { playerId: EntityId; skillId: string; self: boolean };
  dash: { sourceId: EntityId; skillId: string; self: boolean };
  levelUp: { level: number };
  potion: { kind: PotionKind };
  pickup: { gold: boolean };
  /** The level after the attempt. */
  upgrade: { ok: boolean; plus: number };
  /** `full`: five enchantments. */
  enchant: { ok: boolean; full: boolean };
  bossSpawn: WorldSpotEvent;
  stoneBreak: WorldSpotEvent;
  lootDrop: LootDropEvent;
  lootGone: LootGoneEvent;
  teleportOut: EmptyPayload;
  teleportIn: EmptyPayload;
  uiClick: EmptyPayload;
  window: { open: boolean };
  item: { action: "equip" | "unequip" | "move" | "trade" };
  quest: { kind: "accept" | "complete" };
  whisper: EmptyPayload;
  denied: EmptyPayload;
  death: EmptyPayload;
}

type Listener<K extends keyof GameEvents> = (payload: GameEvents[K]) => void;

export class GameEventBus {
  // Lists are replaced, never changed: an emit under way keeps the one it started with.
  private readonly listeners: { [K in keyof GameEvents]?: readonly Listener<K>[] } = {};
  private warned = false;

  /** Returns the removal. */
  on<K extends keyof GameEvents>(event: K, listener: Listener<K>): () => void {
    this.setList(event, [...this.list(event), listener]);
    return () => {
      this.setList(
        event,
        this.list(event).filter((other) => other !== listener),
      );
    };
  }

  emit<K extends keyof GameEvents>(event: K, payload: GameEvents[K]): void {
    for (const listener of this.list(event)) {
      try {
        listener(payload);
      } catch (error) {
        if (!this.warned) console.warn(`Oyun olayı dinleyicisi hata verdi (${event}):`, error);
        this.warned = true;
      }
    }
  }

  private list<K extends keyof GameEvents>(event: K): readonly Listener<K>[] {
    return (this.listeners[event] as readonly Listener<K>[] | undefined) ?? NOBODY;
  }

  private setList<K extends keyof GameEvents>(event: K, list: readonly Listener<K>[]): void {
    (this.listeners as Record<K, readonly Listener<K>[]>)[event] = list;
  }
}

const NOBODY: readonly never[] = [];

/** The one bus of the page. */
export const gameEvents = new GameEventBus();
