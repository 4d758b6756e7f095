/** Whatever the content asks of players, the world has to offer. */

import { expect, test } from "vitest";
import { ARENA_PLANS } from "../simulation/arena-schedule";
import { ACHIEVEMENTS } from "./achievements";
import { CALENDAR_BOXES, STREAK_REWARDS } from "./calendar";
import { DAILY_TASKS, WEEKLY_TASK } from "./daily-tasks";
import { ITEMS } from "./items/catalogue";
import { mapInfo } from "./map-info";
import { DUNGEONS } from "./maps/dungeons";
import { MAPS, mapOf } from "./maps/maps";
import { MONSTERS } from "./monsters";
import { QUESTS } from "./quests";
import { RECIPES } from "./recipes";
import { SEASON_REWARDS } from "./season";
import { SHOP } from "./shop";
import { WHEEL } from "./wheel";

/** Monsters of the map, and of the dungeon that its gate leads to. */
function livingOn(mapId: string): string[] {
  const { camps, dungeonGate } = mapOf(mapId);
  const { crowd, stone, mid, final } = DUNGEONS[dungeonGate?.dungeonId ?? ""] ?? { crowd: [] };
  const below = [...crowd, stone, mid, final].filter((id) => id !== undefined);
  return [...camps.map(({ monsterId }) => monsterId), ...below];
}

test.each(QUESTS)("$id can be finished in its land, at the levels that it names", ({ map, steps, giver }) => {
  const living = livingOn(map);
  expect(giver).not.toBe("");
  for (const { title, objective, target, sources = [], minLevel, npc, rewardItem, hint } of steps) {
    if (npc) expect(mapInfo(map)[npc === "quest" ? "questNpc" : npc], title).toBeDefined();
    if (rewardItem) expect(ITEMS[rewardItem]!.levelReq, title).toBeLessThanOrEqual(Math.max(minLevel, 10));
    if (objective === "equip")
      expect(
        SHOP.some((id) => ITEMS[id]!.slot === target),
        title,
      ).toBe(true);
    if (!["kill", "boss", "stone", "collect"].includes(objective) || target === "*") continue;
    const prey = objective === "collect" ? sources : [target];
    const found = prey.filter((id) => living.includes(id));
    expect(found, title).not.toEqual([]);
    const lowest = Math.min(...found.map((id) => MONSTERS[id]!.level));
    expect(lowest - minLevel, title).toBeLessThanOrEqual(6);
    expect(hint, title).toBeTruthy();
  }
});

test("every item can be got by playing, without Ejder Parası", () => {
  const met = new Set([...[...MAPS.keys()].flatMap(livingOn), ...ARENA_PLANS.map(({ boss }) => boss)]);
  const drops = [...met].flatMap((id) => MONSTERS[id]!.drops ?? []);
  const { boss = [], elite = [] } = mapInfo("ova").rareDrops ?? {};
  const owned = new Set([
    ...["iron_ore", "silver_ore", "gold_ore"], // from the veins
    ...[...drops, ...drops.flatMap((id) => ITEMS[id]!.chest?.drops ?? []), ...boss, ...elite, ...SHOP],
    ...QUESTS.flatMap(({ steps }) => steps.map(({ rewardItem }) => rewardItem)),
    ...[...ACHIEVEMENTS, ...DAILY_TASKS, WEEKLY_TASK, ...SEASON_REWARDS].map(({ itemId }) => itemId),
    ...[...CALENDAR_BOXES, ...STREAK_REWARDS.map(({ rewards }) => rewards)].flat().map(({ itemId }) => itemId),
    ...WHEEL.prizes.flatMap(({ itemId, classItems = {} }) => [itemId, ...Object.values(classItems)]),
    ...Object.keys(ITEMS).filter((id) => id.startsWith("rs_")), // out of the sealed boxes
  ]);
  // What is made can go into something else.
  for (let before = 0; before < owned.size; ) {
    before = owned.size;
    for (const { materials, resultItem } of RECIPES)
      if (materials.every(({ itemId }) => owned.has(itemId))) owned.add(resultItem);
  }
  expect(Object.keys(ITEMS).filter((id) => !owned.has(id))).toEqual([]);
});
