// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test } from "vitest";
import { ClientErrors } from "../server/http/client-errors";
import type { GameServer } from "../server/start-server";
import { startTestServer } from "../server/test-player";
import { isSeen, pressKey } from "./page-hands";
import { pass } from "./virtual-time";
import { newcomer, playWholeClient } from "./whole-client";

/** What a page shows when a field is missing. */
const BROKEN = /.{0,40}(undefined|NaN|null|Infinity).{0,20}/;
const OPEN = ".game-window, .points-panel";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

test.each(["warrior", "assassin", "mage"] as const)("a new %s reads whole words everywhere", async (cls) => {
  const { token } = await newcomer(server, cls, cls);
  await playWholeClient(server.url, token);
  const { state, room } = server.world.playerNamed(cls)!;
  const { WINDOW_IDS, WINDOWS } = await import("#windows/window-list");
  const read = async (key: string, where: string) => {
    pressKey(key);
    await pass(300);
    expect(BROKEN.exec(document.body.textContent)?.[0], where).toBeUndefined();
    for (const _ of ["the window", "the bag beside it"]) if (isSeen(OPEN)) pressKey("Escape");
  };
  for (const id of WINDOW_IDS) await read(WINDOWS[id].key, id);
  const { npc, teleporter, merchant, crafter, market, storage, mailbox, scholar, stable, questNpc } = room.info;
  const services = { npc, teleporter, merchant, crafter, market, storage, mailbox, scholar, stable, questNpc };
  for (const [name, place] of Object.entries(services)) {
    Object.assign(state, { x: place!.x + 1, z: place!.z + 1 });
    await pass(500);
    await read("KeyE", name);
  }
  expect(server.world.part(ClientErrors).reports).toEqual([]);
});
