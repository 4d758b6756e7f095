import { expect, test } from "vitest";
import { WEAPON_LOOKS } from "#entities/gear/looks/weapon-looks";
import { MODEL_FILES } from "#entities/models/model-catalogue";
import { monsterLook } from "#entities/monsters/monster-looks";
import { findPath } from "#shared/collision/find-path";
import { isCircleBlocked, PLAYER_RADIUS } from "#shared/collision/movement";
import { hintOf } from "#windows/onboarding/hint-texts";
import { groundOf } from "../room/ground";
import { ACHIEVEMENTS } from "./achievements";
import { CALENDAR_BOXES, STREAK_REWARDS } from "./calendar";
import { DAILY_TASKS, WEEKLY_TASK } from "./daily-tasks";
import { ITEMS } from "./items/catalogue";
import { mapInfo } from "./map-info";
import { MAPS, mapOf } from "./maps/maps";
import { MONSTERS } from "./monsters";
import { QUESTS } from "./quests";
import { RECIPES } from "./recipes";
import { RESEARCH } from "./research";
import { SEASON_REWARDS } from "./season";
import { PREMIUM_SHOP, SHOP } from "./shop";
import { UPGRADE } from "./smith";
import { SYSTEMS } from "./systems";
import { WHEEL } from "./wheel";

test("every item and monster that the content names exists", () => {
  const items = [
    ...Object.values(MONSTERS).flatMap(({ drops = [] }) => drops),
    ...Object.values(ITEMS).flatMap(({ chest }) => (chest ? [...chest.drops, ...chest.rare] : [])),
    ...RECIPES.flatMap(({ resultItem, materials }) => [resultItem, ...materials.map(({ itemId }) => itemId)]),
    ...QUESTS.flatMap(({ steps }) => steps.map(({ rewardItem }) => rewardItem)),
    ...QUESTS.flatMap(({ steps }) => steps.map((step) => (step.objective === "collect" ? step.target : undefined))),
    ...RESEARCH.map(({ itemId }) => itemId),
    ...SHOP,
    ...PREMIUM_SHOP.map(({ itemId }) => itemId),
    ...UPGRADE.map(({ materialItem }) => materialItem),
    ...Object.keys(SYSTEMS.usables),
    ...WHEEL.prizes.flatMap(({ itemId, classItems = {} }) => [itemId, ...Object.values(classItems)]),
    ...SEASON_REWARDS.map(({ itemId }) => itemId),
    ...[...CALENDAR_BOXES, ...STREAK_REWARDS.map(({ rewards }) => rewards)].flat().map(({ itemId }) => itemId),
    ...[...DAILY_TASKS, WEEKLY_TASK].map(({ itemId }) => itemId),
    ...ACHIEVEMENTS.map(({ itemId }) => itemId || undefined),
  ].filter((id) => id !== undefined);
  expect(items.filter((id) => !Object.hasOwn(ITEMS, id))).toEqual([]);

  const monsters = [
    ...Object.values(MONSTERS).map(({ wave }) => wave),
    ...[...MAPS.values()].flatMap(({ camps }) => camps.map(({ monsterId }) => monsterId)),
    ...QUESTS.flatMap(({ steps }) =>
      steps.map(({ objective, target }) => (["kill", "boss", "stone"].includes(objective) ? target : undefined)),
    ),
  ].filter((id) => id !== undefined);
  expect(monsters.filter((id) => id !== "*" && !Object.hasOwn(MONSTERS, id))).toEqual([]);
});

test("what the shop sells for Ejder Parası can be crafted, as its window says", () => {
  const made = RECIPES.map(({ resultItem }) => resultItem);
  const sold = PREMIUM_SHOP.flatMap(({ itemId }) => itemId ?? []);
  expect(sold.filter((itemId) => !made.includes(itemId))).toEqual([]);
});

test.each([...MAPS.values()].filter(({ dungeon }) => !dungeon))("all places of $name can be walked to", (map) => {
  const info = mapInfo(map.id);
  const grid = groundOf(info);
  expect(isCircleBlocked(map.start.x, map.start.z, PLAYER_RADIUS, grid), "start").toBe(false);
  const options = { bound: info.size / 2, maxNodes: 200_000 };
  // Players stop beside an NPC, a gate or a stone, not in it.
  const reached = (goal: { x: number; z: number }, range: number): boolean => {
    const end = findPath(grid, map.start, goal, options)?.at(-1);
    return end !== undefined && Math.hypot(end.x - goal.x, end.z - goal.z) <= range;
  };
  const places = map.guildWar ? [] : Object.entries(map.services);
  for (const [name, place] of places) if (place) expect(reached(place, 4.5), name).toBe(true);
  for (const { id, x, z, yaw } of map.gates)
    expect(reached({ x: x + Math.sin(yaw) * 3.5, z: z + Math.cos(yaw) * 3.5 }, 1), id).toBe(true);
  for (const place of [...map.veins, ...map.hidden]) expect(reached(place, 3), JSON.stringify(place)).toBe(true);
  for (const camp of map.camps) expect(reached(camp, camp.radius + 3), camp.monsterId).toBe(true);
});

test("whoever is led to a quest giver stops before nobody else", () => {
  const CROWDED = 7.4; // one stops 3 to 3.7 m away, and speaks to whoever is nearest
  const near = [...MAPS.values()].flatMap(({ id, services: { questNpc, ...others } }) =>
    Object.entries(others).flatMap(([name, place]) =>
      questNpc && place && Math.hypot(place.x - questNpc.x, place.z - questNpc.z) < CROWDED ? [`${id}: ${name}`] : [],
    ),
  );
  expect(near).toEqual([]);
});

test("every monster has a body, and a weapon if it carries one", () => {
  for (const { model: id } of Object.values(MONSTERS)) {
    const { model, weapon } = monsterLook(id);
    expect(model === "crystal" || MODEL_FILES.has(model), id).toBe(true);
    expect(!weapon || WEAPON_LOOKS.has(weapon), id).toBe(true);
  }
});

test("the hints name the lands of the first horse and the first dungeon", () => {
  const horse = QUESTS.find(({ steps }) => steps.some(({ rewardUnlock }) => rewardUnlock === "mount"))!;
  expect(hintOf("horse").text).toContain(`${mapOf(horse.map).name}'ndaki Seyis'in “${horse.name}”`);
  const gated = [...MAPS.values()].filter(({ dungeonGate }) => dungeonGate);
  const first = gated.sort((a, b) => a.dungeonGate!.minLevel - b.dungeonGate!.minLevel)[0]!;
  expect(hintOf("dungeon_level").text).toContain(first.name);
});

test("no quest takes what another one still needs", () => {
  const wanted = QUESTS.flatMap(({ steps }) => [
    ...new Set(steps.flatMap(({ objective, target }) => (objective === "collect" ? target : []))),
  ]);
  expect(wanted.filter((itemId, index) => wanted.indexOf(itemId) < index)).toEqual([]);
});

test("what the scholar asks for drops for nobody else", () => {
  for (const { itemId, monsters } of RESEARCH) {
    expect(ITEMS[itemId]!.price, itemId).toBe(0);
    expect(monsters, itemId).not.toEqual([]);
  }
});
