/**
 * A game to measure: the server in this process, the client built with its names kept, and one player in a browser.
 * Everything is measured from outside, so the client has no code for it.
 */

import { matchMaker } from "@colyseus/core";
import type { Browser, CDPSession, Page } from "playwright-core";
import { build } from "vite";
import type { Point, Quality } from "#shared/protocol/words";
import { mapOf } from "../../dev/server/content/maps/maps";
import type { Player } from "../../dev/server/room/player";
import { type GameServer, startServer } from "../../dev/server/start-server";
import type { Place } from "../../dev/server/store/character";
import { DungeonRuns } from "../../dev/server/store/dungeon-runs";
import { hashPassword } from "../../dev/server/store/passwords";
import { tempFolder } from "../../dev/temp-folder";
import { drawNothing } from "../support/enter-world";
import { findChromium } from "../support/find-chromium";
import { launchBrowser } from "../support/game";

const PATIENCE_MS = 180_000;
/** Longest time that a frame may take: with a crowd in it, on a busy machine without a GPU. */
const SLOWEST_FRAME_MS = 2000;
/** Few pixels: the scene isn't drawn, but the browser still paints the interface around it. */
const SCREEN = { viewport: { width: 960, height: 540 }, deviceScaleFactor: 0.5 };

export interface PageCounts {
  frames: number;
  drawCalls: number;
}

export interface Visit {
  quality: Quality;
  /** Id of the dungeon to start in; without one, the player starts in the town of the first map. */
  dungeon?: string;
  /** How much faster the page's clock runs; 1 when absent. */
  haste?: number;
  /** Nothing is drawn at all: much faster, where only the page's memory matters. */
  blind?: boolean;
}

export interface PlayedGame {
  page: Page;
  devtools: CDPSession;
  player: Player;
  counts(): Promise<PageCounts>;
  waitFrames(count: number): Promise<void>;
  close(): Promise<void>;
}

export async function buildClient(name: string, minify: boolean): Promise<string> {
  const outDir = tempFolder(name);
  await build({ logLevel: "error", build: { outDir, emptyOutDir: true, ...(!minify && { minify }) } });
  return outDir;
}

export class Playground {
  private visitors = 0;

  private constructor(
    readonly server: GameServer,
    readonly browser: Browser,
    /** Folder of the built client. */
    readonly client: string,
  ) {}

  static async open(): Promise<Playground> {
    const client = await buildClient("named", false);
    const server = await startServer({ port: 0, page: client });
    return new Playground(server, await launchBrowser(findChromium()), client);
  }

  async enter(visit: Visit): Promise<PlayedGame> {
    const { world, url } = this.server;
    const name = `Gezgin${++this.visitors}`;
    const account = world.accounts.add(name, `${name}@example.org`, await hashPassword("uzun-sifre"));
    const character = world.characters.create(account, name, "warrior", "");
    if (visit.dungeon) character.dungeon = await this.openDungeon(visit.dungeon);
    const token = world.sessions.open({ account, device: null });

    const context = await this.browser.newContext({ ...SCREEN, locale: "tr-TR" });
    const page = await context.newPage();
    page.on("pageerror", (error) => console.error("Page error:", error));
    await page.addInitScript(drawNothing);
    await page.addInitScript(clearNothing);
    await page.addInitScript(countFrames);
    if (visit.blind) await page.addInitScript(drawNothingAtAll);
    if (visit.haste) await page.addInitScript(hurry, visit.haste);
    await page.addInitScript((value) => sessionStorage.setItem("mmo_token", value), token);
    await page.goto(`${url}/?q=${visit.quality}`);
    await page.waitForSelector(".skillbar", { timeout: PATIENCE_MS, state: "attached" });
    const player = world.playerNamed(name)!;
    player.protected = true;
    const counts = () => page.evaluate(() => ({ ...window.benchCounts }));
    const game: PlayedGame = {
      page,
      devtools: await context.newCDPSession(page),
      player,
      counts,
      async waitFrames(count) {
        const until = (await counts()).frames + count;
        await page.waitForFunction((last) => window.benchCounts.frames >= last, until, {
          timeout: PATIENCE_MS + count * SLOWEST_FRAME_MS,
          polling: 100,
        });
      },
      close: () => context.close(),
    };
    return game;
  }

  async close(): Promise<void> {
    await this.browser.close();
    await this.server.stop();
  }

  private async openDungeon(mapId: string): Promise<{ roomId: string; mapId: string }> {
    const run = this.server.world
      .part(DungeonRuns)
      .plan({ dungeonId: mapId, minutes: 60, cooldownMinutes: 0, entryFee: 0, expected: new Set() });
    const { roomId } = await matchMaker.createRoom("dungeon", { mapId, run });
    return { roomId, mapId };
  }
}

/** The first camp of normal monsters. */
export function fieldOf(mapId: Place["mapId"]): Point {
  const { x, z } = mapOf(mapId).camps[0]!;
  return { x, z };
}

declare global {
  interface Window {
    benchCounts: PageCounts;
  }
}

/** Runs in the page, before anything else. */
function countFrames(): void {
  const counts: PageCounts = { frames: 0, drawCalls: 0 };
  window.benchCounts = counts;
  const nextFrame = window.requestAnimationFrame.bind(window);
  let lastAt = 0;
  window.requestAnimationFrame = (draw) =>
    nextFrame((at) => {
      if (at !== lastAt) counts.frames++;
      lastAt = at;
      draw(at);
    });
  const gl = WebGL2RenderingContext.prototype as unknown as Record<string, (...values: unknown[]) => void>;
  for (const name of ["drawArrays", "drawElements", "drawArraysInstanced", "drawElementsInstanced"]) {
    const draw = gl[name]!;
    gl[name] = function (this: unknown, ...values) {
      counts.drawCalls++;
      draw.apply(this, values);
    };
  }
}

/**
 * Runs in the page as well: without a GPU, clearing and copying take so long that they would hide what the page costs.
 */
export function clearNothing(): void {
  const gl = WebGL2RenderingContext.prototype;
  gl.clear = gl.clearBufferfv = gl.clearBufferfi = gl.blitFramebuffer = () => {};
  const { generateMipmap } = gl;
  gl.generateMipmap = function (target) {
    if (target === this.TEXTURE_CUBE_MAP) generateMipmap.call(this, target); // the sky's light is drawn into these
  };
}

/** Runs in the page as well: WebGL still answers questions, but does nothing that the engine orders. */
function drawNothingAtAll(): void {
  const gl = WebGL2RenderingContext.prototype as unknown as Record<string, unknown>;
  const orders =
    /^(bind|blend|buffer|clear|color|compressed|copy|cull|delete|depth|disable|draw|enable|generate|hint|invalidate|line|pixel|polygon|renderbuffer|sampler|scissor|stencil|tex|uniform|vertexAttrib|viewport)/;
  for (const name of Object.getOwnPropertyNames(gl)) {
    if (orders.test(name) && typeof Object.getOwnPropertyDescriptor(gl, name)?.value === "function")
      gl[name] = () => {};
  }
  gl.checkFramebufferStatus = () => WebGL2RenderingContext.FRAMEBUFFER_COMPLETE;
  addEventListener("DOMContentLoaded", () => {
    document.documentElement.style.visibility = "hidden";
  });
}

/** Runs in the page as well: speeds up the clock of its frames, not that of the server. */
function hurry(haste: number): void {
  const now = performance.now.bind(performance);
  performance.now = () => now() * haste;
  const nextFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (draw) => nextFrame((at) => draw(at * haste));
}
