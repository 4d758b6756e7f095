/** What changes when one item takes the place of another. */

import { isSocketable, itemSockets, stoneBonusValue, stoneById } from "#shared/items/sockets";
import { ownEntry } from "#shared/own-entry";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { ItemInstance } from "#shared/protocol/items";
import type { Bonus } from "#shared/protocol/words";
import { upgradedStat } from "./item-description";
import { bonusName, bonusScaleOf, FLAT_BONUS_STATS, systemsOf } from "./item-texts";
import { soulStoneLines } from "./soul-stone-lines";

export interface ComparisonRow {
  label: string;
  text: string;
  up: boolean;
}

/** Only what differs; `power` is the change in battle power. */
export function compareStats(item: ItemInstance, worn: ItemInstance, map: MapInfo, power = 0): ComparisonRow[] {
  const rows: ComparisonRow[] = [];
  const add = (label: string, delta: number, percent = false): void => {
    if (delta !== 0) rows.push({ label, text: signedDelta(delta, percent), up: delta > 0 });
  };

  add("SG", Math.round(power));
  const def = ownEntry(map.items, item.itemId);
  const wornDef = ownEntry(map.items, worn.itemId);
  if (def && wornDef) {
    const stat = (of: typeof def, plus: number, name: "attack" | "defense"): number => {
      const base = name === "attack" ? of.baseAttack : of.baseDefense;
      return Math.round(upgradedStat(base ?? 0, plus, map, name));
    };
    add("Saldırı", stat(def, item.plus, "attack") - stat(wornDef, worn.plus, "attack"));
    add("Savunma", stat(def, item.plus, "defense") - stat(wornDef, worn.plus, "defense"));
    add("Can", (def.baseHp ?? 0) - (wornDef.baseHp ?? 0));
  }
  const sockets = (of: ItemInstance): number => soulStoneLines(of, map)?.lines.length ?? 0;
  add("Ruh Taşı yuvası", sockets(item) - sockets(worn));

  const totals = bonusTotals(item, map);
  const wornTotals = bonusTotals(worn, map);
  for (const key of new Set([...totals.keys(), ...wornTotals.keys()])) {
    const [total, wornTotal] = [totals.get(key), wornTotals.get(key)];
    const id = key.startsWith(SPECIAL) ? key.slice(SPECIAL.length) : key;
    const catalogueName = id === key ? bonusName(map, id) : (ownEntry(map.specialBonuses, id) ?? id);
    const delta = toTenths((total?.value ?? 0) - (wornTotal?.value ?? 0));
    add(total?.name ?? wornTotal?.name ?? catalogueName, delta, !FLAT_BONUS_STATS.has(id));
  }
  return rows;
}

/** "+5", "−%2,5". */
function signedDelta(value: number, percent: boolean): string {
  return `${value > 0 ? "+" : "−"}${percent ? "%" : ""}${Math.abs(value).toLocaleString("tr-TR")}`;
}

/** What the stones in an item give. */
function socketBonusRows(item: ItemInstance, map: MapInfo): (Bonus & { name: string })[] {
  const def = ownEntry(map.items, item.itemId);
  if (!def || !item.sockets || !isSocketable(def)) return [];
  const systems = systemsOf(map);
  return itemSockets(systems, def, item).flatMap((stoneId) => {
    const stone = stoneById(systems, stoneId);
    if (!stone) return [];
    const value = stoneBonusValue(systems, bonusScaleOf(map), stone, def.levelReq);
    return [{ id: stone.bonus, name: stone.effectName, value }];
  });
}

/** Special bonuses may share an id with common ones, but are counted apart. */
const SPECIAL = "s:";

function bonusTotals(item: ItemInstance, map: MapInfo): Map<string, { name?: string; value: number }> {
  const fixed = ownEntry(map.items, item.itemId)?.fixedBonus;
  const totals = new Map<string, { name?: string; value: number }>();
  const entries: Bonus[] = [
    ...item.bonuses,
    ...(fixed ? [fixed] : []),
    ...(item.special ?? []).map((bonus) => ({ ...bonus, id: SPECIAL + bonus.id })),
    ...socketBonusRows(item, map),
  ];
  for (const { id, name, value } of entries) {
    const total = totals.get(id);
    if (total) total.value = toTenths(total.value + value);
    else totals.set(id, { name, value });
  }
  return totals;
}

function toTenths(value: number): number {
  return Math.round(value * 10) / 10;
}
