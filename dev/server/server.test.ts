import { afterAll, beforeAll, expect, test } from "vitest";
import type { Player } from "./room/player";
import { Monster } from "./simulation/monster";
import type { GameServer } from "./start-server";
import { enter, pass, post, startTestServer, type TestPlayer, until } from "./test-player";

let server: GameServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;

function stand(player: TestPlayer, x: number, z: number): void {
  Object.assign(hero(player).state, { x, z });
}

/** Out of town with one monster beside it, away from all others. */
function meet(player: TestPlayer, type: string): string {
  const { room, state } = hero(player);
  Object.assign(state, room.freePlace({ x: 36, z: 24 }));
  const place = room.freePlace({ x: state.x - 1.5, z: state.z });
  const monster = new Monster(type, { ...place, radius: 1 }, place);
  room.addMonster(monster);
  player.send("move", { dx: 0, dz: 0, facing: Math.PI });
  return monster.id;
}

test("a character walks where it wants to, and the town's wall stops it", async () => {
  const player = await enter(server, "Yolcu");
  stand(player, 15, 16);
  await until(() => player.me.x === 15);
  player.send("move", { dx: 1, dz: 0, facing: 0 });
  await until(() => player.me.x > 18);
  await pass(500);
  expect(player.me.x).toBeLessThan(20);
  await player.room.leave();
});

test("a wolf falls in about five blows, fights back and leaves experience", async () => {
  const player = await enter(server, "Avci");
  const id = meet(player, "wolf");
  player.send("attack", { held: true });
  await until(() => player.state.monsters.get(id)?.dead, 20_000);
  player.send("attack", { held: false });
  const damage = player.heard.damage ?? [];
  const blows = damage.filter(({ targetId }) => targetId === id).length;
  expect(blows).toBeGreaterThanOrEqual(3);
  expect(blows).toBeLessThanOrEqual(6);
  expect(damage.some(({ targetId }) => targetId === player.room.sessionId)).toBe(true);
  await until(() => player.last("self")!.xp > 0);
  await player.room.leave();
});

test("enough experience brings a level with its points and full health", async () => {
  const player = await enter(server, "Bilge", "mage");
  server.world.change("Bilge", (character) => {
    character.xp = 155;
  });
  const id = meet(player, "wolf");
  player.send("skill", { skillId: "mage_fire", targetId: id });
  expect(await player.next("result")).toEqual({ action: "skill", ok: true });
  player.send("attack", { held: true });
  await until(() => player.last("self")!.level === 2, 20_000);
  expect(player.last("self")).toMatchObject({ statPoints: 3, skillPoints: 1 });
  await player.room.leave();
});

test("a gate leads to the next map, where the character stands before the gate back", async () => {
  const player = await enter(server, "Gezgin");
  server.world.change("Gezgin", (character) => {
    character.level = 10;
  });
  stand(player, 0, 114);
  await until(() => player.me.z === 114);
  const location = await player.change(() => player.send("mapGate", { gateId: "ova_sonbahar" }));
  expect(location.mapId).toBe("sonbahar");
  expect(player.me.z).toBeLessThan(-100);
  expect(player.last("self")!.level).toBe(10);
  await player.room.leave();
});

function countSelves(player: TestPlayer): number {
  let count = 0;
  player.state.players.forEach(({ name }) => {
    if (name === player.name) count += 1;
  });
  return count;
}

test("a reloaded page finds its character where it stood, and there is only one of it", async () => {
  const player = await enter(server, "Yenileyen");
  stand(player, 6, 6);
  player.room.reconnection.enabled = false;
  // From the server's end, since Node's own WebSocket refuses to say so: the answer carries the same code.
  server.world.playerNamed(player.name)!.client.leave(1001);
  await until(() => !server.world.playerNamed(player.name));
  await player.join();
  expect([player.me.x, player.me.z]).toEqual([6, 6]);

  const first = player.room;
  await player.join();
  await until(() => !first.connection.isOpen);
  await until(() => countSelves(player) === 1);
  expect(server.world.playerNamed(player.name)!.id).toBe(player.room.sessionId);
  await player.room.leave();
});

test("whoever floods the room is put out at once", async () => {
  const player = await enter(server, "Taskin");
  for (let sent = 0; sent < 200; sent++) player.send("channelList", {});
  await until(() => player.closeCode > 0, 2_000);
  expect(server.world.playerNamed("Taskin")).toBeUndefined();
});

test("payloads of the wrong shape change nothing and break nothing", async () => {
  const player = await enter(server, "Bozuk");
  const { x, z } = player.me;
  const wrong: [string, unknown][] = [
    ["move", { dx: Number.NaN, dz: 1, facing: 0 }],
    ["move", { dx: "1", dz: 1, facing: 0 }],
    ["move", null],
    ["attack", { held: "yes" }],
    ["skill", { skillId: "constructor" }],
    ["skill", { skillId: ["warrior_cleave"] }],
    ["pickup", { dropId: {} }],
    ["usePotion", { itemId: "__proto__" }],
    ["mapGate", { gateId: "x".repeat(10_000) }],
    ["constructor", {}],
  ];
  for (const [type, payload] of wrong) player.room.send(type, payload);
  player.send("channelList", {});
  await player.next("channels");
  expect([player.me.x, player.me.z]).toEqual([x, z]);
  await player.room.leave();
});

test("a room asks for a valid session and the character's own place", async () => {
  const player = await enter(server, "Kapici");
  const token = player.token;
  player.token = "0".repeat(64);
  await expect(player.join()).rejects.toMatchObject({ status: 401 });
  player.token = token;
  const { mapId } = await post(server, "/api/location", { token });
  expect(mapId).toBe("ova");
  const { Client } = await import("@colyseus/sdk");
  const intruder = new Client(server.url).joinOrCreate("world", { token, mapId: "tapinak", channel: 1 });
  await expect(intruder).rejects.toMatchObject({ code: 409 });
  const foreign = hero(player).room.roomId;
  const guest = await enter(server, "Sizan");
  server.world.change("Sizan", (character) => {
    character.place = { ...character.place, mapId: "vadi" };
  });
  const sneaking = new Client(server.url).joinById(foreign, { token: guest.token, mapId: "vadi", channel: 1 });
  await expect(sneaking).rejects.toThrow();
  await expect(new Client(server.url).create("dungeon", { token, mapId: "ova" })).rejects.toThrow();
  await player.room.leave();
});
