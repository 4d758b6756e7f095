// @vitest-environment happy-dom

import { afterAll, beforeAll, expect, test } from "vitest";
import { ClientErrors } from "../server/http/client-errors";
import type { GameServer } from "../server/start-server";
import { startTestServer } from "../server/test-player";
import { BadLine } from "./bad-line";
import { pass, until } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

test("the whole client plays over a line that breaks", async () => {
  const line = BadLine.to(server);
  const { character, token } = await newcomer(server, "Ayla");
  const { session } = await playWholeClient(line.url, token);
  const player = server.world.playerNamed("Ayla")!;
  await pass(3000); // the room client comes back only to where it was for a while
  line.cut();
  await pass(1000);
  character.gold = 777;
  player.refresh();
  line.mend();
  await until(() => session.self?.gold === 777);
  expect(server.world.part(ClientErrors).reports).toEqual([]);
  line.close();
});
