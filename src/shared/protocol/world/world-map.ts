import type { EntityId, Point, ServerTime } from "#shared/protocol/words";

/** Someone out of sight; the flags are 1 for the own party, 2 for the own guild, 4 for dead. */
export type FarPlayer = [sessionId: EntityId, name: string, x: number, z: number, level: number, flags: number];

export interface WorldBossRow extends Point {
  mapId: string;
  mapName: string;
  /** Absent on a map without channels. */
  channel?: number;
  entityId: EntityId;
  name: string;
  level: number;
  alive: boolean;
  hpPct: number;
  respawnAt: ServerTime;
}
