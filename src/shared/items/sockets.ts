/** Soul stones in weapons and armour. */

import { ownEntry } from "#shared/own-entry";
import type { BonusScale } from "#shared/protocol/catalogue/classes";
import type { StoneDef, SystemsConfig } from "#shared/protocol/catalogue/systems";
import type { ItemDef, ItemInstance } from "#shared/protocol/items";
import type { Bonus } from "#shared/protocol/words";

const SOCKETABLE_SLOTS = ["weapon", "armor"] as const;

/** For a socket that holds the remains of a stone. */
export const BROKEN_STONE_TEXT = "Kırık Taş";

/** Given in points; all other stone bonuses are per cent. */
const FLAT_STONE_BONUSES: readonly string[] = ["str", "dex", "vit", "max_hp"];

export const SOCKET_REFUSAL_TEXTS = {
  not_socketable: "Bu eşyada taş yuvası yok (yalnız silah ve zırh)",
  not_stone: "Bu bir Ruh Taşı değil",
  wrong_slot: "Bu taş bu tür eşyaya takılamaz",
  no_free: "Eşyada boş yuva yok",
  duplicate: "Bu türden bir taş eşyada zaten var",
  max: "Eşyanın yuvaları zaten en fazla sayıda",
  bad_index: "Geçersiz yuva",
  empty: "Bu yuva zaten boş",
} as const;

export type SocketRefusal = keyof typeof SOCKET_REFUSAL_TEXTS;

type Def = Pick<ItemDef, "slot" | "levelReq"> | null | undefined;
type Item = Pick<ItemInstance, "rarity" | "sockets">;

/** The slot that stones must fit, or null. */
function socketSlot(def: Def): (typeof SOCKETABLE_SLOTS)[number] | null {
  return SOCKETABLE_SLOTS.find((slot) => slot === def?.slot) ?? null;
}

export function isSocketable(def: Def): boolean {
  return socketSlot(def) !== null;
}

/** Sockets that the item has by itself. */
export function socketCount(systems: SystemsConfig, def: Def, item: Item): number {
  if (!def || !isSocketable(def)) return 0;
  const { config } = systems;
  const byLevel = def.levelReq >= config.socket_level_second ? 2 : def.levelReq >= config.socket_level_first ? 1 : 0;
  const count = byLevel + (item.rarity === "legendary" ? config.socket_legendary_bonus : 0);
  return Math.min(config.socket_max, Math.max(0, count));
}

/** Item ids, "" for an empty socket. The smith may have opened more than `socketCount`. */
export function itemSockets(systems: SystemsConfig, def: Def, item: Item): string[] {
  if (!isSocketable(def)) return [];
  const sockets = (item.sockets ?? []).filter((id) => typeof id === "string");
  for (let missing = socketCount(systems, def, item) - sockets.length; missing > 0; missing--) sockets.push("");
  return sockets;
}

export function stoneById(systems: SystemsConfig, id: string): StoneDef | null {
  return ownEntry(systems.stones, id) ?? null;
}

/** Share of a stone's bonus that an item of this level gets. */
export function bonusLevelScale(scale: BonusScale, itemLevel: number): number {
  const { bonus_level_scale_min: min, bonus_level_scale_full_level: fullLevel } = scale;
  const way = (itemLevel - 1) / (Math.max(2, fullLevel) - 1);
  return min + (1 - min) * Math.min(1, Math.max(0, way));
}

export function stoneBonusValue(
  systems: SystemsConfig,
  scale: BonusScale | null | undefined,
  stone: Pick<StoneDef, "value">,
  itemLevel: number,
): number {
  if (!systems.config.socket_level_scaling || !scale) return stone.value;
  return Math.max(0.1, Math.round(stone.value * bonusLevelScale(scale, itemLevel) * 10) / 10);
}

export function socketBonuses(
  systems: SystemsConfig,
  scale: BonusScale | null | undefined,
  def: Def,
  item: Item,
): Bonus[] {
  if (!item.sockets || !def) return [];
  return itemSockets(systems, def, item).flatMap((id) => {
    const stone = stoneById(systems, id);
    return stone ? [{ id: stone.bonus, value: stoneBonusValue(systems, scale, stone, def.levelReq) }] : [];
  });
}

/** "" when the stone may go in. */
export function socketRefusal(
  systems: SystemsConfig,
  def: Def,
  item: Item,
  stone: StoneDef | null | undefined,
): SocketRefusal | "" {
  const slot = socketSlot(def);
  if (!slot) return "not_socketable";
  if (!stone) return "not_stone";
  if (!stone.slots.includes(slot)) return "wrong_slot";
  const sockets = itemSockets(systems, def, item);
  if (sockets.some((id) => stoneById(systems, id)?.family === stone.family)) return "duplicate";
  return sockets.includes("") ? "" : "no_free";
}

/** What several of these stones combine into. */
export function nextStoneLevel(systems: SystemsConfig, stone: StoneDef): StoneDef | null {
  const isNext = (other: StoneDef): boolean => other.family === stone.family && other.level === stone.level + 1;
  return Object.values(systems.stones).find(isNext) ?? null;
}

export function stoneEffectText(stone: Pick<StoneDef, "bonus" | "effectName">, value: number): string {
  const sign = FLAT_STONE_BONUSES.includes(stone.bonus) ? "+" : "+%";
  return `${stone.effectName} ${sign}${value.toLocaleString("tr-TR")}`;
}
