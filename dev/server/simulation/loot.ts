import { countItem } from "#shared/items/bag";
import type { ItemInstance } from "#shared/protocol/items";
import type { EntityId, Point, Rarity } from "#shared/protocol/words";
import { nextResearchEntry } from "#shared/quests/research";
import { ITEMS } from "../content/items/catalogue";
import { mapInfo } from "../content/map-info";
import { QUESTS } from "../content/quests";
import { RESEARCH } from "../content/research";
import { RULES } from "../content/rules";
import { BONUSES } from "../content/smith";
import type { Player } from "../room/player";
import { DropEntry } from "../room/room-schema";
import type { WorldRoom } from "../room/world-room";
import { newItem } from "../store/bag";
import { vipOf } from "../store/vip";
import { companionsOf } from "./companions";
import { distance } from "./geometry";
import { eventFactor } from "./happy-hours";
import type { Monster } from "./monster";

/** Something on the ground. */
export interface Drop {
  id: EntityId;
  state: InstanceType<typeof DropEntry>;
  /** Null for gold. */
  item: ItemInstance | null;
}

/** How long a find is its owner's alone, and how long it lies there: whoever has to wait for it must get a chance. */
const FIND = { lockedMs: 20_000, liesMs: 60_000 };
const CHEST = { lockedMs: 55_000, liesMs: 180_000 };
/** Metres between what belongs to different players. */
const BETWEEN_OWNERS = 2;

/** Per cent for each item of a monster's list. */
const CHANCES = { material: 22, potion: 8, equipment: 2.5 };
const STONE_FACTOR = 5;
const ELITE_FACTOR = 3;

let lastNumber = 0;

/** Gold and finds for the one who did most, a chest of a boss for everybody who fought it. */
export function dropLoot(room: WorldRoom, monster: Monster, earners: readonly Player[]): void {
  const owner = earners[0];
  if (!owner) return;
  const { def, strength, state } = monster;
  const luck = dropLuck(owner) * (state.elite ? ELITE_FACTOR : 1) * (def.kind === "stone" ? STONE_FACTOR : 1);

  const isBoss = def.kind === "boss";
  const near = isBoss ? owner.state : state;

  if (!isBoss)
    for (const itemId of def.drops ?? [])
      for (const finder of findersOf(itemId, owner)) {
        if (Math.random() * 100 >= chance(itemId) * luck) continue;
        const item = found(itemId, def.level, def.dropRarity?.[itemId]);
        if (finder === owner) dropItem(room, near, item, owner);
        else layAtFeet(room, item, finder, FIND);
      }
  const rare = mapInfo(room.map.id).rareDrops;
  const rareIds = isBoss ? rare?.boss : state.elite ? rare?.elite : undefined;
  for (const itemId of rareIds ?? [])
    if (Math.random() * 100 < 3 * dropLuck(owner)) dropItem(room, near, newItem(itemId), owner);

  if (def.kind !== "normal" || Math.random() < 0.7) {
    const amount = Math.round(strength.gold * (0.7 + Math.random() * 0.6) * goldLuck(owner));
    dropGold(room, near, Math.max(1, amount), owner);
  }
  const chest = isBoss && !room.map.arena && !room.map.dungeon && def.drops?.[0]; // these give their own chests
  if (chest) for (const earner of earners) layAtFeet(room, newItem(chest), earner, CHEST);
}

export function dropItem(room: WorldRoom, near: Point, item: ItemInstance, owner: Player): Drop {
  return layItem(room, beside(room, near), item, owner, FIND);
}

export function dropGold(room: WorldRoom, near: Point, gold: number, owner: Player): Drop {
  const entry = entryAt(beside(room, near), owner, FIND.lockedMs);
  entry.gold = gold;
  return lay(room, entry, null, FIND.liesMs);
}

/** Away from what others get: players reach for whatever lies nearest. */
function layAtFeet(room: WorldRoom, item: ItemInstance, owner: Player, times: typeof FIND): void {
  const others = [...room.drops.values()].filter(({ state }) => state.ownerId !== owner.id);
  const isApart = (spot: Point) => others.every(({ state }) => distance(state, spot) >= BETWEEN_OWNERS);
  let spot: Point = owner.state;
  for (let turn = 0; !isApart(spot) && turn < 64; turn++) {
    const far = 1 + turn / 8;
    spot = room.freePlace({ x: owner.state.x + Math.cos(turn) * far, z: owner.state.z + Math.sin(turn) * far });
  }
  layItem(room, spot, item, owner, times);
}

