/** What the smith can do with soul stones: set them, break them out, open places for them, melt two into one. */
import { countItem } from "#shared/items/bag";
import {
  isSocketable,
  itemSockets,
  nextStoneLevel,
  SOCKET_REFUSAL_TEXTS,
  socketRefusal,
  stoneBonusValue,
  stoneById,
  stoneEffectText,
} from "#shared/items/sockets";
import { findUsable } from "#shared/items/systems";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BagSlot } from "#shared/protocol/items";
import type { SelfView } from "#shared/protocol/self-view";
import { bonusScaleOf, systemsOf } from "#ui/items/item-texts";
import { type SoulStoneLine, soulStoneLines } from "#ui/items/soul-stone-lines";

/** Where a `blocker` is "", nothing stands in the way. */
export interface SocketInfo {
  itemBlocker: string;
  sockets: SoulStoneLine[];
  stones: StoneRow[];
  combines: CombineRow[];
  /** Null where no such tool exists. */
  opener: { name: string; owned: number; blocker: string } | null;
  /** Null where no such tool exists. */
  remover: { name: string; owned: number } | null;
}

export interface StoneRow {
  uid: string;
  itemId: string;
  name: string;
  qty: number;
  effect: string;
  /** Per cent. */
  chance: number;
  blocker: string;
}

export interface CombineRow {
  itemId: string;
  name: string;
  qty: number;
  result: string;
  /** Per cent. */
  chance: number;
  gold: number;
  blocker: string;
}

export function socketInfo({ inventory, gold }: SelfView, item: BagSlot, map: MapInfo): SocketInfo {
  const systems = systemsOf(map);
  const def = item ? ownEntry(map.items, item.itemId) : undefined;
  const canHold = isSocketable(def);
  const nameOf = (itemId: string) => ownEntry(map.items, itemId)?.name ?? itemId;
  const tool = (use: "socket_open" | "socket_remove") => {
    const itemId = findUsable(systems, use)?.item;
    return itemId ? { name: nameOf(itemId), owned: countItem(inventory, itemId) } : null;
  };

  const stones = inventory.flatMap((slot): StoneRow[] => {
    const stone = slot && stoneById(systems, slot.itemId);
    if (!stone) return [];
    const value = canHold && def ? stoneBonusValue(systems, bonusScaleOf(map), stone, def.levelReq) : stone.value;
    const refusal = item ? socketRefusal(systems, def, item, stone) : "not_socketable";
    return [
      {
        uid: slot.uid,
        itemId: slot.itemId,
        name: nameOf(slot.itemId),
        qty: slot.qty,
        effect: stoneEffectText(stone, value),
        chance: stone.addChance,
        blocker: refusal && SOCKET_REFUSAL_TEXTS[refusal],
      },
    ];
  });

  const needed = systems.config.stone_combine_count;
  const combines = [...new Set(stones.map(({ itemId }) => itemId))].flatMap((itemId): CombineRow[] => {
    const stone = stoneById(systems, itemId);
    const next = stone && nextStoneLevel(systems, stone);
    if (!next || stone.combineChance <= 0) return [];
    const qty = countItem(inventory, itemId);
    const short = gold < stone.combineGold ? "Yeterli altının yok" : "";
    return [
      {
        itemId,
        name: nameOf(itemId),
        qty,
        result: nameOf(next.item),
        chance: stone.combineChance,
        gold: stone.combineGold,
        blocker: qty < needed ? `${needed} adet gerekli` : short,
      },
    ];
  });

  const opener = tool("socket_open");
  const isFull = item !== null && itemSockets(systems, def, item).length >= systems.config.socket_max;
  const openBlocker = (owned: number) => {
    if (!canHold) return SOCKET_REFUSAL_TEXTS.not_socketable;
    if (isFull) return SOCKET_REFUSAL_TEXTS.max;
    return owned > 0 ? "" : "Yuva Açma Keskisi yok";
  };
  return {
    itemBlocker: !item ? "Bir silah ya da zırh seç" : canHold ? "" : SOCKET_REFUSAL_TEXTS.not_socketable,
    sockets: (item && soulStoneLines(item, map)?.lines) ?? [],
    stones,
    combines,
    opener: opener && { ...opener, blocker: openBlocker(opener.owned) },
    remover: tool("socket_remove"),
  };
}
