/** A page that loads anew: its player is gone for some seconds, and comes back by another connection. */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { WebSocket } from "ws";
import { QUESTS } from "./content/quests";
import type { Player } from "./room/player";
import { strike } from "./simulation/damage";
import { Monster } from "./simulation/monster";
import type { GameServer } from "./start-server";
import { DungeonRuns } from "./store/dungeon-runs";
import { Parties } from "./store/parties";
import { enter, goToGate, pass, startTestServer, type TestPlayer, until } from "./test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;
const CLEARING = { x: 36, z: 24 };

async function reload(player: TestPlayer, meanwhile = () => {}): Promise<void> {
  await player.room.leave();
  await until(() => !hero(player));
  meanwhile();
  await pass(5_000);
  await player.join();
}

test.each([
  { when: "before it falls", name: "Erkenci", falls: "after" },
  { when: "while it falls", name: "Talihsiz", falls: "meanwhile" },
  { when: "after it has fallen", name: "Aceleci", falls: "before" },
])("whose page loads anew $when has the own chest of a boss", async ({ name, falls }) => {
  const player = await enter(server, name);
  const friend = await enter(server, `${name}Dost`);
  const quest = QUESTS.find(({ steps }) => steps.some(({ target }) => target === "old_claw"))!;
  const { step } = quest.steps.find(({ target }) => target === "old_claw")!;
  server.world.change(name, (character) => {
    character.quests[quest.id] = { step, active: true, count: 0 };
  });
  const { room, character } = hero(player);
  for (const one of [player, friend]) Object.assign(hero(one).state, CLEARING);
  const boss = new Monster("old_claw", { ...CLEARING, radius: 1 }, CLEARING);
  boss.frozenUntil = Number.POSITIVE_INFINITY;
  room.addMonster(boss);
  strike(room, hero(player), boss, { amount: boss.state.maxHp * 0.6 });
  const slay = () => strike(room, hero(friend), boss, { amount: boss.state.maxHp });

  if (falls === "before") slay();
  await reload(player, falls === "meanwhile" ? slay : undefined);
  if (falls === "after") slay();
  expect(hero(player).room).toBe(room);
  const chest = [...room.drops.values()].find(({ state }) => state.isChest && state.ownerId === hero(player).id)!;
  Object.assign(hero(player).state, { x: chest.state.x, z: chest.state.z });
  expect(await player.ask("pickup", { dropId: chest.id })).toMatchObject({ ok: true });
  expect(character.quests[quest.id]!.count).toBe(1);
  for (const one of [player, friend]) await one.room.leave();
});

test("whoever has left for good earns nothing more", async () => {
  const [player, friend] = [await enter(server, "Giden"), await enter(server, "Kalan")];
  const { room } = hero(player);
  const earners = () => room.earners.map(({ character }) => character.name);
  await player.room.leave();
  await pass(60_000, 1_000);
  expect(earners()).toContain(player.name);
  await pass(61_000, 1_000);
  expect(earners()).toEqual([friend.name]);
  await friend.room.leave();
});

test("whoever plays a dungeon alone and rises above it is back in it, and has the chest of a boss that fell meanwhile", async () => {
  const player = await enter(server, "Yalniz");
  await goToGate(server, player, "vadi", 25);
  await player.change(() => player.send("dungeonEnter", { dungeonId: "mahzen" }));
  const { room, character } = hero(player);
  character.level = room.map.dungeon!.overLevel;
  const fell = () => {
    for (const monster of [...room.monsters.values()])
      if (!monster.state.dead) strike(room, monster, monster, { amount: 1e9 });
  };
  await reload(player, () => {
    for (let fights = 0; fights < 30; fights++) fell();
  });
  expect(hero(player).room).toBe(room);
  expect(player.last("dungeon")).toMatchObject({ stage: 4, cleared: true });
  expect(character.bag.filter((item) => item?.itemId.startsWith("chest"))).toHaveLength(2);

  await player.room.leave();
  await pass(180_000, 1_000);
  await player.join();
  expect(hero(player).room.map.id).toBe("vadi");
  await player.room.leave();
});

test("whoever pays for a dungeon and can't come in time has the gold back", async () => {
  const player = await enter(server, "Tunelde");
  await goToGate(server, player, "buz", 50);
  const { character } = hero(player);
  player.send("dungeonEnter", { dungeonId: "buzul" });
  await until(() => character.dungeon);
  expect(character.gold).toBeLessThan(10_000);
  await pass(180_000, 1_000);
  await player.join();
  expect([hero(player).room.map.id, character.gold]).toEqual(["buz", 10_000]);
  player.send("hintsView", {}); // the page is ready
  await until(() => player.last("result")?.message?.includes("ücretin geri verildi"));
  await player.room.leave();
});

test("a run that ended while its player was away, and what others said by then, is told on the new page", async () => {
  const player = await enter(server, "Ugrak");
  const friend = await enter(server, "Soyleyen");
  const { client, character } = hero(player);
  server.world.part(DungeonRuns).over.set(character, "Zindan sen yokken sona erdi");
  server.world.part(Parties).add(hero(friend).character.id, character.id);
  player.room.reconnection.enabled = false;
  (client.ref as unknown as WebSocket).terminate();
  await until(() => hero(player).isLost);
  friend.send("chat", { text: "/f Ugrak Neredesin?" });
  await friend.next("whisper");
  expect((await friend.ask("tradeRequest", { name: "Ugrak" })).ok).toBe(true);
  expect((await friend.ask("partyKick", { id: character.id })).ok).toBe(true);
  await player.join();
  player.send("hintsView", {});
  await until(() => player.last("whisper"));
  expect(player.heard.whisper).toEqual([{ dir: "in", name: "Soyleyen", text: "Neredesin?" }]);
  expect(player.heard.partyEvent).toEqual([{ kind: "notice", text: "Gruptan çıkarıldın" }]);
  expect(player.heard.tradeEvent, "a question to the old page").toBeUndefined();
  expect(player.heard.result).toMatchObject([{ action: "dungeon", ok: false }]);
  expect(player.heard.partyEvent).toEqual([{ kind: "notice", text: "Gruptan çıkarıldın" }]);
  expect(player.heard.tradeEvent).toBeUndefined(); // the trade request ended with the old page
  for (const one of [player, friend]) await one.room.leave();
});
