/** What a player does first on a new day: take the presents, read the mail, send the character hunting. */
import { beforeAll, expect, test } from "vitest";
import { enterWorld, talk, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";

const game = playGame();

let hero: Visitor;
beforeAll(async () => {
  hero = await enterWorld(game, "Sabahçı");
});

test("today's box can be opened once", async () => {
  const { page, player } = hero;
  const owned = () => player().character.bag.reduce((sum, item) => sum + (item?.itemId === "hp_m" ? item.qty : 0), 0);
  const before = owned();
  await page.locator(".hud-btn[data-btn=calendar][data-badge='1']").waitFor();
  await page.keyboard.press("KeyJ");
  await page.locator(".cal-box.today").click();
  await page.locator(".cal-box.claimedToday").waitFor();
  expect(owned()).toBe(before + 10);
  await page.locator(".calendar .pp-close").click();
});

test("season and achievements open by their keys", async () => {
  const { page } = hero;
  await page.keyboard.press("KeyY");
  await page.locator(".sz-col").first().waitFor();
  await page.locator(".season .pp-close").click();
  await page.keyboard.press("KeyB");
  await page.locator(".ach-row").first().waitFor();
  await page.locator(".achievements .pp-close").click();
});

test("the postbox hands out what came with a letter", async () => {
  const { page, player } = hero;
  const { character, room } = player();
  await talk(hero, room.info.mailbox!, ".mail-win");
  const wealth = () => JSON.stringify([character.gold, character.bag]);
  const before = wealth();
  await page.locator(".ml-row:visible").first().click();
  await page.locator(".ml-actions > .ok").click();
  await until(() => wealth() !== before);
  await page.locator(".mail-win .pp-close").click();
});

test("the server hunts until the player takes the reins again", async () => {
  const { page, player } = hero;
  const { room, state } = player();
  const prey = [...room.state.monsters!.values()].find(({ dead }) => !dead)!;
  Object.assign(state, { x: prey.x + 2, z: prey.z });
  await page.keyboard.press("KeyH");
  await page.locator(".autohunt-btn.active").waitFor();
  await page.locator(".ah-status", { hasText: "Oto Av: açık" }).waitFor();
  await page.keyboard.press("KeyW", { delay: 300 });
  await page.locator(".ah-status.summary").waitFor();
});
