/** A tour of the game in Firefox, which goes its own ways with focus, presses and sliders. */
import type { EventEmitter } from "node:events";
import type { Page } from "puppeteer-core";
import { afterAll, beforeAll, beforeEach, expect, inject, test } from "vitest";
import { raiseLevel } from "../dev/server/simulation/experience";
import { type GameServer, startServer } from "../dev/server/start-server";
import { hashPassword } from "../dev/server/store/passwords";
import { drawNothing, drawSeldom, stayInWindow, until } from "./support/enter-world";
import { type Firefox, launchFirefox } from "./support/firefox";
import { PATIENCE_MS } from "./support/game";

const NAME = "Tilki";

let server: GameServer;
let firefox: Firefox;
let page: Page;
const player = () => server.world.playerNamed(NAME)!;
let asked: string[];

beforeAll(async () => {
  server = await startServer({ port: 0, page: inject("page") });
  firefox = await launchFirefox();
  page = await firefox.browser.newPage();
  page.setDefaultTimeout(PATIENCE_MS);
  for (const script of [drawNothing, drawSeldom, stayInWindow]) await page.evaluateOnNewDocument(script);
});
beforeEach(() => {
  asked = [];
});
afterAll(async () => {
  await firefox?.close();
  await server?.stop();
});

/** The middle of what is shown there, or another part of its width. */
async function placeOf(selector: string, part = 0.5): Promise<{ x: number; y: number }> {
  const element = await page.waitForSelector(selector, { visible: true });
  const { x, y, width, height } = (await element!.boundingBox())!;
  return { x: x + width * part, y: y + height / 2 };
}

async function click(selector: string): Promise<void> {
  const { x, y } = await placeOf(selector);
  await page.mouse.click(x, y);
}

test("whoever signs in stands in the world", async () => {
  const { accounts, characters } = server.world;
  const account = accounts.add("tilki", "tilki@example.org", await hashPassword("uzun-sifre"));
  characters.create(account, NAME, "warrior", "");
  await page.goto(`${server.url}/?q=low`);
  await page.type("[name=username]", "tilki");
  await page.type("[name=password]", "uzun-sifre");
  await click("#btn-login");
  await click(".char-play");
  await page.waitForSelector(".hud:not([hidden]) .skillbar");
  (player().client.ref as EventEmitter).on("message", (data: Buffer) => {
    if (data[0] === 13) asked.push(data.toString("utf8", 2, 2 + (data[1]! & 31)));
  });
  player().protected = true;
});

test("the mouse strikes and turns the camera, and whoever presses Enter meanwhile writes", async () => {
  for (const button of ["left", "right"] as const) {
    await page.mouse.move(480, 60);
    await page.mouse.down({ button });
    if (button === "left") await until(() => player().attackHeld);
    await page.keyboard.press("Enter");
    await page.keyboard.type("ilk", { delay: 20 });
    expect(await page.$eval(".chat-input", (field) => (field as HTMLInputElement).value)).toBe("ilk");
    await page.mouse.up({ button });
    await page.keyboard.press("Enter");
    await until(() => asked.includes("chat"));
    await until(() => !player().attackHeld);
    asked = [];
  }
});

test("a wolf falls to keys", async () => {
  const { room, state } = player();
  const prey = [...room.monsters.values()].find(({ state }) => state.type === "wolf" && !state.dead)!;
  prey.state.hp = 1;
  await page.keyboard.press("Tab");
  await page.keyboard.down(" ");
  await until(() => {
    Object.assign(state, { x: prey.state.x, z: prey.state.z - 1.5 });
    return prey.state.dead;
  });
  await page.keyboard.up(" ");
});

