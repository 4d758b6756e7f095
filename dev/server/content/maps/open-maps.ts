/**
 * The seven lands. All are built alike, so that a player who knows one finds the way in the next: the town in the
 * middle with a road to each side, the fighting ground east of it, the boss beyond in the south-east, camps that grow
 * harder with the distance, gates at the ends of the roads.
 */

import { themeForBiome } from "#shared/layout/biome-themes";
import type { MapZone } from "#shared/protocol/catalogue/map-info";
import type { BiomeId } from "#shared/protocol/words";
import { MONSTERS } from "../monsters";
import { DUNGEONS } from "./dungeons";
import { type Camp, type GameMap, type Gate, THEMES } from "./game-map";

const SIZE = 260;

/** Just wide enough for its houses: then roofs, walls and gates fill what one sees from its middle. */
const TOWN: MapZone = { kind: "town", x1: -20, z1: -20, x2: 20, z2: 20 };
/** Tents stand near its corners, and so close around the fire. */
const CAMP: MapZone = { kind: "town", x1: -14, z1: -14, x2: 14, z2: 14 };
const ARENA: MapZone = { kind: "arena", x1: 52, z1: -13, x2: 78, z2: 13 };
const BOSS: MapZone = { kind: "boss", x1: 50, z1: -86, x2: 84, z2: -52 };

/** Away from every building and clear of the lanes to the gates. */
const SERVICES: GameMap["services"] = {
  npc: { x: -8, z: 6 },
  teleporter: { x: 0, z: -5 },
  merchant: { x: -8, z: -1.5 },
  crafter: { x: -4, z: -10 },
  market: { x: 9, z: -1 },
  storage: { x: 6, z: -12 },
  mailbox: { x: 14, z: -3 },
  scholar: { x: -14, z: 1 },
  /** Outside the wall, beside the road to the arena: horses want grass. */
  stable: { x: 23.5, z: 14 },
  /** Ahead of arriving players and within their reach, because the first hint is about this one. */
  questNpc: { x: 0, z: 8 },
  dungeonGate: { x: 6, z: 13 },
};

const CAMP_SERVICES: GameMap["services"] = {
  ...SERVICES,
  mailbox: { x: 11.5, z: -3 },
  scholar: { x: -11.5, z: 1 },
  stable: { x: 18, z: -6.5 },
};

const ROADS_END = 118;
const GATES = {
  north: { x: 0, z: ROADS_END, yaw: Math.PI },
  south: { x: 0, z: -ROADS_END, yaw: 0 },
  west: { x: -ROADS_END, z: 0, yaw: Math.PI / 2 },
};

type CampRow = [monsterId: string, x: number, z: number, radius?: number, count?: number];

interface Land {
  name: string;
  levels: [min: number, max: number];
  hill: number;
  edge: number;
  seed: number;
  rough: number;
  stable: string;
  questNpc: string;
  camps: CampRow[];
  /** Monster in the boss's ground. */
  boss: string;
  gates: Partial<Record<keyof typeof GATES, string>>;
  veins: [x: number, z: number][];
  hidden: [x: number, z: number][];
  dungeonGate?: GameMap["dungeonGate"];
  tips: string[];
}

