import { afterAll, beforeAll, expect, test } from "vitest";
import { mapInfo } from "../content/map-info";
import { happened } from "../room/events";
import { Monster } from "../simulation/monster";
import type { GameServer } from "../start-server";
import { newItem, putIntoBag } from "../store/bag";
import { enter, startTestServer } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

test("the first story is played from hand to hand, and pays once", async () => {
  const player = await enter(server, "Yeni");
  const own = server.world.playerNamed("Yeni")!;
  const { character, room } = own;
  const chain = { chain: "ova_ana" };
  const standBy = (place: { x: number; z: number }) => Object.assign(own.state, place);
  const kill = (type: string) => happened("killed", own, new Monster(type, { x: 0, z: 0, radius: 1 }, { x: 0, z: 0 }));

  standBy({ x: 90, z: 90 });
  expect((await player.ask("questAccept", chain)).ok).toBe(false);
  standBy(room.info.questNpc!);
  expect((await player.ask("questTurnIn", chain)).ok).toBe(false);
  expect((await player.ask("questAccept", chain)).ok).toBe(true);
  standBy({ x: 20, z: 20 });
  expect((await player.ask("questTurnIn", chain)).ok).toBe(false);
  standBy(room.info.npc);
  const gold = character.gold;
  expect((await player.ask("questTurnIn", chain)).ok).toBe(true);
  expect((await player.ask("questTurnIn", chain)).ok).toBe(false);
  expect(character.gold).toBe(gold + 30);

  kill("wolf");
  standBy(room.info.questNpc!);
  await player.ask("questAccept", chain);
  for (const type of ["jackal", "wolf", "wolf", "wolf", "wolf"]) kill(type);
  expect(character.quests.ova_ana).toMatchObject({ step: 2, count: 4 });
  await player.ask("questAbandon", chain);
  await player.ask("questAccept", chain);
  for (let wolf = 0; wolf < 5; wolf++) kill("wolf");
  expect((await player.ask("questTurnIn", chain)).ok).toBe(true);

  await player.ask("questAccept", chain);
  putIntoBag(character, newItem("wolf_pelt", 5));
  expect((await player.ask("questTurnIn", chain)).ok).toBe(true);
  expect(character.bag.find((item) => item?.itemId === "wolf_pelt")?.qty).toBe(1);

  standBy(room.info.stable!);
  await player.ask("questAccept", { chain: "suvari" });
  for (let jackal = 0; jackal < 6; jackal++) kill("jackal");
  expect((await player.ask("mount", {})).ok).toBe(false);
  await player.ask("questTurnIn", { chain: "suvari" });
  expect(player.last("self")!.mount?.owned).toBe(true);

  character.level = 12;
  character.quests.sonbahar_ana = { step: 2, active: true, count: 0 };
  putIntoBag(character, newItem("lost_letter", 6)); // nobody could sell or destroy the last one
  await player.change(() => own.travel({ mapId: "sonbahar", channel: 1, ...mapInfo("sonbahar").questNpc! }));
  expect((await player.ask("questTurnIn", { chain: "sonbahar_ana" })).ok).toBe(true);
  expect(character.bag.some((item) => item?.itemId === "lost_letter")).toBe(false);
  await player.room.leave();
});
