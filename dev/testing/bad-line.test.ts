// @vitest-environment happy-dom
/**
 * What a player notices when the line is slow or dies silently: in a lift, a tunnel or behind a router that has lost
 * its connection, the socket stays open, but nothing arrives any more.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { groundDistance } from "#shared/ground-distance";
import type { GameServer } from "../server/start-server";
import { startTestServer } from "../server/test-player";
import { BadLine } from "./bad-line";
import { holdKey, isSeen, releaseKey } from "./page-hands";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient, type WholeClient } from "./whole-client";

let server: GameServer;
let line: BadLine;
let client: WholeClient;
let token: string;
beforeAll(async () => {
  server = await startTestServer();
  line = BadLine.to(server);
  ({ token } = await newcomer(server, "Ayla"));
  client = await playWholeClient(line.url, token);
  server.world.playerNamed("Ayla")!.protected = true;
  await pass(3000);
});
afterAll(async () => {
  line.close();
  await server.stop();
});

test("on a line that takes over half a second, and now and then more, nobody is held back", async () => {
  const { position } = client.session;
  line.delay.up = line.delay.down = 300;
  const steps: number[] = [];
  holdKey("KeyS");
  await pass(100);
  for (let frame = 0; frame < 60; frame++) {
    line.delay.down = frame % 15 === 0 ? 450 : 300;
    const { x, z } = position!;
    await pass(50);
    steps.push(groundDistance(position!.x - x, position!.z - z));
  }
  releaseKey("KeyS");
  line.delay.up = line.delay.down = 0;
  expect(Math.min(...steps)).toBeGreaterThan(0.2);
  await pass(2000);
});

test.each([
  { line: "a good line", delay: 20 },
  { line: "a phone's line", delay: 120 },
])(
  "on $line who holds a key while the server holds the character stands there, and walks on after it",
  async ({ delay }) => {
    const { session } = client;
    const hero = server.world.playerNamed("Ayla")!;
    const ahead = () => groundDistance(session.position!.x - hero.state.x, session.position!.z - hero.state.z);
    const farthest = async (ms: number) => {
      let most = 0;
      for (let passed = 0; passed < ms; passed += 50) {
        await pass(50);
        most = Math.max(most, ahead());
      }
      return most;
    };
    line.delay.up = line.delay.down = delay / 2;
    const held = vi.spyOn(hero, "moveSpeed", "get").mockReturnValue(0);
    holdKey("KeyW");
    expect(await farthest(1500)).toBeLessThan(3);
    expect(await farthest(3000)).toBeLessThan(0.1);
    held.mockRestore();
    const { x, z } = hero.state;
    await pass(2000);
    releaseKey("KeyW");
    expect(groundDistance(session.position!.x - x, session.position!.z - z)).toBeGreaterThan(10);
  },
);

test("who holds keys through a break walks and strikes on right after it", async () => {
  const hero = server.world.playerNamed("Ayla")!;
  const keys = ["KeyW", "Space"];
  const doesBoth = () => hero.attackHeld && Math.hypot(hero.direction.x, hero.direction.z) > 0;
  for (const key of keys) holdKey(key);
  await until(doesBoth);
  line.cut();
  await until(() => client.session.connection.isDown && !doesBoth());
  line.mend();
  await until(() => !client.session.connection.isDown);
  await until(doesBoth, 100);
  for (const key of keys) releaseKey(key);
});

/** Whether a character that moves on the server also moves on the page. */
async function isAlive(): Promise<boolean> {
  const { state } = server.world.playerNamed("Ayla")!;
  state.x += 0.1;
  await pass(200);
  const { session } = client;
  return session.room.state.players.get(session.selfId)?.x.toFixed(2) === state.x.toFixed(2);
}

test.each([
  { what: "another cell of the phone's network", seconds: 8, isTold: false, isKept: true },
  { what: "a lift", seconds: 25, isTold: true, isKept: true },
  { what: "a walk without a network", seconds: 100, isTold: true, isKept: false },
])("$what: the player is told of a long break, and soon after it the world goes on", async (silence) => {
  const { seconds, isTold, isKept } = silence;
  const from = performance.now();
  line.stall("up", "down");
  if (isTold) await until(() => isSeen(".reconnect-banner"), 10_000);
  await pass(seconds * 1000 - (performance.now() - from));
  expect(isSeen(".reconnect-banner")).toBe(isTold);
  line.mend();
  await until(() => client.wantsReload() || !client.session.connection.isDown, 5000);
  expect(client.wantsReload() ? "a new page" : await isAlive()).toBe(isKept || "a new page");
});

test("what is written while the line is dead is told, and what is written in the break stays in the input", async () => {
  if (client.wantsReload()) client = await playWholeClient(line.url, token);
  await pass(3000);
  const { chat } = client.session.parts.ui;
  const say = (text: string) => {
    chat.input.value = text;
    chat.input.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
  };
  say("hemen gider");
  await until(() => isSeen(".chat-line", "hemen gider"));
  line.stall("up", "down");
  say("boşluğa");
  await until(() => client.session.connection.isDown);
  say("bekler");
  expect(chat.input.value).toBe("bekler");
  line.change();
  line.mend();
  await until(() => !client.session.connection.isDown);
  await until(() => isSeen(".chat-line", "son yazdığın gitmemiş olabilir"));
  expect(isSeen(".chat-line", "boşluğa")).toBe(false);
  expect(isSeen(".chat-line", "sana yazılanlar eksik olabilir")).toBe(true);
  say(chat.input.value);
  await until(() => isSeen(".chat-line", "bekler"));
});
