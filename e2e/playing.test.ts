/** A character's life from the first wolf to the dungeon, as its player and a friend see it. */
import { beforeAll, expect, test } from "vitest";
import { raiseLevel } from "../dev/server/simulation/experience";
import { dropItem } from "../dev/server/simulation/loot";
import { newItem } from "../dev/server/store/bag";
import { trace } from "./bench/blocks";
import { arrive, enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";

const game = playGame();

let hero: Visitor;
let friend: Visitor;
beforeAll(async () => {
  hero = await enterWorld(game, "Avcı", {
    prepare({ mount }) {
      mount.owned = true;
    },
  });
  friend = await enterWorld(game, "Yoldaş");
});

function put({ player }: Visitor, x: number, z: number): void {
  Object.assign(player().state, { x, z });
}

test("the page is left alone while nothing happens", async () => {
  const writtenInEachFrame = await hero.page.evaluate(async () => {
    const FRAMES = 20;
    const FRAME_MS = 50;
    const counts = new Map<string, number>();
    // Each frame takes 50 ms of the page's clock. In slow real frames, what changes once a second would change in each.
    const clocks = [performance, Date].map((clock) => ({ clock, now: clock.now, time: clock.now() }));
    for (const each of clocks) each.clock.now = () => each.time;
    const watcher = new MutationObserver((changes) => {
      const written = changes.map(
        ({ target, attributeName }) => `${attributeName} of ${(target as Element).className}`,
      );
      for (const name of new Set(written)) counts.set(name, (counts.get(name) ?? 0) + 1);
    });
    watcher.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
    for (let frame = 0; frame < FRAMES; frame++) {
      for (const each of clocks) each.time += FRAME_MS;
      await new Promise(requestAnimationFrame);
    }
    watcher.disconnect();
    for (const { clock, now } of clocks) clock.now = now;
    return [...counts].filter(([, count]) => count > FRAMES / 2).map(([name]) => name);
  });
  expect(writtenInEachFrame).toEqual([]);
});

test("a new part of the display has the browser style hardly anything else", async () => {
  const events = await trace(await game.browser.newBrowserCDPSession(), "devtools.timeline", () =>
    hero.page.evaluate(() => {
      void document.body.offsetWidth; // styles earlier changes before the measurement
      console.timeStamp("start");
      const part = document.createElement("i");
      document.querySelector(".hud")!.append(part);
      void part.offsetWidth;
      console.timeStamp("end");
      part.remove();
    }),
  );
  const [start, end] = events.filter(({ name }) => name === "TimeStamp");
  const meanwhile = events.filter(({ pid, ts }) => pid === start!.pid && ts > start!.ts && ts < end!.ts);
  const styled = meanwhile.flatMap(({ args }) => args.elementCount ?? []);
  expect(Math.max(...styled)).toBeLessThan(100);
});

test("keys walk, clicks lead to a place, and each stops the other", async () => {
  const { page, player } = hero;
  const { state, direction } = player();
  const start = { x: state.x, z: state.z };
  await page.keyboard.down("KeyS");
  await until(() => Math.hypot(state.x - start.x, state.z - start.z) > 3);
  await page.keyboard.up("KeyS");
  await until(() => direction.x === 0 && direction.z === 0);

  put(hero, start.x, start.z); // on a busy machine the walk may have led to somebody who would be talked to
  // A place beside the cards of current events. Pressing and releasing in two calls could become a long press.
  await until(async () => {
    await page.mouse.click(700, 300);
    return Math.hypot(state.x - start.x, state.z - start.z) > 1;
  });
  await page.keyboard.press("KeyW", { delay: 300 });
  await until(() => direction.x === 0 && direction.z === 0);
});

test("the right button turns the camera, and the left one strikes meanwhile", async () => {
  const { page, player } = hero;
  const { direction } = player();
  await page.keyboard.down("KeyW");
  await until(() => direction.z > 0.9);
  await page.mouse.move(480, 60);
  await page.mouse.down({ button: "right" });
  await page.mouse.down();
  await until(() => player().attackHeld);
  await page.mouse.move(680, 60, { steps: 5 });
  await until(() => direction.x > 0.7);
  await page.mouse.up();
  await until(() => !player().attackHeld);
  await page.mouse.move(480, 60, { steps: 5 });
  await until(() => direction.z > 0.99);
  await page.mouse.up({ button: "right" });
  await page.keyboard.up("KeyW");
  await until(() => direction.z === 0);
});

test("a wolf falls to blade and skill, leaves its loot, and two players see the hero grow", async () => {
  const { page, player } = hero;
  const { state, character, room, readyAt } = player();
  const prey = [...room.monsters.values()].find(({ state }) => state.type === "wolf" && !state.dead)!;
  character.xp = 159;
  const standBefore = () => put(hero, prey.state.x, prey.state.z - 1.5);
  standBefore();
  put(friend, 0, prey.state.z); // on the road, too far away for the wolves to attack him instead
  await page.waitForSelector(".nametag.monster", { state: "attached" });
  await until(() => page.evaluate(namesAreSeen));
  await page.keyboard.press("Tab");
  await until(async () => {
    standBefore();
    await page.keyboard.press("Digit1");
    return readyAt.has("warrior_cleave");
  });
  await page.keyboard.down("Space");
  await until(() => {
    if (!prey.state.dead) standBefore();
    return character.level === 2;
  });
  await page.keyboard.up("Space");
  dropItem(room, prey.state, newItem("old_bone"), player()); // wolves do not always leave something
  for (const { page } of [hero, friend]) {
    await page.waitForSelector(".nametag:has-text('Avcı'):has-text('Sv.2')", { state: "attached" });
  }

  const { gold } = character;
  const things = () => character.bag.reduce((sum, item) => sum + (item?.qty ?? 0), 0);
  const owned = things();
  await until(async () => {
    const [drop] = room.drops.values();
    if (drop) put(hero, drop.state.x, drop.state.z);
    await page.keyboard.press("KeyE");
    return character.gold > gold || things() > owned;
  });
  expect(state.dead).toBe(false);
});

test("the horse comes when called, and is faster than two legs", async () => {
  const { page, player } = hero;
  const { state, direction } = player();
  put(hero, 0, -60);
  await page.keyboard.press("KeyZ");
  await until(() => state.mounted);
  await page.keyboard.down("KeyW");
  await until(() => state.z > -50);
  await page.keyboard.up("KeyW");
  await until(() => direction.z === 0);
  await page.keyboard.press("KeyZ");
  await until(() => !state.mounted);
});

test("another channel of the same land is another crowd", async () => {
  const { page, player } = friend;
  player().lastFightAt = 0;
  await page.click(".channel-badge");
  await page.click(".ch-row[data-channel='2']");
  await arrive(friend, "ova", 2);
  expect(await page.textContent(".channel-badge")).toBe("CH2");
  expect(player().room.players.size).toBe(1);
  await page.close();
});

test("a gate leads to the next land, where a dungeon waits, and back out of it", async () => {
  const { page, player } = hero;
  raiseLevel(player().character, 25);
  player().character.gold = 100_000;
  player().refresh();
  const gate = player().room.info.gates.find(({ targetName }) => targetName === "Fısıltı Vadisi")!;
  put(hero, gate.x + 1, gate.z - 4);
  await page.waitForSelector(".gate-hint:text('Geç')");
  await page.keyboard.press("KeyE");
  await arrive(hero, "vadi");

  const { x, z } = player().room.info.dungeonGate!;
  put(hero, x, z - 1.5);
  await until(async () => {
    await page.keyboard.press("KeyE");
    return page.isVisible(".dz-enter");
  });
  await page.click(".dz-enter");
  await arrive(hero, "mahzen");

  await page.keyboard.press("Escape");
  await page.click("[data-act=dungeon]");
  await page.click("text=Evet, çık");
  await arrive(hero, "vadi");
});

/** Runs in the page. Reads the pixels right after the draw call: the browser clears them once it has shown them. */
function namesAreSeen(): Promise<boolean> {
  const gl = document.querySelector<HTMLCanvasElement>(".label-picture")!.getContext("webgl2")!;
  document.querySelector(".nametag.self")!.classList.toggle("changed"); // makes the game redraw the names
  return new Promise((seen) => {
    gl.drawArrays = (...order) => {
      Reflect.deleteProperty(gl, "drawArrays");
      gl.drawArrays(...order);
      const { drawingBufferWidth: width, drawingBufferHeight: height } = gl;
      const pixels = new Uint8Array(width * height * 4);
      gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
      seen(pixels.some((part) => part > 0));
    };
  });
}