/** Better pieces come with enchantments. */
export function found(itemId: string, level: number, best?: Rarity): ItemInstance {
  const def = ITEMS[itemId];
  if (!def || def.slot === "material") return newItem(itemId);
  const luck = Math.random();
  let rarity: Rarity = "common";
  if (luck > 0.995 && best) rarity = "legendary";
  else if (luck > 0.95 && (best === "epic" || best === "legendary")) rarity = "epic";
  else if (luck > 0.75 && best) rarity = "rare";
  const count = { common: 0, rare: 1, epic: 2, legendary: 3 }[rarity] + (Math.random() < 0.2 ? 1 : 0);
  return newItem(itemId, 1, { rarity, bonuses: drawBonuses(count, level) });
}

/** Draws bonuses that all differ, and are stronger on items of higher level. */
export function drawBonuses(
  count: number,
  level: number,
  taken: readonly string[] = [],
): { id: string; value: number }[] {
  const left = BONUSES.filter(({ id, range }) => range && !taken.includes(id));
  const drawn: { id: string; value: number }[] = [];
  while (drawn.length < count && left.length > 0) {
    const [bonus] = left.splice(Math.floor(Math.random() * left.length), 1);
    const [min, max] = bonus!.range!;
    const reach = min + (max - min) * Math.min(1, 0.25 + level / 80);
    drawn.push({ id: bonus!.id, value: Math.round(min + Math.random() * (reach - min)) });
  }
  return drawn;
}

function beside(room: WorldRoom, { x, z }: Point): Point {
  const angle = Math.random() * 2 * Math.PI;
  return room.freePlace({ x: x + Math.cos(angle) * 1.2, z: z + Math.sin(angle) * 1.2 });
}

function layItem(room: WorldRoom, spot: Point, item: ItemInstance, owner: Player, times: typeof FIND): Drop {
  const entry = entryAt(spot, owner, times.lockedMs);
  entry.itemId = item.itemId;
  entry.plus = item.plus;
  entry.rarity = item.rarity ?? "";
  entry.isChest = ITEMS[item.itemId]?.materialKind === "chest";
  return lay(room, entry, item, times.liesMs);
}

function entryAt(spot: Point, owner: Player, lockedMs: number): InstanceType<typeof DropEntry> {
  const entry = new DropEntry();
  entry.x = spot.x;
  entry.z = spot.z;
  entry.ownerId = owner.id;
  entry.lockUntil = Date.now() + lockedMs;
  return entry;
}

function lay(room: WorldRoom, state: Drop["state"], item: ItemInstance | null, liesMs: number): Drop {
  lastNumber += 1;
  const drop = { id: `d${lastNumber}`, state, item };
  room.addDrop(drop);
  room.after(liesMs, () => room.removeDrop(drop));
  return drop;
}

/**
 * Whoever did most, and each in the party whose quest or research asks for it: help must not keep anybody from going
 * on. Items without a price are of no use to anybody else.
 */
function findersOf(itemId: string, owner: Player): Set<Player> {
  const seekers = companionsOf(owner).filter((player) => isWanted(itemId, player));
  return new Set(ITEMS[itemId]?.price === 0 ? seekers : [owner, ...seekers]);
}

function isWanted(itemId: string, { character }: Player): boolean {
  const { research, quests, bag } = character;
  if (research.active && nextResearchEntry(RESEARCH, research)?.itemId === itemId) return true;
  return QUESTS.some(({ id, steps }) => {
    const progress = quests[id];
    const step = progress?.active ? steps[progress.step - 1] : undefined;
    return step?.objective === "collect" && step.target === itemId && countItem(bag, itemId) < step.count;
  });
}

function chance(itemId: string): number {
  const def = ITEMS[itemId];
  if (def?.slot !== "material") return CHANCES.equipment;
  return def.materialKind === "potion" ? CHANCES.potion : CHANCES.material;
}

function dropLuck({ stats, character }: Player): number {
  const vip = vipOf(character.account);
  const percent = Math.min(RULES.bonusCaps.drop ?? 0, stats.bonus.drop_bonus ?? 0) + (vip.active ? vip.dropPercent : 0);
  return (1 + percent / 100) * eventFactor("dusme");
}

function goldLuck({ stats, character }: Player): number {
  const vip = vipOf(character.account);
  const percent = Math.min(RULES.bonusCaps.gold ?? 0, stats.bonus.gold_bonus ?? 0) + (vip.active ? vip.goldPercent : 0);
  return (1 + percent / 100) * eventFactor("altin");
}
