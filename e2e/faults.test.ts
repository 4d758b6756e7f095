/** What can go wrong between the player and the game: the way back is short, and nothing stays stuck. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { enterMap } from "../dev/server/features/travelling";
import { ClientErrors } from "../dev/server/http/client-errors";
import { newItem } from "../dev/server/store/bag";
import { arrive, enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";
import { Line } from "./support/line";
import { fallAsleep, passTime, wakeUp } from "./support/sleep";

const NAME = "Dayanıklı";
const game = playGame();

let line: Line;
let hero: Visitor;
let page: Page;
beforeAll(async () => {
  line = await Line.to(game.server.url);
  hero = await enterWorld(game, NAME, { url: line.url });
  page = hero.page;
});
afterAll(() => line?.close());

const isStanding = () => {
  const { direction, attackHeld } = hero.player();
  return direction.x === 0 && direction.z === 0 && !attackHeld;
};
const overlay = (title: string) => page.waitForSelector(`.overlay:has-text("${title}")`);
const comeBack = () => page.click("text=Yeniden bağlan");

test("after a break of seconds the keys still count, and what was said is heard once", async () => {
  const { state } = hero.player();
  await page.keyboard.down("KeyS");
  await until(() => !isStanding());
  await page.waitForTimeout(3000); // a connection that breaks sooner isn't restored
  line.cut();
  await page.waitForSelector(".reconnect-banner");
  for (let press = 0; press < 6; press++) await page.keyboard.press("KeyD", { delay: 80 });
  await page.keyboard.press("Enter");
  await page.keyboard.type("Buradayım");
  await page.keyboard.press("Enter"); // can't be sent yet, so the words stay in the field
  line.mend();
  await page.waitForSelector(".reconnect-banner", { state: "hidden" });
  await page.keyboard.press("Enter");
  await page.keyboard.up("KeyS");
  const { z } = state;
  await page.keyboard.down("KeyS");
  await until(() => state.z < z - 2);
  await page.keyboard.up("KeyS");
  await until(isStanding);
  const heard = page.locator(".chat-log :text('Buradayım')");
  await until(() => heard.count());
  expect(await heard.count()).toBe(1);
});

test("a fight ends at the border of the map", async () => {
  await page.keyboard.down("Space");
  await page.keyboard.down("KeyW");
  await until(() => hero.player().attackHeld && !isStanding());
  enterMap(hero.player(), "vadi");
  await arrive(hero, "vadi");
  expect(isStanding()).toBe(true);
  await page.keyboard.up("Space");
  await page.keyboard.up("KeyW");
});

test("a tab that sleeps for ten minutes stands still, and wakes where the character is", async () => {
  const { state } = hero.player();
  await page.keyboard.down("KeyS");
  await until(() => !isStanding());
  await page.evaluate(fallAsleep);
  await until(isStanding);
  Object.assign(state, { x: 0, z: -60 }); // nothing stands in the way there
  for (let blow = 0; blow < 300; blow++) hero.player().send("heal", { targetId: hero.player().id, amount: 5 });
  await page.evaluate(passTime, 600_000);
  await page.evaluate(wakeUp);
  await page.keyboard.up("KeyS");
  const { x, z } = state;
  await page.keyboard.press("KeyW", { delay: 400 });
  await until(() => isStanding() && state.z > z);
  expect(state.x).toBeCloseTo(x, 0);
});

test("when the line stays dead, the player is told, and is back with one press", async () => {
  await page.evaluate(hurry);
  line.cut();
  await overlay("Bağlantı koptu");
  line.mend();
  await comeBack();
  await arrive(hero, "vadi");
});

test("a closed room is left the same way", async () => {
  await hero.player().room.disconnect();
  await overlay("Bağlantı koptu");
  await comeBack();
  await arrive(hero, "vadi");
});

test("the newest tab plays, and the other one says why it does not", async () => {
  const id = hero.player().id;
  const second = await enterWorld(game, NAME);
  await overlay("Bağlantı kesildi");
  expect(await page.textContent(".overlay")).toContain("başka bir yerden");
  expect(hero.player().id).not.toBe(id);
  await second.page.close();
  await comeBack();
  await arrive(hero, "vadi");
});

test("lost graphics come back lighter, and lost again they end the stay in the world", async () => {
  await page.evaluate(loseGraphics);
  await page.waitForSelector(".boot-error");
  await page.waitForSelector(".boot-error", { state: "detached" });
  await arrive(hero, "vadi");
  await page.evaluate(loseGraphics);
  await page.waitForSelector(".boot-error:has-text('yine koptu')");
  const { reports } = game.server.world.part(ClientErrors);
  await until(() => reports.length === 2);
  reports.length = 0;
  await until(() => !game.server.world.playerNamed(NAME));
});

test("what a browser refuses costs the player nothing else", async () => {
  const { page, player } = await enterWorld(game, "Tutumlu", { refuse: refuseMuch });
  await page.locator(".frame-name", { hasText: "Tutumlu" }).waitFor();
  await page.keyboard.press("KeyI");
  const found = newItem("sword_l10");
  player().character.bag[5] = found;
  player().changed();
  await page.locator(`.inv-grid [data-uid="${found.uid}"]`).waitFor();
  await page.waitForFunction(namesAreSeen);
});

// These run in the page.

function namesAreSeen(): boolean {
  const names = document.querySelector<HTMLCanvasElement>(".label-picture")!;
  const { data } = names.getContext("2d")!.getImageData(0, 0, names.width, names.height);
  return data.some((part) => part > 0);
}

/** Refuses a second WebGL canvas, and messages between tabs. */
function refuseMuch(): void {
  const { getContext } = HTMLCanvasElement.prototype;
  HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, ...kind: unknown[]) {
    return this.id === "game" || kind[0] === "2d" ? getContext.apply(this, kind as [string]) : null;
  } as typeof getContext;
  window.BroadcastChannel = class {
    constructor() {
      throw new DOMException("The operation is insecure.", "SecurityError");
    }
  } as unknown as typeof BroadcastChannel;
}

/** Every timeout of the page takes a twentieth of its time. */
function hurry(): void {
  const wait = window.setTimeout.bind(window) as (act: TimerHandler, ms?: number) => number;
  window.setTimeout = ((act: TimerHandler, ms = 0) => wait(act, ms / 20)) as typeof window.setTimeout;
}

function loseGraphics(): void {
  const canvas = document.querySelector("canvas")!;
  canvas.getContext("webgl2")!.getExtension("WEBGL_lose_context")!.loseContext();
}
