// @vitest-environment happy-dom

import { afterAll, beforeAll, expect, test } from "vitest";
import type { RunningSession } from "#session/session-state";
import type { GameServer } from "../server/start-server";
import { startTestServer } from "../server/test-player";
import { press, pressKey } from "./page-hands";
import { newcomer, playWholeClient } from "./whole-client";

let server: GameServer;
let session: RunningSession;
beforeAll(async () => {
  server = await startTestServer();
  const { token } = await newcomer(server, "Ayla");
  ({ session } = await playWholeClient(server.url, token));
});
afterAll(() => server.stop());

test("each window opens by the key that the player has bound, names it, and closes by Escape", async () => {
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

test("a locked automatic hunt leads to the shop, also when the shop is open already", () => {
  const { autoHunt, ui } = session.parts;
  autoHunt.onView({ ...autoHunt.state!, allowed: false });
  for (const isOpen of [false, true]) {
    ui.shop.show(isOpen);
    autoHunt.showWindow(true);
    press(".ah-shop");
    expect([ui.shop.isOpen, autoHunt.isOpen]).toEqual([true, false]);
  }
});
