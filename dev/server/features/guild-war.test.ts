import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { Player } from "../room/player";
import { strike } from "../simulation/damage";
import type { GameServer } from "../start-server";
import { GuildWars } from "../store/guild-wars";
import { Guilds } from "../store/guilds";
import { enter, post, startTestServer, type TestPlayer, until } from "../test-player";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

test("two guilds bet, meet on their own battlefield, and the better one takes the gold", async () => {
  const [red, blue] = await Promise.all([enter(server, "Kirmizi"), enter(server, "Mavi")]);
  const guilds = server.world.part(Guilds);
  const [reds, blues] = [red, blue].map((player) => guilds.found(`${player.name} Ordu`, hero(player).character.id));
  reds!.gold = 1_000;
  blues!.gold = 500;
  expect((await red.ask("guildWarDeclare", { name: blues!.name, wager: 600 })).ok).toBe(false);
  expect((await red.ask("guildWarDeclare", { name: reds!.name, wager: 0 })).ok).toBe(false);
  expect((await red.ask("guildWarDeclare", { name: blues!.name, wager: 400 })).ok).toBe(true);
  expect((await red.ask("guildWarRespond", { fromGuildId: reds!.id, accept: true })).ok).toBe(false);
  await until(() => blue.last("guildWarEvent")?.kind === "request");
  expect((await blue.ask("guildWarRespond", { fromGuildId: reds!.id, accept: true })).ok).toBe(true);
  expect((await blue.ask("guildWarRespond", { fromGuildId: reds!.id, accept: true })).ok).toBe(false);
  expect([reds!.gold, blues!.gold]).toEqual([600, 100]);
  expect((await red.ask("guildLeave", {})).ok).toBe(false); // else nobody could get the wager back

  for (const player of [red, blue])
    expect((await player.change(() => player.send("guildWarJoin", {}))).mapId).toBe("savas");
  const [attacker, victim] = [hero(red), hero(blue)];
  expect(attacker.room).toBe(victim.room);
  const [war] = server.world.part(GuildWars).wars;
  war!.fightAt = 0;
  war!.score[0] = 14;
  await until(() => blue.last("guildWar")?.war?.phase === "fight" && !victim.protected, 15_000);
  strike(attacker.room, attacker, victim, { amount: 1e6 });
  await until(() => red.last("guildWarLive")?.result);
  expect(red.last("guildWarLive")!.result).toMatchObject({ winner: 0, top: [{ name: "Kirmizi", kills: 1 }, {}] });
  expect([reds!.gold, blues!.gold, reds!.wars.wins]).toEqual([600 + 760, 100, 1]);
  await until(() => !blue.me.dead, 10_000);
  expect(blue.me.x).toBeGreaterThan(50);
  const homes = [red, blue].map((player) =>
    player.change(() => {
      war!.closesAt = 1;
    }),
  );
  expect((await Promise.all(homes)).map(({ mapId }) => mapId)).toEqual(["ova", "ova"]);
  for (const player of [red, blue]) await player.room.leave();
});

test("warriors hear at once when the fight begins and ends, and whoever leaves the guild leaves its war", async () => {
  const [leader, mate, rival] = await Promise.all(["Onder", "Yoldas", "Karsi"].map((name) => enter(server, name)));
  const guilds = server.world.part(Guilds);
  const [from, to] = [leader, rival].map((player) => guilds.found(player!.name, hero(player!).character.id));
  guilds.join(from!, hero(mate!).character.id);
  const war = server.world.part(GuildWars).begin({ from: from!, to: to!, wager: 0, expiresAt: 0 });
  await mate!.change(() => mate!.send("guildWarJoin", {}));
  for (const change of [{ fightAt: 0 }, { endsAt: 0 }]) {
    const { phase } = mate!.last("guildWarLive")!;
    Object.assign(war, change);
    await until(() => mate!.last("guildWarLive")!.phase !== phase, 2_000);
  }
  expect((await mate!.change(() => mate!.send("guildLeave", {}))).mapId).toBe("ova");
  for (const player of [leader, mate, rival]) await player!.room.leave();
});

test("a new deputy hears that he may declare war", async () => {
  const [leader, mate] = await Promise.all([enter(server, "Basbug"), enter(server, "Yardimci")]);
  const { id } = hero(mate).character;
  const guilds = server.world.part(Guilds);
  guilds.join(guilds.found("Terfi", hero(leader).character.id), id);
  const mayDeclare = () => mate.last("guildWar")?.canDeclare;
  mate.send("guildWarView", {}); // as the open window does
  await until(() => mayDeclare() === false);
  await leader.ask("guildSetRank", { id, rank: "officer" });
  await until(mayDeclare);
  for (const player of [leader, mate]) await player.room.leave();
});

test("an answer that is still under way accepts no other wager", async () => {
  const [red, blue] = await Promise.all([enter(server, "Kurnaz"), enter(server, "Saf")]);
  const guilds = server.world.part(Guilds);
  const [reds, blues] = [red, blue].map((player) => guilds.found(player.name, hero(player).character.id));
  reds!.gold = blues!.gold = 500;
  await red.ask("guildWarDeclare", { name: blues!.name, wager: 0 });
  await red.ask("guildWarCancel", {});
  await red.ask("guildWarDeclare", { name: blues!.name, wager: 500 });
  expect((await blue.ask("guildWarRespond", { fromGuildId: reds!.id, accept: true })).ok).toBe(false);
  expect(blues!.gold).toBe(500);
  for (const player of [red, blue]) await player.room.leave();
});

test.each(["arena", "savas"])("whoever signs in after %s has closed stands where they came from", async (mapId) => {
  vi.setSystemTime(new Date().setUTCMinutes(18)); // no arena is open at this minute
  const player = await enter(server, `Gec${mapId}`);
  const { character } = hero(player);
  await player.room.leave();
  await until(() => !server.world.online.has(character.id));
  character.place = { mapId, channel: mapId === "savas" ? -99 : 0, x: 0, z: 0 };
  character.returnTo = { mapId: "vadi", channel: 1, x: 3, z: 10 };
  expect((await post(server, "/api/characters", { token: player.token })).characters[0]!.mapId).toBe("vadi");
  expect((await post(server, "/api/location", { token: player.token })).mapId).toBe("vadi");
});
