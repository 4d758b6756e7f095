/** Plays a new character as a player would who does whatever the people of the first land ask for. */

import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { defaultAutoHuntSettings } from "#shared/character/auto-hunt-defaults";
import { countItem } from "#shared/items/bag";
import type { QuestDef, QuestNpcRole, QuestStep } from "#shared/protocol/catalogue/quests";
import type { Point } from "#shared/protocol/words";
import { questGiverNpc, questStatus, questTargetNpc } from "#shared/quests/quests";
import { mulberry32 } from "#shared/random/rng";
import type { Player } from "../room/player";
import { distance } from "../simulation/geometry";
import type { GameServer } from "../start-server";
import { enter, pass, startTestServer, type TestPlayer, until } from "../test-player";
import { ITEMS } from "./items/catalogue";
import { MONSTERS } from "./monsters";
import { QUESTS } from "./quests";

const SECOND = 1_000;
const MINUTE = 60 * SECOND;
/** Metres a second, with a look around on the way. */
const PACE = 4.5;
/** Koca Pençe is too strong for one player. */
const STORIES = QUESTS.filter(({ map }) => map === "ova");
const isForOne = ({ objective }: QuestStep): boolean => objective !== "boss" && objective !== "level";

let server: GameServer;
beforeAll(async () => {
  vi.spyOn(Math, "random").mockImplementation(mulberry32(1)); // the same hour in every run
  server = await startTestServer();
});
afterAll(() => server.stop());

test("from level 1 to 10 nobody is without a new quest for long", async () => {
  const client = await enter(server, "Acemi");
  const own = server.world.playerNamed("Acemi")!;
  const handedIn: { quest: string; level: number; minutes: number }[] = [];
  const start = Date.now();
  while (own.character.level < 10) {
    const next = await nextQuest(client, own);
    if (next) await doStep(client, own, next.step);
    else await hunt(client, own, preyOf(own.character.level), MINUTE);
    for (const quest of STORIES) {
      const { status, step } = questStatus(quest, viewOf(own));
      if (status !== "ready" || !step) continue;
      await walk(own, placeOf(own, questTargetNpc(step)));
      expect(await client.ask("questTurnIn", { chain: quest.id })).toMatchObject({ ok: true });
      handedIn.push({ quest: step.title, level: own.character.level, minutes: (Date.now() - start) / MINUTE });
    }
  }
  const waits = handedIn.map(({ minutes }, i) => minutes - (handedIn[i - 1]?.minutes ?? 0));
  expect(Math.max(...waits), JSON.stringify(handedIn)).toBeLessThan(10);
});

/** Takes whatever is offered; answers the easiest of what is to do. */
async function nextQuest(client: TestPlayer, own: Player): Promise<{ quest: QuestDef; step: QuestStep } | undefined> {
  for (const quest of STORIES) {
    if (questStatus(quest, viewOf(own)).status !== "available") continue;
    await walk(own, placeOf(own, questGiverNpc(quest)));
    expect(await client.ask("questAccept", { chain: quest.id })).toMatchObject({ ok: true });
  }
  return STORIES.flatMap((quest) => {
    const { status, step } = questStatus(quest, viewOf(own));
    return status === "active" && step && isForOne(step) ? [{ quest, step }] : [];
  }).sort((a, b) => danger(a.step) - danger(b.step))[0];
}

async function doStep(client: TestPlayer, own: Player, step: QuestStep): Promise<void> {
  if (step.objective === "equip") {
    await walk(own, own.room.info.merchant);
    const itemId = Object.keys(ITEMS).find((id) => id === "helmet_l1")!;
    expect(await client.ask("shopBuy", { itemId, qty: 1 })).toMatchObject({ ok: true });
    await dress(client, own);
    return;
  }
  const prey = step.sources?.[0] ?? step.target;
  await hunt(client, own, prey === "*" ? preyOf(own.character.level) : prey, MINUTE);
}

/** Fights near the closest camp of that monster, as the game's own automatic hunt does. */
async function hunt(client: TestPlayer, own: Player, monster: string, ms: number): Promise<void> {
  const { camps } = own.room.map;
  await buyPotions(client, own);
  const near = camps
    .filter(({ monsterId }) => monsterId === monster)
    .sort((a, b) => distance(a, own.state) - distance(b, own.state))[0]!;
  if (distance(near, own.state) > 3) await walk(own, near);
  client.send("autoHuntStart", { settings: { ...defaultAutoHuntSettings(), radius: 15, bosses: true } });
  await until(() => client.last("autoHunt")?.on);
  await pass(ms, SECOND);
  client.send("autoHuntStop", {});
  await until(() => !client.last("autoHunt")?.on);
  while (own.state.dead) await pass(SECOND, SECOND);
  await dress(client, own);
}

async function buyPotions(client: TestPlayer, own: Player): Promise<void> {
  const wanted = 15 - countItem(own.character.bag, "hp_s");
  if (wanted <= 5 || own.character.gold < 300) return;
  await walk(own, own.room.info.merchant);
  expect(await client.ask("shopBuy", { itemId: "hp_s", qty: wanted })).toMatchObject({ ok: true });
}

/** Lets the walking time pass, then puts the player there: obstacles are for other tests. */
async function walk(own: Player, goal: Point): Promise<void> {
  await pass((distance(goal, own.state) / PACE) * SECOND, SECOND);
  Object.assign(own.state, own.room.freePlace(goal));
}

/** Puts on what is better and spends the points of new levels. */
async function dress(client: TestPlayer, own: Player): Promise<void> {
  const { character } = own;
  for (const [invIndex, item] of character.bag.entries()) {
    const def = item && ITEMS[item.itemId];
    if (!def?.slot || def.slot === "material" || def.levelReq > character.level) continue;
    if (def.cls !== "any" && def.cls !== character.cls) continue;
    const worn = character.equipped[def.slot as keyof typeof character.equipped];
    if (!worn || ITEMS[worn.itemId]!.levelReq < def.levelReq) await client.ask("equip", { invIndex });
  }
  while (character.statPoints > 0) await client.ask("allocStat", { attr: character.statPoints % 2 ? "vit" : "str" });
}

const placeOf = (own: Player, role: QuestNpcRole): Point => own.room.info[role === "quest" ? "questNpc" : role]!;
const viewOf = ({ character: { quests, bag, level, equipped, gold } }: Player) => ({
  quests,
  inventory: bag,
  level,
  equipped,
  gold,
});
const danger = ({ objective, target, sources }: QuestStep): number =>
  objective === "equip" ? 0 : (MONSTERS[sources?.[0] ?? target]?.level ?? 99);
const preyOf = (level: number): string => (level < 3 ? "wolf" : level < 6 ? "jackal" : "bear");
