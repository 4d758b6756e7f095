/** Puts a character into the world, without the way through the sign-in. */
import type { Page } from "playwright-core";
import { vi } from "vitest";
import type { ClassId, Point } from "#shared/protocol/words";
import type { Player } from "../../dev/server/room/player";
import type { Account } from "../../dev/server/store/accounts";
import type { Character } from "../../dev/server/store/character";
import { hashPassword } from "../../dev/server/store/passwords";
import { type Game, PATIENCE_MS, type Size } from "./game";

export interface Visit {
  cls?: ClassId;
  size?: Size;
  /** Low draws much quicker here; desks begin with high. */
  quality?: "low" | "high";
  /** Address of the page, if it doesn't connect to the server directly. */
  url?: string;
  /** Runs in the page before the game: takes away what some browsers refuse. */
  refuse?(): void;
  /** What the character owns or where it stands when it arrives. */
  prepare?(character: Character): void;
}

export interface Visitor {
  page: Page;
  /** Returns a new object after each change of the map. */
  player(): Player;
}

/** Signs a character in, a new one unless there is one of this name, and waits until it stands in the world. */
export async function enterWorld(game: Game, name: string, visit: Visit = {}): Promise<Visitor> {
  const { world, url } = game.server;
  const known = world.characters.byName(name);
  const character = known ?? world.characters.create(await newAccount(game, name), name, visit.cls ?? "warrior", "");
  visit.prepare?.(character);
  const token = world.sessions.open({ account: character.account, device: null });

  const page = await game.open(
    visit.size ?? "small",
    `${visit.url ?? url}/?q=${visit.quality ?? "low"}`,
    async (page) => {
      await page.addInitScript(drawNothing);
      await page.addInitScript(drawSeldom);
      await page.addInitScript(stayInWindow);
      await page.addInitScript(signIn, token);
      if (visit.refuse) await page.addInitScript(visit.refuse);
    },
  );
  const visitor = { page, player: () => world.playerNamed(name)! };
  await inWorld(visitor);
  return visitor;
}

async function newAccount({ server }: Game, name: string): Promise<Account> {
  return server.world.accounts.add(name, `${name}@example.org`, await hashPassword("long enough"));
}

async function inWorld({ page, player }: Visitor): Promise<void> {
  await page.waitForFunction(hasArrived);
  player().protected = true; // a busy machine leaves it standing among monsters for long
}

/**
 * Runs in the page: true once the display is shown, because then the game reacts to keys. True only once for each page:
 * at a change of the map, the old page is still there for a moment, and looks the same.
 */
function hasArrived(): boolean {
  const display = document.querySelector<HTMLElement>(".hud:not([hidden], [data-known])");
  if (display) display.dataset.known = "";
  document.querySelector(".curtain")?.classList.add("lifting"); // a busy machine would draw for long until it goes
  return display !== null;
}

/** Waits for the end of a journey, which loads the page anew. */
export async function arrive(visitor: Visitor, mapId: string, channel?: number): Promise<void> {
  await until(() => {
    const room = (visitor.player() as Player | undefined)?.room;
    return room?.map.id === mapId && (channel === undefined || room.channel === channel);
  });
  await inWorld(visitor);
}

/** Stands beside somebody and talks until the window opens: the page does not know the new place at once. */
export async function talk({ page, player }: Visitor, place: Readonly<Point>, opened: string): Promise<void> {
  Object.assign(player().state, { x: place.x + 1, z: place.z + 1 });
  await until(async () => {
    await page.keyboard.press("KeyE");
    return page.isVisible(`${opened}:visible`);
  });
}

export function until<T>(
  reached: () => T | Promise<T>,
): Promise<Exclude<Awaited<T>, false | null | undefined | 0 | "">> {
  return vi.waitUntil(reached, PATIENCE_MS) as never;
}

/** Runs in the page before anything else. Signs in only on the tab's first page. */
function signIn(token: string): void {
  if (sessionStorage.length === 0) sessionStorage.setItem("mmo_token", token);
}

/**
 * Runs in the page before anything else. Draw calls are made, but with no triangles: without a GPU they take seconds a
 * frame. Once the page has the global `drawsAll`, everything is drawn. Names always are, and so are rectangles: the
 * engine uses one at its start to paint the texture that lights all bodies, and never repeats it.
 */
export function drawNothing(): void {
  const gl = WebGL2RenderingContext.prototype;
  const { drawArrays, drawElements, drawArraysInstanced, drawElementsInstanced } = gl;
  const drawn = (count: number) => ("drawsAll" in globalThis ? count : 0);
  const RECTANGLE = 6;
  gl.drawArrays = function (mode, first, count) {
    const names = (this.canvas as HTMLCanvasElement).classList.contains("label-picture");
    drawArrays.call(this, mode, first, names ? count : drawn(count));
  };
  gl.drawElements = function (mode, count, type, offset) {
    drawElements.call(this, mode, count === RECTANGLE ? count : drawn(count), type, offset);
  };
  gl.drawArraysInstanced = function (mode, first, count, instances) {
    drawArraysInstanced.call(this, mode, first, drawn(count), instances);
  };
  gl.drawElementsInstanced = function (mode, count, type, offset, instances) {
    drawElementsInstanced.call(this, mode, drawn(count), type, offset, instances);
  };
}

/**
 * Runs in the page as well: headless browsers don't leave full screen at Escape, and until then the game ignores the
 * key.
 */
export function stayInWindow(): void {
  Object.defineProperty(document, "fullscreenEnabled", { value: false });
}

/** Runs in the page as well: a few frames a second are enough to play by. */
export function drawSeldom(): void {
  window.requestAnimationFrame = (draw) => window.setTimeout(() => draw(performance.now()), 50);
}
