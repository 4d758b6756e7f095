// @vitest-environment happy-dom
/** A lift, a tunnel, a router without its provider: the socket stays open, and nothing arrives any more. */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { GameServer } from "../server/start-server";
import { startTestServer } from "../server/test-player";
import { BadLine } from "./bad-line";
import { isSeen } from "./page-hands";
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

/** What moves in the world moves on the page. */
async function isAlive(): Promise<boolean> {
  const { state } = server.world.playerNamed("Ayla")!;
  state.x += 0.1;
  await pass(200);
  const { session } = client;
  return session.room.state.players.get(session.selfId)?.x.toFixed(2) === state.x.toFixed(2);
}

test.each([
  { what: "a short tunnel", seconds: 5, isKept: true },
  { what: "a lift", seconds: 25, isKept: true },
  { what: "a walk without a network", seconds: 100, isKept: false },
])("$what: the player is told, and soon after it the world goes on", async ({ seconds, isKept }) => {
  const from = performance.now();
  line.stall("up", "down");
  await until(() => isSeen(".reconnect-banner"), 6000);
  await pass(seconds * 1000 - (performance.now() - from));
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