test("sliders are pulled, boxes ticked, and the next key is the game's", async () => {
  await click(".hud-gear");
  const slider = ".options-window input[type=range]";
  const start = await placeOf(slider, 0.2);
  const end = await placeOf(slider, 0.9);
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  await page.mouse.move((start.x + end.x) / 2, end.y, { steps: 5 });
  await page.mouse.move(end.x, end.y, { steps: 5 });
  await page.mouse.up();
  const pulled = await page.$eval(slider, (input) => {
    const { value, min, max } = input as HTMLInputElement;
    return (Number(value) - Number(min)) / (Number(max) - Number(min));
  });
  expect(pulled).toBeGreaterThan(0.8);

  const box = ".options-window input[type=checkbox]";
  const isTicked = () => page.$eval(box, (input) => (input as HTMLInputElement).checked);
  const wasTicked = await isTicked();
  await click(box);
  expect(await isTicked()).toBe(!wasTicked);
  await page.keyboard.down("KeyW");
  await until(() => player().direction.z !== 0 || player().direction.x !== 0);
  await page.keyboard.up("KeyW");
  await until(() => player().direction.z === 0 && player().direction.x === 0);
  await page.keyboard.press("Escape");
  await page.waitForSelector(".options-window", { hidden: true });
});

test("an open list keeps the keys, and gives them back when it has closed", async () => {
  const { market } = player().room.info;
  Object.assign(player().state, { x: market!.x + 1, z: market!.z + 1 });
  await until(async () => {
    await page.keyboard.press("KeyE");
    return page.$(".market:not([hidden])");
  });
  const list = ".mk-category";
  await click(list);
  await until(() => page.$(`${list}:open`));
  await page.keyboard.press("KeyC");
  expect(await page.$(".points-panel.stats:not([hidden])")).toBeNull();
  await page.$eval(list, (element) => (element as HTMLElement).blur()); // its entries are no part of the page
  await page.focus(list);
  await page.keyboard.press("KeyC");
  await page.waitForSelector(".points-panel.stats", { visible: true });
  expect(await page.$eval(list, (element) => (element as HTMLSelectElement).value)).toBe("");
  await page.keyboard.press("KeyC");
  await page.keyboard.press("Escape");
  await page.waitForSelector(".market", { hidden: true });
});

test("a pressed button looks so, and its click counts though news have come meanwhile", async () => {
  const friend = { id: 7, name: "Kurt", cls: "mage", level: 5, online: true, mapName: "" } as const;
  const view = { friends: [friend], blocked: [], requests: [], limit: 50 };
  await page.keyboard.press("KeyO");
  await until(() => asked.includes("social"));
  const remove = ".fr-row [data-act=remove]";
  await until(() => {
    player().send("social", view);
    return page.$(remove);
  });
  const { x, y } = await placeOf(remove);
  await page.mouse.move(x, y);
  const look = () => page.$eval(remove, (button) => getComputedStyle(button).transform);
  const before = await look();
  await page.mouse.down();
  await until(async () => (await look()) !== before);
  player().send("social", { ...view, friends: [{ ...friend, level: 6 }] });
  await new Promise((passed) => setTimeout(passed, 300));
  await page.mouse.up();
  await until(() => asked.includes("friendRemove"));
  await page.keyboard.press("Escape");
});

test("a gate leads to the next land", async () => {
  const gate = player().room.info.gates.find(({ targetName }) => targetName === "Fısıltı Vadisi")!;
  raiseLevel(player().character, 25);
  player().refresh();
  await until(() => {
    Object.assign(player().state, { x: gate.x, z: gate.z - 3.6 });
    return page.$(".gate-hint::-p-text(Geç)");
  });
  await page.keyboard.press("KeyE");
  await until(() => server.world.playerNamed(NAME)?.room.map.id === "vadi");
  await page.waitForSelector(".hud:not([hidden]) .skillbar");
});

test("when its room has closed, the keys lead back", async () => {
  const { room } = player();
  await room.disconnect();
  await page.waitForSelector(".overlay button", { visible: true });
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await until(() => ![undefined, room].includes(server.world.playerNamed(NAME)?.room));
  await page.waitForSelector(".hud:not([hidden]) .skillbar");
});
