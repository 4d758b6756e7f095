/**
 * The way into the world on a student's phone and on a desk: what travels, what the player waits for, how long the page
 * stands still and how much memory it takes.
 */

import { renameSync } from "node:fs";
import type { Socket } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import type { Browser, BrowserContext, Page } from "playwright-core";
import type { Quality } from "#shared/protocol/words";
import type { GameServer } from "../../dev/server/start-server";
import { hashPassword } from "../../dev/server/store/passwords";
import { drawNothing } from "../support/enter-world";
import { SIZES, type Size } from "../support/game";
import { ranIn, trace, watchBlocks } from "./blocks";
import { ClientSources } from "./client-sources";
import { countGraphics } from "./graphics-memory";
import { lineTime } from "./line-time";
import { buildClient, clearNothing, type Playground } from "./played-game";
import { type Answer, SlowLine } from "./slow-line";
import { type Figures, megabytes } from "./tables";
import { UnwatchedPage } from "./unwatched-page";

const PASSWORD = "uzun-sifre";
const PLAY = ".char-row[data-name=Gezgin] .char-play";
const PATIENCE_MS = 300_000;
/** How long players take for name and password, and to choose a character. */
const TYPING_MS = 10_000;
const CHOOSING_MS = 3000;
/** Bytes a second and ms there and back. */
const SLOW_LINE = { latency: 150, downloadThroughput: 4e6 / 8 };
/** For how many of the longest blocks the functions that ran in them are printed. */
const EXPLAINED = 8;
/** After which all textures and models of the town are there. */
const SETTLED_MS = 15_000;
const LISTENED_MS = 10_000;

/** `slowdown`: how many times slower than this machine. */
const DEVICES: { on: string; size: Size; quality: Quality; slowdown: number }[] = [
  { on: "low", size: "phone", quality: "low", slowdown: 1 },
  { on: "low, 4 times slower", size: "phone", quality: "low", slowdown: 4 },
  { on: "high", size: "desk", quality: "high", slowdown: 1 },
];

const KINDS: Record<string, RegExp> = {
  script: /\.js$/,
  models: /\.glb$/,
  images: /\.(png|jpe?g|webp|svg)$/,
  sounds: /\.(mp3|ogg)$/,
  other: /./,
};

export async function benchStart(playground: Playground): Promise<Figures[]> {
  const { client, server } = playground;
  await addPlayer(server);
  const blocks = await standstills(playground);

  // Only the last server of a process has rooms, so there can't be a second one for the client that players get.
  const players = await buildClient("players", true);
  renameSync(client, `${client}-kept`);
  renameSync(players, client);
  const rows: Figures[] = [];
  const { url, line } = await SlowLine.open(server.url, SLOW_LINE);
  for (const { on, size, quality, slowdown } of DEVICES) {
    const context = await newDevice(playground, size);
    for (const time of ["first", "second"])
      rows.push({
        "": `${time} visit, slow line, ${on}`,
        ...(await visit(context, `${url}/?q=${quality}`, line, slowdown)),
      });
    await context.close();
  }
  console.table(rows);
  const sizes = [await memory(playground, "low"), await memory(playground, "high")];
  renameSync(client, players);
  renameSync(`${client}-kept`, client);
  return [...blocks, ...sizes];
}

async function addPlayer({ world }: GameServer): Promise<void> {
  const account = world.accounts.add("gezgin", "gezgin@example.org", await hashPassword(PASSWORD));
  world.characters.create(account, "Gezgin", "warrior", "");
}

async function newDevice({ browser }: Playground, size: Size): Promise<BrowserContext> {
  const context = await browser.newContext({ ...SIZES[size], locale: "tr-TR" });
  context.setDefaultTimeout(PATIENCE_MS);
  await context.addInitScript(drawNothing);
  await context.addInitScript(clearNothing);
  return context;
}

async function visit(context: BrowserContext, url: string, { answers }: SlowLine, slowdown: number): Promise<Figures> {
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
  answers.length = 0;
  const start = performance.now();
  await page.goto(url, { waitUntil: "commit" });
  await page.waitForSelector(`#btn-login, ${PLAY}`);
  const signIn = performance.now() - start;
  await signInSlowly(page);
  const before = answers.length;
  const pressed = performance.now();
  await seeWorld(page);
  const seen = performance.now() - pressed;
  const waitedFor = answers.filter((answer) => answer.start >= pressed);
  const after = answers.length;
  await page.close();
  return {
    "sign-in, s": (signIn / 1000).toFixed(1),
    '"Oyna" to world, s': (seen / 1000).toFixed(1),
    "line alone, s": (lineTime(waitedFor, SLOW_LINE) / 1000).toFixed(1),
    "requests before": before,
    "and after": after - before,
    ...sizes(answers),
  };
}

/** Bytes of each kind of file, compressed as they travel. */
function sizes(answers: readonly Answer[]): Figures {
  const bytes = Object.fromEntries(Object.keys(KINDS).map((kind) => [kind, 0]));
  for (const answer of answers) {
    const { pathname } = new URL(answer.path, "http://line");
    bytes[Object.keys(KINDS).find((kind) => KINDS[kind]!.test(pathname))!]! += answer.bytes;
  }
  return Object.fromEntries(Object.entries(bytes).map(([kind, size]) => [kind, megabytes(size)]));
}

