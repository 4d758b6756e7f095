import type { MapSpawn, MapTheme, MapZone } from "#shared/protocol/catalogue/map-info";
import type { BiomeId, Point } from "#shared/protocol/words";
import type { DungeonGateInfo, DungeonMapInfo } from "#shared/protocol/world/dungeon";

/** A camp of monsters. */
export interface Camp extends MapSpawn {
  /** How many live there at once. */
  count: number;
}

/** A way to another map, at the end of a road. */
export interface Gate extends Point {
  id: string;
  yaw: number;
  target: string;
}

export type Service =
  | "npc"
  | "teleporter"
  | "merchant"
  | "crafter"
  | "market"
  | "storage"
  | "mailbox"
  | "scholar"
  | "stable"
  | "questNpc"
  | "dungeonGate";

/** What only this map has; the catalogues that all maps share join in `map-info.ts`. */
export interface GameMap {
  id: string;
  name: string;
  size: number;
  theme: MapTheme;
  /** Level that the teleporter and the gates ask for. */
  minLevel: number;
  maxLevel: number;
  zones: MapZone[];
  camps: Camp[];
  gates: Gate[];
  veins: Point[];
  /** Where something may lie hidden; one of them at a time. */
  hidden: Point[];
  /** Where characters enter and rise again. */
  start: Point;
  services: Partial<Record<Service, Point>> & Record<"npc" | "teleporter" | "merchant" | "crafter", Point>;
  names: { stable?: string; questNpc?: string };
  dungeonGate?: Omit<DungeonGateInfo, "x" | "z">;
  dungeon?: DungeonMapInfo;
  /** Where a world boss fights. */
  arena?: true;
  guildWar?: true;
  /** Parallel copies of the map; 0 on a map without channels. */
  channels: number;
  tips: string[];
}

/** Sky, fog and ground of each biome. */
export const THEMES: Record<BiomeId, Omit<MapTheme, "props" | "terrain">> = {
  ova: { sky: "#8fb8e8", fog: "#d6e2ec", fogDensity: 0.012, ground: "#6f8a45", skyImage: "gunduz" },
  sonbahar: { sky: "#c79a86", fog: "#e8c09a", fogDensity: 0.012, ground: "#8a6a3c", skyImage: "gunbatimi" },
  vadi: { sky: "#4c587a", fog: "#6a7090", fogDensity: 0.014, ground: "#585a4a", skyImage: "bulutlu" },
  col: { sky: "#8cb4e0", fog: "#ecdcb4", fogDensity: 0.01, ground: "#c8a468", skyImage: "gunduz" },
  buz: { sky: "#9cc4ec", fog: "#e4eef8", fogDensity: 0.012, ground: "#dfe8f0", skyImage: "gunduz" },
  ates: { sky: "#5a2a24", fog: "#8a4028", fogDensity: 0.014, ground: "#4a403c", skyImage: "gunbatimi" },
  tapinak: { sky: "#2a2648", fog: "#4a4470", fogDensity: 0.014, ground: "#6a6660", skyImage: "gece" },
};
