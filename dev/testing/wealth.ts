/**
 * Counts everything that all players own, in every place: dealings between players must neither create nor lose any of
 * it.
 */
import type { BagSlot } from "#shared/protocol/items";
import { Depots } from "../server/store/depots";
import { Guilds } from "../server/store/guilds";
import { Mails } from "../server/store/mails";
import { Market } from "../server/store/market";
import type { World } from "../server/store/world";

export interface Wealth {
  gold: number;
  /** Pieces by item id. */
  items: Record<string, number>;
  /** Number of items that are in two places at once. */
  doubled: number;
}

export function wealthOf(world: World): Wealth {
  const market = world.part(Market);
  const slots: (BagSlot | undefined)[] = [...market.offers.values()].map(({ item }) => item);
  const purses = new Set<{ gold: number }>();
  for (const character of world.characters.all()) {
    const { id, account, bag, equipped, costumes, pets } = character;
    const depot = world.part(Depots).of(account);
    const guild = world.part(Guilds).of(id);
    const box = market.boxOf(id);
    const mails = world.part(Mails).of(id);
    slots.push(...bag, ...Object.values(equipped), ...Object.values(costumes));
    slots.push(...box.map(({ item }) => item), ...mails.flatMap(({ items }) => items));
    slots.push(...pets.list.flatMap(({ gear }) => Object.values(gear)));
    // Characters share the depot of their account and the bank of their guild.
    if (!purses.has(depot)) slots.push(...depot.slots);
    if (guild && !purses.has(guild)) slots.push(...guild.bank.map(({ item }) => item));
    for (const purse of [character, depot, ...box, ...mails, ...(guild ? [guild] : [])]) purses.add(purse);
  }
  const items: Record<string, number> = {};
  const owned = slots.filter((item) => item !== null && item !== undefined);
  for (const { itemId, qty } of owned) items[itemId] = (items[itemId] ?? 0) + qty;
  let gold = 0;
  for (const purse of purses) gold += purse.gold;
  return { gold, items, doubled: owned.length - new Set(owned.map(({ uid }) => uid)).size };
}