/** A device that has signed in before only has to choose a character. */
async function signInSlowly(page: Page): Promise<void> {
  await page.waitForSelector(`#btn-login, ${PLAY}`);
  if (await page.isVisible("#btn-login")) {
    await page.waitForTimeout(TYPING_MS);
    await page.fill("[name=username]", "gezgin");
    await page.fill("[name=password]", PASSWORD);
    await page.click("#btn-login");
    await page.waitForSelector(PLAY);
  }
  await page.waitForTimeout(CHOOSING_MS);
}

async function seeWorld(page: Page): Promise<void> {
  await page.click(PLAY);
  await page.waitForFunction(isWorldSeen);
}

/** Runs in the page. */
function isWorldSeen(): boolean {
  return document.querySelector(".skillbar") !== null && !document.querySelector(".curtain");
}

/** What blocks the main thread on the way into the world, at this machine's speed. */
async function standstills(playground: Playground): Promise<Figures[]> {
  const context = await newDevice(playground, "phone");
  const page = await context.newPage();
  const figures = [
    await standstill(playground, page, "main thread from the opened page to the choice", async () => {
      await page.goto(playground.server.url);
      await signInSlowly(page);
    }),
    await standstill(playground, page, 'main thread from "Oyna" to the seen world', () => seeWorld(page)),
  ];
  await context.close();
  return figures;
}

async function standstill(
  playground: Playground,
  page: Page,
  when: string,
  act: () => Promise<void>,
): Promise<Figures> {
  const devtools = await page.context().newCDPSession(page);
  const { blocks, profile } = await watchBlocks({ page, devtools }, act);
  await devtools.detach();
  const sources = new ClientSources(playground.client);
  console.log(when);
  for (const block of blocks.slice(0, EXPLAINED))
    console.log(`  ${block.ms.toFixed(0).padStart(4)} ms: ${ranIn(block, profile, sources).join(", ")}`);
  return {
    "": when,
    "busy, s": (blocks.reduce((sum, { ms }) => sum + ms, 0) / 1000).toFixed(1),
    "longest block, ms": blocks[0]!.ms.toFixed(0),
    "blocks over 50 ms": blocks.filter(({ ms }) => ms > 50).length,
  };
}

async function memory(playground: Playground, quality: Quality): Promise<Figures> {
  const { browser, server } = playground;
  const page = await UnwatchedPage.open(browser, `${server.url}/?q=${quality}`, [
    drawNothing,
    clearNothing,
    countGraphics,
  ]);
  const isThere = (element: string) => document.querySelector(element) !== null;
  await page.waitUntil(isThere, "#btn-login");
  await wait(TYPING_MS);
  await page.run((password) => {
    document.querySelector<HTMLInputElement>("[name=username]")!.value = "gezgin";
    document.querySelector<HTMLInputElement>("[name=password]")!.value = password;
    document.querySelector<HTMLElement>("#btn-login")!.click();
  }, PASSWORD);
  await page.waitUntil(isThere, PLAY);
  await wait(CHOOSING_MS);
  await page.run((play) => document.querySelector<HTMLElement>(play)!.click(), PLAY);
  await page.waitUntil(isWorldSeen);
  await wait(SETTLED_MS);
  const graphics = await page.run(() => window.graphicsBytes());
  await page.send("HeapProfiler.collectGarbage");
  const process = await largestPage(browser);
  const line = await bytesAnHour(playground);
  await page.close();
  return {
    "": `memory in town, ${quality}`,
    "page's process": megabytes(process),
    textures: megabytes(graphics.textures),
    "drawn into": megabytes(graphics.targets),
    vertices: megabytes(graphics.vertices),
    together: megabytes(process + graphics.textures + graphics.targets + graphics.vertices),
    "line an hour": megabytes(line),
  };
}

/** What the room sends to a player who just stands there, compressed as it travels. */
async function bytesAnHour({ server }: Playground): Promise<number> {
  const { client } = server.world.playerNamed("Gezgin")!;
  const { _socket: socket } = client.ref as unknown as { _socket: Socket };
  const before = socket.bytesWritten;
  await wait(LISTENED_MS);
  return ((socket.bytesWritten - before) * 3_600_000) / LISTENED_MS;
}

/** Bytes of the only page that plays. The browser's own process, which all pages share, is not counted. */
async function largestPage(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send("SystemInfo.getProcessInfo");
  const pages = new Set(processInfo.filter(({ type }) => type === "renderer").map(({ id }) => id));
  const category = "disabled-by-default-memory-infra";
  const events = await trace(session, category, () =>
    session.send("Tracing.requestMemoryDump", { levelOfDetail: "light" }),
  );
  const sizes = events
    .filter(({ pid }) => pages.has(pid))
    .map(({ args }) => Number.parseInt(args.dumps?.process_totals?.private_footprint_bytes ?? "0", 16));
  return Math.max(...sizes);
}
