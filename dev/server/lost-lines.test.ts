import type { Room } from "@colyseus/sdk";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import type { WebSocket } from "ws";
import type { Player } from "./room/player";
import type { GameServer } from "./start-server";
import { enter, pass, post, startTestServer, type TestPlayer, until } from "./test-player";

/** Close code of a client that notices by itself that its line is gone. */
const MAY_TRY_RECONNECT = 4010;

let server: GameServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => {
  for (const line of deadLines) line.terminate();
  return server.stop();
});

const hero = ({ name }: TestPlayer): Player => server.world.playerNamed(name)!;
const lineOf = (player: Player): WebSocket => player.client.ref as unknown as WebSocket;
const bodiesOf = ({ name }: TestPlayer, { players }: Player["room"]): number =>
  [...players.values()].filter(({ character }) => character.name === name).length;

const deadLines: WebSocket[] = [];

/** Nothing comes through in either direction, and neither end knows. */
function silence(player: TestPlayer): void {
  const line = lineOf(hero(player));
  line.pause();
  Object.assign(line, { send() {}, close() {} });
  deadLines.push(line);
}

/** The client notices first, and goes on by another network. */
function changeNetwork(room: Room): void {
  room.reconnection.minUptime = 0;
  room.connection.close(MAY_TRY_RECONNECT);
}

test("a lost connection takes its seat back, and the character has not moved on", async () => {
  const player = await enter(server, "Kopuk");
  player.send("move", { dx: 0, dz: 1, facing: 0 });
  await until(() => player.me.z > 1.5);
  player.room.reconnection.minUptime = 0;
  let back = false;
  player.room.onReconnect(() => {
    back = true;
  });
  lineOf(hero(player)).terminate();
  await until(() => back, 15_000);
  const { z } = hero(player).state;
  await until(() => Math.abs(player.me.z - z) < 0.001);
  await pass(300);
  expect(hero(player).state.z).toBe(z);
  await player.room.leave();
});

test("whose character plays elsewhere by now is told so when the lost connection is back", async () => {
  const player = await enter(server, "Kopan");
  const old = player.room;
  old.reconnection.minUptime = 0;
  const { room } = hero(player);
  lineOf(hero(player)).terminate();
  await until(() => hero(player).isLost);
  await player.join();
  const goodbye = vi.fn();
  old.onMessage("kicked", goodbye);
  expect(bodiesOf(player, room)).toBe(1);
  await until(() => goodbye.mock.calls.length > 0);
  expect(goodbye.mock.calls[0]![0].reason).toContain("başka bir yerden");
  await until(() => !old.connection.isOpen);
  expect([...room.players.keys()]).toContain(player.room.sessionId);
  await player.room.leave();
});

test("who is sent to another map while the connection is lost follows as soon as it is back", async () => {
  const player = await enter(server, "Dalgin");
  player.room.reconnection.minUptime = 0;
  const own = hero(player);
  const location = await player.change(async () => {
    lineOf(own).terminate();
    await until(() => own.isLost);
    own.travel({ mapId: "sonbahar", channel: 1, x: 0, z: 0 });
  });
  expect(location.mapId).toBe("sonbahar");
  await player.room.leave();
});

test("who comes back by another network need not wait until the server gives the old line up", async () => {
  const player = await enter(server, "Gezgin");
  const back = vi.fn();
  player.room.onReconnect(back);
  silence(player);
  changeNetwork(player.room);
  await until(() => back.mock.calls.length > 0, 1_000);
  await pass(200);
  expect([hero(player).isLost, bodiesOf(player, hero(player).room)]).toEqual([false, 1]);
  await player.room.leave();
});

test("what others said during a break is heard on return, in its order and once", async () => {
  const player = await enter(server, "Uzakta");
  const friend = await enter(server, "Yakinda");
  player.room.reconnection.minUptime = 0;
  lineOf(hero(player)).terminate();
  await until(() => hero(player).isLost);
  player.heard = {};
  friend.send("chat", { text: "/f Uzakta bir" });
  friend.send("chat", { text: "iki" });
  friend.send("friendRequest", { name: "Uzakta" });
  await until(() => player.last("socialEvent"));
  await pass(200);
  expect(player.heard.whisper).toEqual([{ dir: "in", name: "Yakinda", text: "bir" }]);
  expect(player.heard.socialEvent).toHaveLength(1);
  await player.room.leave();
  await friend.room.leave();
});

test("a page that was left behind on a dead line hears that its character plays elsewhere", async () => {
  const player = await enter(server, "Birakan");
  const old = player.room;
  const { room } = hero(player);
  const goodbye = vi.fn();
  old.onMessage("kicked", goodbye);
  silence(player);
  await player.join();
  expect(bodiesOf(player, room)).toBe(1);
  expect(goodbye).not.toHaveBeenCalled();
  changeNetwork(old);
  await until(() => goodbye.mock.calls.length > 0, 1_000);
  await until(() => !old.connection.isOpen);
  expect(hero(player).id).toBe(player.room.sessionId);
  await player.room.leave();
});

test.each([
  { when: "before its seat has run out", name: "Uyuyan" },
  { when: "after its seat has run out", name: "Uyanan" },
  { when: "before the server has noticed", name: "Sessiz" },
])("a device that sleeps too long leaves the character to the one taken up $when", async ({ when, name }) => {
  const player = await enter(server, name);
  const laptop = player.token;
  silence(player);
  if (!when.endsWith("noticed")) lineOf(hero(player)).terminate();
  player.room.reconnection.enabled = false;
  if (when.startsWith("after")) await pass(31_000, 1_000);
  player.token = (await post(server, "/api/login", { username: name, password: "parola123" })).token;
  await player.join();
  await pass(31_000, 1_000);

  const wake = () => post(server, "/api/location", { token: laptop });
  await expect(wake()).rejects.toMatchObject({ status: 423, message: expect.stringContaining("başka bir yerden") });
  expect(hero(player).id).toBe(player.room.sessionId);
  expect(await wake()).toMatchObject({ mapId: "ova" }); // the player tries again, and plays there from now on
  await player.room.leave();
});
