/** A phone held upright, by the hand of somebody who has never played before. */
import { expect, test } from "vitest";
import { newItem } from "../dev/server/store/bag";
import { enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";
import { carry, pressSend, spread, tap, write } from "./support/hand";

const game = playGame();

test("a screen enlarged by two fingers would hide the buttons of the world, so the page keeps its size", async () => {
  const page = await game.open("upright", "?q=low");
  await page.locator("[name=username]").waitFor();
  await spread(page, { x: 195, y: 300 });
  expect(await page.evaluate(() => visualViewport!.scale)).toBe(1);
  await page.context().close();
});

let hero: Visitor;
test('"Al / Konuş" opens a window and presses nothing in it', async () => {
  hero = await enterWorld(game, "Acemi", { size: "upright" });
  const { page, player } = hero;
  const { questNpc } = player().room.info;
  Object.assign(player().state, { x: questNpc!.x + 1, z: questNpc!.z + 1 });
  const dialog = page.locator(".quest-dialog:visible");
  await until(async () => {
    await tap(page, page.locator(".tc-interact"));
    return dialog.isVisible();
  });
  expect(await dialog.innerText()).toContain("Kabul et");
  await tap(page, dialog.locator(".dialog-no"));
  await dialog.waitFor({ state: "hidden" });
});

test("the chat opens at its newest line", async () => {
  const { page, player } = hero;
  for (let i = 1; i <= 30; i++) player().send("whisper", { dir: "in", name: "Can", text: `${i}. söz` });
  await page.locator(".chat-line", { hasText: "30. söz" }).waitFor({ state: "attached" });
  await tap(page, page.locator(".tc-chat"));
  const isAtEnd = () => {
    const { clientHeight, scrollHeight, scrollTop } = document.querySelector(".chat-log")!;
    return clientHeight > 0 && scrollHeight - scrollTop - clientHeight < 1;
  };
  await page.waitForFunction(isAtEnd, undefined, { timeout: 20_000 });
  await tap(page, page.locator(".tc-chat"));
});

test("the send key of a phone's keyboard sends the word that is still being written", async () => {
  const { page } = hero;
  await tap(page, page.locator(".tc-chat"));
  await tap(page, page.locator(".chat-input"));
  await write(page, "merhaba");
  await pressSend(page);
  await page.locator(".chat-line.player", { hasText: "merhaba" }).waitFor({ timeout: 20_000 });
  expect(await page.locator(".chat-input").inputValue()).toBe("");
});

test("beside the depot, too, the bin is in reach of an item", async () => {
  const { page } = await enterWorld(game, "Depocu", {
    size: "upright",
    prepare(character) {
      character.place = { ...character.place, x: 7, z: -11 };
      character.bag[0] = newItem("armor_l10");
    },
  });
  await tap(page, page.locator(".tc-interact"));
  await page.locator(".storage-win").waitFor({ timeout: 20_000 });
  await carry(page, page.locator(".inv-grid [data-index='0']"), page.locator(".inv-trash"));
  await page.locator(".dialog", { hasText: "yok edilsin mi?" }).waitFor({ timeout: 20_000 });
});

test('"Yemle" stays under the finger when a pet rises for the first time', async () => {
  const { page, player } = hero;
  const { bag, pets } = player().character;
  pets.list.push({ uid: "chick", species: "civciv", name: "Civciv", level: 1, xp: 0, gear: {} });
  bag[5] = newItem("pet_food", 3);
  player().changed();
  await page.keyboard.press("KeyP");
  const feed = page.locator(".pet-feed:enabled");
  const place = () => feed.evaluate((button: HTMLElement) => button.offsetTop);
  const before = await place();
  await tap(page, feed);
  await page.locator(".pet-level", { hasText: "Sv. 2" }).waitFor();
  expect(await place()).toBe(before);
});