const LANDS: Record<BiomeId, Land> = {
  ova: {
    name: "Başlangıç Ovası",
    levels: [1, 12],
    hill: 2,
    edge: 10,
    seed: 1,
    rough: 0.5,
    stable: "Seyis Duman",
    questNpc: "Köy Bekçisi",
    camps: [
      ["wolf", -48, 26, 15, 6],
      ["wolf", -46, -32, 15, 6],
      ["wolf", 22, 52, 13, 5],
      ["jackal", -84, 46, 11, 6],
      ["jackal", 50, 68, 11, 6],
      ["bear", -86, -52, 12, 5],
      ["bear", -24, -86, 12, 5],
      ["bear", 92, 92, 11, 4],
      ["stone_ova", 98, 46],
      ["stone_ova", -54, 92],
      ["stone_ova", 30, -64],
    ],
    boss: "old_claw",
    gates: { north: "sonbahar", west: "vadi" },
    veins: [
      [-66, -6],
      [-34, 54],
      [36, 38],
      [100, 18],
      [-58, -84],
      [24, -40],
    ],
    hidden: [
      [-20, 78],
      [96, 68],
      [-104, -24],
    ],
    tips: [
      "Kurtlar sen dokunmadıkça saldırmaz; ayılar o kadar sabırlı değildir.",
      "Metin taşları kırıldıkça canavar çağırır; arkanı boş bırakma.",
    ],
  },
  sonbahar: {
    name: "Kızılyaprak Ormanı",
    levels: [10, 24],
    hill: 2.2,
    edge: 11,
    seed: 2,
    rough: 0.6,
    stable: "Seyis Yağmur",
    questNpc: "Orman Bekçisi Yunus",
    camps: [
      ["red_hound", -50, -22, 10, 6],
      ["red_hound", -22, 54, 10, 6],
      ["forest_bandit", -56, 34, 10, 5],
      ["forest_bandit", 46, 46, 10, 5],
      ["shade", -90, 64, 11, 5],
      ["shade", 24, 90, 11, 5],
      ["red_brute", -88, -56, 12, 5],
      ["red_brute", 94, 76, 11, 4],
      ["stone", 100, 34],
      ["stone", -36, -88],
      ["stone", -64, 98],
    ],
    boss: "guardian",
    gates: { south: "ova", west: "col" },
    veins: [
      [-72, 8],
      [-30, -54],
      [30, -44],
      [70, 58],
      [-20, 84],
      [104, -20],
    ],
    hidden: [
      [-100, 30],
      [60, 100],
      [22, -92],
    ],
    tips: [
      "Tazılar sürüyle gezer: birine vurursan yanındakiler de gelir.",
      "Haydutlar kanatır: kanama sürerken can iksiri yarı yarıya iyileştirir.",
    ],
  },
  vadi: {
    name: "Fısıltı Vadisi",
    levels: [20, 35],
    hill: 2.4,
    edge: 13,
    seed: 3,
    rough: 0.6,
    stable: "Seyis Kara Osman",
    questNpc: "Mezar Bekçisi Hıdır",
    camps: [
      ["zombie", -46, 30, 10, 6],
      ["zombie", 22, 50, 10, 6],
      ["skel_er", -52, -28, 10, 6],
      ["skel_er", 54, 58, 10, 5],
      ["bone_guard", -92, 52, 11, 5],
      ["bone_guard", -20, -84, 11, 5],
      ["valley_ghost", -86, -64, 12, 5],
      ["valley_ghost", 88, 92, 11, 4],
      ["stone_vadi", 102, 50],
      ["stone_vadi", -50, 96],
      ["stone_vadi", 26, -60],
    ],
    boss: "bone_lord",
    gates: { south: "ova", north: "buz" },
    veins: [
      [-70, -4],
      [-26, 62],
      [38, 36],
      [102, 20],
      [-56, -90],
      [22, -38],
    ],
    hidden: [
      [-22, 90],
      [98, 70],
      [-106, 26],
    ],
    dungeonGate: {
      npcName: "Kandilci Mümin",
      dungeonId: "mahzen",
      name: "Kemik Mahzeni",
      description: "Vadinin altında unutulmuş bir mahzen. Sultanı hâlâ tahtında oturur, ama artık nefes almaz.",
      minLevel: 25,
      maxLevel: 38,
      overLevel: DUNGEONS.mahzen!.overLevel,
      maxPlayers: 5,
      entryRange: 12,
      entryFee: 0,
      timeLimitMinutes: 25,
      cooldownMinutes: 30,
      bosses: { stone: "Mahzen Taşı", mid: "Mahzen Zindancısı", final: "Mezar Sultanı" },
    },
    tips: ["Hayaletler susturur: sessizken beceri kullanılmaz, ama düz vuruş işler."],
  },
  col: {
    name: "Altınkum Çölü",
    levels: [30, 45],
    hill: 2.2,
    edge: 10,
    seed: 4,
    rough: 0.4,
    stable: "Seyis Zeynel",
    questNpc: "Kervan Bekçisi Nuri",
    camps: [
      ["desert_snake", -48, -26, 10, 6],
      ["desert_snake", -24, 52, 10, 6],
      ["sand_crab", -58, 36, 11, 5],
      ["sand_crab", 48, 50, 11, 5],
      ["black_spider", -92, -58, 12, 6],
      ["black_spider", 26, 88, 11, 5],
      ["sand_bandit", -88, 74, 12, 5],
      ["sand_bandit", 96, 84, 11, 5],
      ["stone_col", 100, 38],
      ["stone_col", -38, -90],
      ["stone_col", -50, 100],
    ],
    boss: "sand_king",
    gates: { south: "sonbahar", north: "ates" },
    veins: [
      [-74, 6],
      [-32, -56],
      [28, -46],
      [72, 62],
      [-16, 88],
      [106, -22],
    ],
    hidden: [
      [-104, 34],
      [58, 102],
      [24, -94],
    ],
    tips: ["Zehir üst üste üç kata kadar birikir. Akreplerle dövüşürken mesafeni koru."],
  },
  buz: {
    name: "Ayazdağ",
    levels: [45, 60],
    hill: 2.6,
    edge: 15,
    seed: 5,
    rough: 0.7,
    stable: "Seyis Karahan",
    questNpc: "Dağ Bekçisi Teoman",
    camps: [
      ["ice_wolf", -48, 28, 10, 6],
      ["frost_hound", 22, 54, 10, 6],
      ["snow_beast", -54, -30, 11, 5],
      ["frozen_dead", 56, 56, 11, 6],
      ["white_yeti", -94, 48, 11, 4],
      ["snow_wraith", -22, -88, 11, 5],
      ["ice_golem", -88, -62, 12, 4],
      ["ice_golem", 90, 94, 11, 4],
      ["stone_buz", 104, 46],
      ["stone_buz", -52, 94],
      ["stone_buz", 28, -62],
    ],
    boss: "frost_giant",
    gates: { south: "vadi", north: "tapinak" },
    veins: [
      [-68, -4],
      [-30, 60],
      [38, 34],
      [102, 16],
      [-58, -92],
      [24, -40],
    ],
    hidden: [
      [-22, 92],
      [100, 70],
      [-106, 24],
    ],
    dungeonGate: {
      npcName: "Buz Kıran Alpagut",
      dungeonId: "buzul",
      name: "Buzul Mağarası",
      description: "Buzun altında bir ninni duyulur. Onu söyleyen, yüzyıllardır yavrularını bekler.",
      minLevel: 45,
      maxLevel: 62,
      overLevel: DUNGEONS.buzul!.overLevel,
      maxPlayers: 5,
      entryRange: 12,
      entryFee: 500,
      timeLimitMinutes: 25,
      cooldownMinutes: 30,
      bosses: { stone: "Buzul Taşı", mid: "Buzul Kapıcısı", final: "Buz Ana" },
    },
    tips: ["Yetiler sersemletir. Yere çizilen işareti görünce önce kaç, sonra vur."],
  },
  ates: {
    name: "Korkaya",
    levels: [60, 75],
    hill: 2.4,
    edge: 14,
    seed: 6,
    rough: 0.8,
    stable: "Seyis Közhan",
    questNpc: "Ocak Bekçisi Batur",
    camps: [
      ["ember_hound", -46, -28, 10, 6],
      ["fire_imp", -24, 50, 10, 6],
      ["ash_lizard", -56, 34, 11, 5],
      ["winged_demon", 50, 48, 11, 5],
      ["lava_golem", -92, -54, 12, 4],
      ["magma_brute", 24, 90, 11, 4],
      ["dark_demon", -90, 70, 12, 5],
      ["dark_demon", 94, 82, 11, 5],
      ["stone_ates", 102, 36],
      ["stone_ates", -36, -90],
      ["stone_ates", -54, 98],
    ],
    boss: "fire_dragon",
    gates: { south: "col", west: "tapinak" },
    veins: [
      [-74, 8],
      [-30, -56],
      [28, -44],
      [72, 64],
      [-18, 88],
      [106, -20],
    ],
    hidden: [
      [-104, 32],
      [60, 102],
      [22, -94],
    ],
    dungeonGate: {
      npcName: "Son Nöbetçi Aybars",
      dungeonId: "ejder",
      name: "Ejder İni",
      description:
        "Kayanın kalbi atar. Azdaha uyanmadan girenlerin yarısı geri döner; uyandıktan sonra girenlerin hiçbiri dönmez.",
      minLevel: 70,
      maxLevel: 88,
      overLevel: DUNGEONS.ejder!.overLevel,
      maxPlayers: 5,
      entryRange: 12,
      entryFee: 2_000,
      timeLimitMinutes: 30,
      cooldownMinutes: 30,
      bosses: { stone: "İn Taşı", mid: "İn Bekçisi", final: "Kızıl Azdaha" },
    },
    tips: ["Ejderin ağzı parlayınca yanına geç: alev yalnız önüne vurur."],
  },
  tapinak: {
    name: "Unutulmuş Tapınak",
    levels: [75, 99],
    hill: 2.2,
    edge: 12,
    seed: 7,
    rough: 0.5,
    stable: "Seyis Gölge Ata",
    questNpc: "Tapınak Bekçisi Haydar",
    camps: [
      ["shadow_guard", -48, 26, 10, 6],
      ["ghost_priest", 22, 52, 10, 5],
      ["dark_knight", -52, -30, 11, 5],
      ["void_beast", 54, 58, 11, 5],
      ["void_watcher", -92, 48, 11, 5],
      ["shadow_executioner", -22, -86, 11, 4],
      ["shadow_stalker", -90, -58, 11, 5],
      ["void_priest", 92, 94, 11, 4],
      ["ancient_shade", -100, 96, 10, 4],
      ["void_walker", -96, -100, 10, 4],
      ["void_sovereign", 28, -100, 3, 1],
      ["stone_tapinak", 104, 44],
      ["stone_tapinak", -52, 94],
      ["stone_bosluk", 26, -60],
    ],
    boss: "shadow_lord",
    gates: { south: "buz", west: "ates" },
    veins: [
      [-68, -6],
      [-30, 60],
      [38, 34],
      [102, 16],
      [-56, -92],
      [24, -40],
    ],
    hidden: [
      [-22, 92],
      [100, 70],
      [-106, 22],
    ],
    tips: ["Boşluk yaratıkları ışığı sevmez, ama senin silahından daha çok korkar."],
  },
};

