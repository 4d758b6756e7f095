/** Gold and goods change hands: at the market, in the depot, at the crafter, on the wheel, and between two players. */
import { beforeAll, expect, test } from "vitest";
import { newItem, putIntoBag } from "../dev/server/store/bag";
import { enter } from "../dev/server/test-player";
import { enterWorld, talk, until, type Visitor } from "./support/enter-world";
import { playGame, screenshot } from "./support/game";

const game = playGame();

let hero: Visitor;
beforeAll(async () => {
  hero = await enterWorld(game, "Tüccar", {
    size: "laptop",
    prepare(character) {
      character.gold = 50_000;
      putIntoBag(character, newItem("healing_herb", 6));
      putIntoBag(character, newItem("bear_claw", 20));
    },
  });
});

const owned = (itemId: string): number =>
  hero.player().character.bag.reduce((sum, item) => sum + (item?.itemId === itemId ? item.qty : 0), 0);

test("a listing of somebody else is bought once, an own one is put up for its fee", async () => {
  const { page, player } = hero;
  const { character, room } = player();
  await talk(hero, room.info.market!, ".market");
  await page.locator(".mk-text").fill("demir cev");
  await page.keyboard.press("Enter");
  await page.locator(".mk-pager", { hasText: "1 ilan" }).waitFor();
  const { gold } = character;
  await page.locator(".page-buy .mk-act").click();
  await page.locator(".dialog-yes").dblclick();
  await until(() => owned("iron_ore") > 0);
  expect(character.gold).toBeLessThan(gold);
  await screenshot(page, "market");

  await page.locator(".market .tab-sell").click();
  const claws = character.bag.findIndex((item) => item?.itemId === "bear_claw");
  await page.locator(".inv-grid > .item-slot").nth(claws).click({ button: "right" });
  await page.locator(".mk-pick-name", { hasText: "x20" }).waitFor();
  await page.locator(".mk-price").fill("1.000");
  await page.locator(".mk-list").click();
  await page.locator(".dialog-yes").click();
  await page.locator(".mk-mine .mk-row", { hasText: "1.000 altın" }).waitFor();
  expect(owned("bear_claw")).toBe(0);
});

test("the depot takes an item and gives it back", async () => {
  const { page, player } = hero;
  await talk(hero, player().room.info.storage!, ".storage-win");
  const herbs = player().character.bag.findIndex((item) => item?.itemId === "healing_herb");
  await page.locator(".inv-grid > .item-slot").nth(herbs).dblclick();
  await until(() => owned("healing_herb") === 0);
  await page.locator(".st-slot.filled").first().click();
  await until(() => owned("healing_herb") === 6);
});

test("the crafter makes potions of herbs, as often as he is asked", async () => {
  const { page, player } = hero;
  await talk(hero, player().room.info.crafter!, ".crafting");
  const potions = owned("hp_s");
  await page.locator(".craft-row[data-recipe=hp_s] .craft-btn").dblclick({ delay: 30 });
  await until(() => owned("hp_s") > potions);
  await page.locator(".craft-row[data-recipe=hp_s]", { hasText: "3/3" }).waitFor();
  expect(owned("hp_s")).toBe(potions + 5);
});

test("a button counts though the bag changes under the finger", async () => {
  const { page, player } = hero;
  const potions = owned("hp_s");
  const craft = page.locator(".craft-row[data-recipe=hp_s] .craft-btn");
  await craft.hover();
  await page.mouse.down();
  putIntoBag(player().character, newItem("healing_herb", 3));
  player().changed();
  // Messages keep their order: once the page shows this one, it has the new bag, too.
  player().send("socialEvent", { kind: "notice", text: "Çantan değişti" });
  await page.waitForSelector(".chat-log :text('Çantan değişti')", { state: "attached" });
  await page.mouse.up();
  await until(() => owned("hp_s") === potions + 5);
  await page.locator(".crafting .pp-close").click();
});

test("the wheel takes the price of one spin and shows the prize", async () => {
  const { page } = hero;
  await page.keyboard.press("KeyN");
  await page.locator(".ps-tab-extra").click();
  await page.locator(".wh-btn.free:enabled").click();
  await page.locator(".wh-reveal .wh-card").waitFor();
  await screenshot(page, "wheel");
  await page.locator(".wh-ok").click();
  await page.locator(".premium-shop .pp-close").click();
});

test("a request that slips into the place of another ignores clicks once more", async () => {
  const { page, player } = hero;
  for (const [id, name] of ["Ayşe", "Bora"].entries())
    player().send("tradeEvent", { kind: "request", id, name, ms: 60_000 });
  const upper = page.locator(".trade-request", { hasText: "Bora" });
  const pause = () => upper.locator(".ignores-clicks").evaluate((buttons) => getComputedStyle(buttons).animationName);
  const first = await pause();
  await page.locator(".trade-request", { hasText: "Ayşe" }).locator("button", { hasText: "Reddet" }).click();
  expect(await pause()).not.toBe(first); // another name restarts the animation
  await upper.locator("button", { hasText: "Reddet" }).click();
  await upper.waitFor({ state: "detached" });
});

test("two players trade: a request, two offers, two confirmations", async () => {
  const { page, player } = hero;
  const friend = await enter(game.server, "Mete", "mage");
  const other = game.server.world.playerNamed("Mete")!;
  Object.assign(other.state, { x: player().state.x + 1, z: player().state.z });
  other.protected = true;
  other.character.gold = 700;
  friend.send("tradeRequest", { name: "Tüccar" });
  await page.locator(".trade-request .primary").click();
  await page.locator(".trade").waitFor();
  friend.send("tradeGold", { gold: 700 });
  await page.locator(".trade-gold-theirs.some").waitFor();
  await page.locator(".trade-gold-input").fill("50");
  await page.locator(".trade-status").first().click();
  await until(() => friend.last("trade")?.view?.theirs.gold === 50);
  const { gold } = player().character;
  await page.locator(".trade-confirm", { hasText: /^Onayla$/ }).click();
  await until(() => friend.last("trade")?.view?.theirs.confirmed);
  await screenshot(page, "trade");
  friend.send("tradeConfirm", { rev: friend.last("trade")!.view!.rev });
  await page.locator(".trade").waitFor({ state: "hidden" });
  expect(player().character.gold).toBe(gold + 650);
  await friend.room.leave();
});
