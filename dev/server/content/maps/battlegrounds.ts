import { type GameMap, THEMES } from "./game-map";

/** Flat grounds that players enter for one fight. */
export const BATTLEGROUNDS: GameMap[] = [
  {
    id: "arena",
    name: "Arena Meydanı",
    size: 180,
    theme: { props: "tapinak", ...THEMES.tapinak },
    minLevel: 1,
    maxLevel: 99,
    zones: [
      { kind: "town", x1: -22, z1: -78, x2: 22, z2: -34 },
      { kind: "boss", x1: -36, z1: -12, x2: 36, z2: 60 },
    ],
    camps: [],
    gates: [],
    veins: [],
    hidden: [],
    start: { x: 0, z: -44 },
    services: {
      npc: { x: -8, z: -58 },
      teleporter: { x: 0, z: -66 },
      merchant: { x: 8, z: -58 },
      crafter: { x: -8, z: -64 },
    },
    names: {},
    arena: true,
    channels: 0,
    tips: [
      "Ejderin işaretlediği yerden çekil; vuruştan kaçan yaşar.",
      "Ödül için belli bir hasara ulaşmalısın; sınır sıralamanın altında yazar.",
    ],
  },
  {
    id: "savas",
    name: "Sancak Meydanı",
    size: 180,
    theme: { props: "ova", ...THEMES.ova },
    minLevel: 1,
    maxLevel: 99,
    zones: [],
    camps: [],
    gates: [],
    veins: [],
    hidden: [],
    start: { x: -70, z: 0 },
    services: {
      npc: { x: -6, z: -84 },
      teleporter: { x: -2, z: -84 },
      merchant: { x: 2, z: -84 },
      crafter: { x: 6, z: -84 },
    },
    names: {},
    guildWar: true,
    channels: 0,
    tips: ["Doğduğun yerde kısa süre korunursun.", "Tek başına dolaşma: lonca arkadaşlarının yanında kal."],
  },
];