/** Tips for every land. */
const TIPS = [
  "+7 ve üstünde yükseltme başarısız olursa eşya bir seviye düşer; Koruma Tılsımı bunu önler.",
  "Grupla avlanınca altın paylaşılır, tecrübe herkese yazılır.",
  "Toprakta parlayan bir yer görürsen ara: Kadim Elma bile çıkabilir.",
  "At üstünde beceri kullanılmaz; inmek için binek tuşuna yeniden bas.",
];

export const OPEN_MAPS: GameMap[] = (Object.entries(LANDS) as [BiomeId, Land][]).map(([id, land]) => ({
  id,
  name: land.name,
  size: SIZE,
  theme: {
    props: id,
    ...THEMES[id],
    terrain: { hill: land.hill, edge: land.edge, seed: land.seed, rough: land.rough },
  },
  minLevel: land.levels[0],
  maxLevel: land.levels[1],
  zones: [isCamp(id) ? CAMP : TOWN, ARENA, BOSS, ...land.camps.filter(isField).map(fieldAround)],
  camps: [
    ...land.camps.map(([monsterId, x, z, radius = 1, count = 1]): Camp => ({ monsterId, x, z, radius, count })),
    { monsterId: land.boss, x: (BOSS.x1 + BOSS.x2) / 2, z: (BOSS.z1 + BOSS.z2) / 2, radius: 1, count: 1 },
  ],
  gates: (Object.entries(land.gates) as [keyof typeof GATES, string][]).map(
    ([side, target]): Gate => ({ id: `${id}_${target}`, target, ...GATES[side] }),
  ),
  veins: land.veins.map(([x, z]) => ({ x, z })),
  hidden: land.hidden.map(([x, z]) => ({ x, z })),
  /** An upright phone shows little beside the character: the quest giver has to stand ahead. */
  start: { x: 1, z: 4 },
  services: { ...(isCamp(id) ? CAMP_SERVICES : SERVICES), ...(land.dungeonGate ? {} : { dungeonGate: undefined }) },
  names: { stable: land.stable, questNpc: land.questNpc },
  dungeonGate: land.dungeonGate,
  channels: 2,
  tips: [...land.tips, ...TIPS],
}));

function isCamp(id: BiomeId): boolean {
  return themeForBiome(id).town === "camp";
}

function isField([monsterId]: CampRow): boolean {
  return MONSTERS[monsterId]?.kind === "normal";
}

function fieldAround([, x, z, radius = 1]: CampRow): MapZone {
  const reach = radius + 4;
  return { kind: "field", x1: x - reach, z1: z - reach, x2: x + reach, z2: z + reach };
}
