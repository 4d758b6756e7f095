/**
 * Event bus for what happens in the game. Sounds, effects and windows listen to it, so that the code for fights and
 * messages needn't know them.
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

/** `fresh`: dropped while the player was there, not before. */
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

/** Payload objects are reused: read them during the call, and never keep them. */
export interface GameEvents {
  /** `self`: the own character hits or is hit. `dot`: damage over time, so there is no attack to show. */
  hit: { targetId: EntityId; sourceId: EntityId; crit: boolean; skillId: string | null; self: boolean; dot?: boolean };
  cast: CastEvent;
  /** The server has refused a skill of the own player, whose `cast` was emitted before. */
  castRefused: { skillId: string };
  buff: { playerId: EntityId; skillId: string; self: boolean };
  dash: { sourceId: EntityId; skillId: string; self: boolean };
  levelUp: { level: number };
  potion: { kind: PotionKind };
  pickup: { gold: boolean };
  /** The level after the attempt. */
  upgrade: { ok: boolean; plus: number };
  /** `full`: the item now has all five enchantments. */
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
  // A list is replaced, never changed, so that listeners can be added or removed during an `emit`.
  private readonly listeners: { [K in keyof GameEvents]?: readonly Listener<K>[] } = {};
  private warned = false;

  /** Returns a function that removes the listener. */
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

/** The page's only instance. */
export const gameEvents = new GameEventBus();
