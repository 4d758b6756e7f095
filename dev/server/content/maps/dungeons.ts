import type { BiomeId } from "#shared/protocol/words";
import { type GameMap, THEMES } from "./game-map";

interface Dungeon {
  name: string;
  biome: BiomeId;
  overLevel: number;
  levels: [min: number, max: number];
  /** Monsters of the waves, the stone, the boss of the third room and the last one. */
  crowd: string[];
  stone: string;
  mid: string;
  final: string;
}

export const DUNGEONS: Record<string, Dungeon> = {
  mahzen: {
    name: "Kemik Mahzeni",
    biome: "vadi",
    overLevel: 48,
    levels: [20, 38],
    crowd: ["dz_crypt_zombie", "dz_crypt_skel"],
    stone: "stone_dz_crypt",
    mid: "dz_crypt_warden",
    final: "dz_crypt_king",
  },
  buzul: {
    name: "Buzul Mağarası",
    biome: "buz",
    overLevel: 72,
    levels: [45, 62],
    crowd: ["dz_ice_wolf", "dz_ice_djinn"],
    stone: "stone_dz_ice",
    mid: "dz_ice_guard",
    final: "dz_ice_mother",
  },
  ejder: {
    name: "Ejder İni",
    biome: "ates",
    overLevel: 100,
    levels: [70, 99],
    crowd: ["dz_fire_lizard", "dz_fire_whelp"],
    stone: "stone_dz_fire",
    mid: "dz_fire_warden",
    final: "dz_fire_dragon",
  },
};

/** Place of the services that every map has to name: in a dungeon, nobody stands there. */
const OUTSIDE = { x: -78, z: -78 };

export const DUNGEON_MAPS: GameMap[] = Object.entries(DUNGEONS).map(([id, dungeon]) => ({
  id,
  name: dungeon.name,
  size: 160,
  theme: { props: dungeon.biome, ...THEMES[dungeon.biome] },
  minLevel: dungeon.levels[0],
  maxLevel: dungeon.levels[1],
  zones: [],
  camps: [],
  gates: [],
  veins: [],
  hidden: [],
  start: { x: 0, z: -69 },
  services: { npc: OUTSIDE, teleporter: OUTSIDE, merchant: OUTSIDE, crafter: OUTSIDE },
  names: {},
  dungeon: {
    id,
    name: dungeon.name,
    overLevel: dungeon.overLevel,
    monsters: [...dungeon.crowd, dungeon.stone, dungeon.mid, dungeon.final],
  },
  channels: 0,
  tips: [
    "Her ölüm bir hakkını alır; haklar bitince zindan senin için kapanır.",
    "Kapı, odadaki son canavar ölünce açılır.",
  ],
}));
