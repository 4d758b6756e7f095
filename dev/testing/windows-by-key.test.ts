// @vitest-environment happy-dom

import { afterAll, beforeAll, expect, test } from "vitest";
import type { GameServer } from "../server/start-server";
import { startTestServer } from "../server/test-player";
import { pressKey } from "./page-hands";
import { newcomer, playWholeClient } from "./whole-client";

let server: GameServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

test("each window opens by the key that the player has bound, names it, and closes by Escape", async () => {
  const { token } = await newcomer(server, "Ayla");
  await playWholeClient(server.url, token);
  const { keyBindings } = await import("#control/input/key-bindings");
  const { WINDOW_IDS, WINDOWS } = await import("#windows/window-list");
  const open = () =>
    [...document.querySelectorAll<HTMLElement>(".game-window, .points-panel")]
      .filter((window) => !window.closest("[hidden]"))
      .map(({ className, textContent }) => `${className}${textContent.includes("F4") ? " by F4" : ""}`);
  for (const id of WINDOW_IDS) {
    keyBindings().set(id, 0, "F4");
    pressKey(WINDOWS[id].key);
    expect(open(), id).toEqual([]);
    pressKey("F4");
    expect(open(), id).toEqual([expect.stringContaining("by F4")]);
    pressKey("Escape");
    expect(open(), id).toEqual([]);
  }
});
