import { BATTLEGROUNDS } from "./battlegrounds";
import { DUNGEON_MAPS } from "./dungeons";
import type { GameMap } from "./game-map";
import { OPEN_MAPS } from "./open-maps";

export const MAPS: ReadonlyMap<string, GameMap> = new Map(
  [...OPEN_MAPS, ...BATTLEGROUNDS, ...DUNGEON_MAPS].map((map) => [map.id, map]),
);

/** Where every character begins. */
export const FIRST_MAP = "ova";

export function mapOf(id: string): GameMap {
  const map = MAPS.get(id);
  if (!map) throw new Error(`Unknown map: ${id}`);
  return map;
}
