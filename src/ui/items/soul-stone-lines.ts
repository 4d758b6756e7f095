import {
  BROKEN_STONE_TEXT,
  isSocketable,
  itemSockets,
  stoneBonusValue,
  stoneById,
  stoneEffectText,
} from "#shared/items/sockets";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import { bonusScaleOf, systemsOf } from "./item-texts";

export interface SoulStoneLine {
  text: string;
  kind: "empty" | "stone" | "broken";
  /** Place of the socket. */
  index: number;
}

/** Null for items without sockets. */
export function soulStoneLines(item: ItemInstance, map: MapInfo): { header: string; lines: SoulStoneLine[] } | null {
  const def = ownEntry(map.items, item.itemId);
  if (!def || !isSocketable(def)) return null;
  const systems = systemsOf(map);
  const lines = itemSockets(systems, def, item).map((stoneId, index): SoulStoneLine => {
    if (stoneId === "") return { text: "Boş yuva", kind: "empty", index };
    const stone = stoneById(systems, stoneId);
    if (!stone) return { text: BROKEN_STONE_TEXT, kind: "broken", index };
    const value = stoneBonusValue(systems, bonusScaleOf(map), stone, def.levelReq);
    const name = ownEntry(map.items, stoneId)?.name ?? stoneId;
    return { text: `${name}: ${stoneEffectText(stone, value)}`, kind: "stone", index };
  });
  if (lines.length === 0) return null;
  const stones = lines.filter(({ kind }) => kind === "stone").length;
  return { header: `Ruh Taşı yuvaları ${stones}/${lines.length}`, lines };
}
