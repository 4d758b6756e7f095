import type { BagSlot } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { BAG, LOOKS, WORN } from "./sample-items";

const BAG_SIZE = 120;

export const SELF: SelfView = {
  name: "Alparslanbeyoğlu",
  cls: "warrior",
  level: 84,
  xp: 1_284_000,
  xpToNext: 3_400_000,
  gold: 1_234_567_890,
  premium: 1_234_567,
  attrs: { str: 120, dex: 40, vit: 90, int: 5 },
  statPoints: 3,
  skillPoints: 1,
  stats: {
    maxHp: 8_420,
    maxMp: 560,
    attack: 812,
    defense: 604,
    critChance: 18,
    pierceChance: 6,
    attackSpeedPct: 12,
    moveSpeed: 5.4,
    bonus: { max_hp: 420 },
  },
  power: 248_216,
  skills: { warrior_cleave: 20, warrior_slam: 14 },
  duel: { wins: 12, losses: 5 },
  inventory: Array.from({ length: BAG_SIZE }, (_, index): BagSlot => BAG[index] ?? null),
  bag: { placeable: 96, goldRows: 2, prices: [5_000, 15_000, 40_000, 100_000, 250_000], vip: false },
  equipped: WORN,
  costumes: LOOKS,
  pets: { active: null, list: [] },
  mount: { owned: true, coat: "black" },
  quests: {},
};
