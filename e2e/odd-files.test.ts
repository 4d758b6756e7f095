/** The game with asset files from elsewhere, some of them odd, broken or missing. */
import { mkdtempSync, rmSync } from "node:fs";
import type { RequestListener } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { makeOddFiles } from "../dev/assets/odd/odd-files";
import { enterWorld, until } from "./support/enter-world";
import { playGame } from "./support/game";

const folder = mkdtempSync(join(tmpdir(), "odd-"));
beforeAll(async () => {
  await makeOddFiles("assets", folder);
  vi.stubEnv("ASSETS_DIR", folder);
});
afterAll(() => rmSync(folder, { recursive: true }));
const game = playGame();

test("whatever is wrong with a file costs that one thing, also when it is never answered", async () => {
  const { http } = game.server;
  const [answer] = http.listeners("request") as RequestListener[];
  http.removeAllListeners("request");
  http.on("request", (request, response) => {
    if (!request.url?.includes("/barrel_low.glb")) answer!.call(http, request, response);
  });
  const { page } = await enterWorld(game, "Gezgin", { refuse: keepWarnings });
  const warned = () => page.evaluate(() => (window as unknown as { warned: string[] }).warned);
  const lost = ["barrel", "bucket", "table"].map((name) => `/assets/polyhaven/${name}_low.glb`);
  await until(async () => (await warned()).length >= lost.length);
  expect((await warned()).sort()).toEqual(lost);
});

/** Runs in the page. */
function keepWarnings(): void {
  const warned: string[] = [];
  Object.assign(window, { warned });
  const { warn } = console;
  console.warn = (...words) => {
    if (words[0] === "Model yüklenemedi:") warned.push(words[1]);
    warn(...words);
  };
}
