/** What players load and wait for: first the page to sign in on, then the way into the first map. */

import { gzipSync } from "node:zlib";
import type { Page, Response } from "playwright-core";
import { startServer } from "../../dev/server/start-server";
import { hashPassword } from "../../dev/server/store/passwords";
import { drawNothing } from "../support/enter-world";
import { buildClient, type Playground } from "./played-game";
import { type Figures, megabytes } from "./tables";

const PASSWORD = "uzun-sifre";
const PATIENCE = { timeout: 300_000 };

const KINDS: Record<string, RegExp> = {
  script: /\.js$/,
  models: /\.(glb|gltf|bin)$/,
  pictures: /\.(png|jpe?g|webp|avif|svg|ktx2|env|dds)$/,
  sounds: /\.(mp3|ogg|m4a|wav)$/,
  other: /./,
};

export async function benchStart({ browser }: Playground): Promise<Figures[]> {
  const server = await startServer({ port: 0, page: await buildClient("players", true) });
  const account = server.world.accounts.add("gezgin", "gezgin@example.org", await hashPassword(PASSWORD));
  server.world.characters.create(account, "Gezgin", "warrior", "");
  const context = await browser.newContext({ viewport: { width: 960, height: 540 }, locale: "tr-TR" });
  const page = await context.newPage();
  await page.addInitScript(drawNothing);

  const signIn = await loaded(page, async () => {
    await page.goto(`${server.url}/?q=high`, { waitUntil: "commit" });
    await page.waitForSelector("#btn-login", PATIENCE);
  });
  await page.fill("[name=username]", "gezgin");
  await page.fill("[name=password]", PASSWORD);
  const world = await loaded(page, async () => {
    await page.click("#btn-login");
    await page.click(".char-row[data-name=Gezgin] .char-play", PATIENCE);
    await page.waitForSelector(".skillbar", PATIENCE);
  });
  await context.close();
  await server.stop();
  return [
    { "": "until players can sign in", ...signIn },
    { "": "from there into the first map", ...world },
  ];
}

/** Texts count as a web server compresses them. */
async function loaded(page: Page, act: () => Promise<void>): Promise<Figures> {
  const sizes: Promise<void>[] = [];
  const bytes = Object.fromEntries(Object.keys(KINDS).map((kind) => [kind, 0]));
  const weigh = async (response: Response) => {
    const path = new URL(response.url()).pathname;
    const kind = Object.keys(KINDS).find((name) => KINDS[name]!.test(path))!;
    const body = await response.body().catch(() => Buffer.alloc(0));
    const isText = /text|json|script|svg/.test(response.headers()["content-type"] ?? "");
    bytes[kind]! += (isText ? gzipSync(body) : body).length;
  };
  const onResponse = (response: Response) => {
    // Pictures inside models show up as well, though nothing is fetched for them.
    if (!response.url().startsWith("blob:")) sizes.push(weigh(response));
  };
  page.on("response", onResponse);
  const start = performance.now();
  await act();
  const seconds = (performance.now() - start) / 1000;
  page.off("response", onResponse);
  await Promise.all(sizes);
  const total = Object.values(bytes).reduce((sum, size) => sum + size, 0);
  const figures = Object.entries({ ...bytes, total }).map(([kind, size]) => [kind, megabytes(size)]);
  return { seconds: seconds.toFixed(1), ...Object.fromEntries(figures) };
}
