/** Whose keys are they? The game's, whatever lies open, and whatever comes up in the middle of a fight. */
import type { EventEmitter } from "node:events";
import type { Locator } from "playwright-core";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { dropItem } from "../dev/server/simulation/loot";
import { newItem, putIntoBag } from "../dev/server/store/bag";
import { enterWorld, talk, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";
import { pressOn } from "./support/press-on";

const game = playGame();

/** What fighting, walking and looking send by themselves. */
const HARMLESS = /^(move|attack|chat|hintSeen|guild|social|rankings|marketSearch|\w+(View|Mine))$/;

let hero: Visitor;
let asked: string[];
beforeAll(async () => {
  hero = await enterWorld(game, "Kılıç", {
    prepare(character) {
      character.gold = 50_000;
      character.statPoints = character.skillPoints = 5;
      putIntoBag(character, newItem("hp_s", 5));
    },
  });
  const { client } = hero.player();
  (client.ref as EventEmitter).on("message", (data: Buffer) => asked.push(messageType(data)));
});
beforeEach(() => {
  asked = [];
});

/** A message is a byte for its kind, its type as a short text, and its payload. */
function messageType(data: Buffer): string {
  return data[0] === 13 ? data.toString("utf8", 2, 2 + (data[1]! & 31)) : "";
}

const unmeant = () => asked.filter((type) => type !== "" && !HARMLESS.test(type));
const openWindows = () => hero.page.locator(":is(.game-window, .points-panel, .big-map):visible");

/** Chooses, strikes, walks and chats as if nothing lay open. */
async function fight(hasTarget: boolean): Promise<void> {
  const { page, player } = hero;
  const { direction } = player();
  await until(async () => {
    await page.keyboard.press("Tab");
    await page.keyboard.press("Tab");
    return !hasTarget || page.isVisible(".target-frame"); // the page does not know the new place at once
  });
  await page.keyboard.down("Space");
  await until(() => player().attackHeld);
  await page.keyboard.up("Space");
  await until(() => !player().attackHeld);
  await page.keyboard.down("KeyW");
  await until(() => direction.x !== 0 || direction.z !== 0);
  await page.keyboard.up("KeyW");
  await until(() => direction.x === 0 && direction.z === 0);
  await page.keyboard.press("Enter");
  await page.keyboard.type("sa");
  await page.keyboard.press("Enter");
  await until(() => asked.includes("chat"));
}

/** On a busy machine the fight leads so far away that the talk has ended by itself. */
async function endTalk(window: Locator): Promise<void> {
  if (await window.isVisible()) await hero.page.keyboard.press("Escape");
  await window.waitFor({ state: "hidden" });
}

function standBeforeWolf(): void {
  const { room, state } = hero.player();
  const prey = [...room.monsters.values()].find(({ state }) => state.type === "wolf" && !state.dead)!;
  prey.state.hp = prey.state.maxHp;
  Object.assign(state, { x: prey.state.x, z: prey.state.z - 1.5 });
}

test.each([
  "KeyC character",
  "KeyK skills",
  "KeyI bag",
  "KeyP pets",
  "KeyG guild",
  "KeyO friends",
  "KeyL quests",
  "KeyR rankings",
  "KeyN shop",
  "KeyJ calendar",
  "KeyY season",
  "KeyB achievements",
  "KeyU recipes",
])("the fight goes on beside an open window: %s", async (name) => {
  const { page } = hero;
  standBeforeWolf();
  await page.keyboard.press(name.split(" ")[0]!);
  await openWindows().first().waitFor();
  await fight(true);
  expect(unmeant()).toEqual([]);
  expect(await openWindows().count()).toBe(1);
  await page.keyboard.press("Escape");
  await until(async () => (await openWindows().count()) === 0);
  expect(await page.locator(".target-frame").isVisible()).toBe(true); // one Escape closes only the window
});

test.each(["left", "right"] as const)("whoever strikes or turns the camera can write: %s button", async (button) => {
  const { page } = hero;
  await page.mouse.move(480, 60);
  await page.mouse.down({ button });
  await page.keyboard.press("Enter");
  await page.keyboard.type("ilk");
  expect(await page.inputValue(".chat-input")).toBe("ilk");
  await page.mouse.up({ button });
  await page.keyboard.press("Enter");
  await until(() => asked.includes("chat"));
  expect(unmeant()).toEqual([]);
});

test("whoever writes can turn the camera meanwhile", async () => {
  const { page } = hero;
  await page.keyboard.press("Enter");
  await page.keyboard.type("satılık ");
  await page.mouse.move(480, 60);
  await page.mouse.down({ button: "right" });
  await page.mouse.move(520, 70, { steps: 3 });
  await page.mouse.up({ button: "right" });
  await page.keyboard.type("50 altın");
  expect(await page.inputValue(".chat-input")).toBe("satılık 50 altın");
  await page.keyboard.press("Enter");
});

test("the mouse's thumb leads nobody out of the fight", async () => {
  const { page } = hero;
  await page.keyboard.press("Tab");
  await page.evaluate(() => {
    document.body.dataset.stays = "";
    history.back();
  });
  await page.waitForFunction(() => history.state?.inWorld);
  expect(await page.locator("[data-stays] .hud").isVisible()).toBe(true);
});

test("the key takes the loot that it promises, not the ore beside it", async () => {
  const { page, player } = hero;
  const { room, state } = player();
  const { x, z } = room.freePlace({ x: 0, z: -60 });
  Object.assign(state, { x, z });
  player().send("veins", { now: Date.now(), list: [{ id: "vein", x, z, readyAt: 0 }] });
  dropItem(room, state, newItem("old_bone"), player());
  await page.locator(".hud", { hasText: "[E] Al:" }).waitFor();
  asked = [];
  await page.keyboard.press("KeyE");
  await until(() => asked.includes("pickup"));
  expect(asked).not.toContain("mineStart");
});

test("the teleporter sends nobody away who strikes beside it", async () => {
  const { room } = hero.player();
  await talk(hero, room.info.teleporter, ".teleport");
  asked = [];
  await fight(false);
  expect(unmeant()).toEqual([]);
  expect(hero.player().room).toBe(room);
  await endTalk(hero.page.locator(".teleport"));
});

test("what was written in keeps no key once its window has closed", async () => {
  const { page, player } = hero;
  await talk(hero, player().room.info.market!, ".market");
  await page.locator(".mk-text").fill("kılıç");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Escape");
  await page.locator(".market").waitFor({ state: "hidden" });
  await talk(hero, player().room.info.market!, ".market");
  await page.locator(".mk-category").click();
  await page.keyboard.press("Escape"); // closes only the list
  expect(await page.isVisible(".market")).toBe(true);
  await fight(false);
  expect(await page.locator(".mk-text").inputValue()).toBe("kılıç");
  expect(await page.locator(".mk-category").inputValue()).toBe("");
  await endTalk(page.locator(".market"));
});

test("a question that comes in the middle of a fight is answered only when it is meant", async () => {
  const { page, player } = hero;
  const question = page.locator(".dialog", { hasText: "zindanına götürüyor" });
  const ask = async () => {
    asked = [];
    player().send("dungeonPrompt", { leader: "Ayşe", name: "Mahzen", ms: 600_000, fee: 25_000 });
    await question.waitFor();
  };
  standBeforeWolf();
  await ask();
  await fight(true);
  expect(unmeant()).toEqual([]);

  const yes = (await question.locator(".dialog-yes").boundingBox())!;
  await page.waitForTimeout(600); // an Escape right after the question is meant for something else
  await page.keyboard.press("Escape");
  await until(() => asked.includes("dungeonAnswer"));
  await question.waitFor({ state: "hidden" });

  // Clicks on and on at a monster, just where the answer comes up.
  const stop = await pressOn(page, { x: yes.x + yes.width / 2, y: yes.y + yes.height / 2 }, "mouse");
  await ask();
  await page.waitForTimeout(1500);
  expect(await question.isVisible()).toBe(true);
  await stop();
  expect(unmeant()).toEqual([]);
  await page.waitForTimeout(600); // a click without a pause is still one of the fight
  await question.locator(".dialog-yes").click({ delay: 20 });
  await until(() => asked.includes("dungeonAnswer"));
});
