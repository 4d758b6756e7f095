import { dungeonLayout } from "#shared/layout/dungeon-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { CLASSES, POWER_DATA } from "./classes";
import { ITEMS } from "./items/catalogue";
import { COSMETIC_TITLES } from "./items/cosmetics";
import { PETS } from "./items/pet-items";
import type { GameMap } from "./maps/game-map";
import { MAPS, mapOf } from "./maps/maps";
import { MONSTERS } from "./monsters";
import { QUESTS } from "./quests";
import { RECIPES } from "./recipes";
import { RESEARCH } from "./research";
import { LEVEL_TITLES, RULES } from "./rules";
import { PREMIUM_SHOP, SHOP } from "./shop";
import { SKILLS } from "./skills";
import { BONUSES, ENCHANT_ADD, SPECIAL_BONUS_NAMES, UPGRADE } from "./smith";
import { SYSTEMS } from "./systems";
import { WHEEL } from "./wheel";

/** The same for every map. */
const CATALOGUE = {
  rules: RULES,
  systems: SYSTEMS,
  powerData: POWER_DATA,
  classes: CLASSES,
  skills: SKILLS,
  monsters: MONSTERS,
  rareDrops: {
    boss: ["mastery_stone", "golden_apple", "recipe_dragon", "recipe_frost"],
    elite: ["stone_box", "focus_sheet", "transfer", "socket_open"],
  },
  quests: QUESTS,
  research: RESEARCH,
  items: ITEMS,
  bonuses: BONUSES.map(({ id, name }) => ({ id, name })),
  specialBonuses: SPECIAL_BONUS_NAMES,
  upgrade: UPGRADE,
  enchantAdd: ENCHANT_ADD,
  recipes: RECIPES,
  fieldCraft: { maxCount: 10 },
  shop: SHOP,
  premiumShop: PREMIUM_SHOP,
  wheel: WHEEL,
  pets: PETS,
  titles: LEVEL_TITLES,
  cosmeticTitles: COSMETIC_TITLES,
} satisfies Partial<MapInfo>;

const made = new Map<string, MapInfo>();

/** What the client gets when it enters the map, and what the server lays it out by. */
export function mapInfo(id: string): MapInfo {
  let info = made.get(id);
  if (!info) {
    info = assemble(mapOf(id));
    made.set(id, info);
  }
  return info;
}

/** The teleporter charges more for farther lands. */
export const TELEPORTS = [...MAPS.values()]
  .filter(({ arena, guildWar, dungeon }) => !arena && !guildWar && !dungeon)
  .map(({ id, name, minLevel, maxLevel }) => ({ id, name, minLevel, maxLevel, cost: minLevel * 10 }));

function assemble(map: GameMap): MapInfo {
  const { services, names } = map;
  const { npc, ...others } = services;
  return {
    ...CATALOGUE,
    id: map.id,
    name: map.name,
    size: map.size,
    theme: map.theme,
    zones: map.dungeon ? dungeonLayout().zones : map.zones,
    spawns: map.camps.map(({ monsterId, x, z, radius }) => ({ monsterId, x, z, radius })),
    gates: map.gates.map(({ id, x, z, yaw, target }) => {
      const { name: targetName, minLevel } = mapOf(target);
      return { id, x, z, yaw, targetName, minLevel };
    }),
    gateRange: 4.5,
    points: [...map.veins, ...map.hidden],
    dungeon: map.dungeon,
    arena: map.arena && { id: map.id },
    guildWar: map.guildWar && { id: map.id },
    npc,
    teleporter: services.teleporter,
    merchant: services.merchant,
    crafter: services.crafter,
    market: services.market,
    storage: services.storage,
    mailbox: services.mailbox,
    scholar: services.scholar,
    stable: services.stable && { ...services.stable, name: names.stable ?? "Seyis" },
    questNpc: services.questNpc && { ...services.questNpc, name: names.questNpc ?? "Görevci" },
    dungeonGate: map.dungeonGate && services.dungeonGate && { ...map.dungeonGate, ...services.dungeonGate },
    npcs: Object.values(others).filter((place) => place !== undefined),
    maps: TELEPORTS,
    tips: map.tips,
  };
}
