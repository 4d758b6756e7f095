/** A new player's way through the village: a quest, its reward, a potion, a better sword, a stronger arm. */
import { beforeAll, expect, test } from "vitest";
import { newItem, putIntoBag } from "../dev/server/store/bag";
import { enterWorld, talk, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";
import { expectLand, showLand } from "./support/land-picture";

const game = playGame();

let hero: Visitor;
beforeAll(async () => {
  hero = await enterWorld(game, "Acemi", {
    prepare(character) {
      character.gold = 5000;
      character.statPoints = 3;
      putIntoBag(character, newItem("u_iron", 20));
    },
  });
});

test("a quest is taken, followed by its tracker, and paid for once", async () => {
  const { page, player } = hero;
  const { character, room } = player();
  await talk(hero, room.info.questNpc!, ".quest-dialog");
  if (await page.locator(".qd-list").isVisible()) await page.locator(".qd-pick", { hasText: "Hoş geldin" }).click();
  await page.locator(".qd-button[data-action=accept]").click();
  await until(() => character.quests.ova_ana?.active);
  await page.locator(".qt-line", { hasText: "Demirci" }).waitFor();
  await page.locator(".quest-dialog:visible .dialog-no").click();

  const { gold } = character;
  await talk(hero, room.info.npc, ".smith");
  await until(() => character.quests.ova_ana?.step === 2);
  expect(character.gold).toBe(gold + 30);
});

test("the smith makes the sword better and shows it after the blow", async () => {
  const { page, player } = hero;
  const { character } = player();
  const plus = character.equipped.weapon?.plus ?? 0;
  await page.locator(".smith-levels", { hasText: `+${plus}  →` }).waitFor();
  await until(async () => {
    const button = page.locator(".smith-go");
    if (await button.isEnabled()) await button.click();
    return (character.equipped.weapon?.plus ?? 0) > plus;
  });
  await page.locator(".smith-levels", { hasText: `+${plus + 1}  →` }).waitFor();
});

test("a double click buys one lot of potions, not two", async () => {
  const { page, player } = hero;
  const { character, room } = player();
  const potions = () => character.bag.reduce((sum, item) => sum + (item?.itemId === "hp_s" ? item.qty : 0), 0);
  const owned = potions();
  await talk(hero, room.info.merchant, ".merchant");
  const row = page.locator(".shop-row[data-item=hp_s]");
  await row.locator(".shop-qty").fill("3");
  await row.locator(".shop-buy").dblclick({ delay: 30 });
  await until(() => potions() > owned);
  await page.locator(".shop-row[data-item=hp_s] .shop-buy:enabled").waitFor();
  expect(potions()).toBe(owned + 3);
});

test("the next amount takes the place of the last, and a second press puts the cursor into it", async () => {
  const { page, player } = hero;
  const row = page.locator(".shop-row[data-item=mp_s]");
  const amount = row.locator(".shop-qty");
  const press = () => amount.click({ position: { x: 6, y: 10 } });
  await press();
  await page.keyboard.type("2");
  expect(await amount.inputValue()).toBe("2");
  await row.locator(".shop-buy").click();
  await page.keyboard.type("3");
  expect(await amount.inputValue()).toBe("3");
  await row.locator(".shop-buy").click();
  await press();
  await page.keyboard.type("4");
  expect(await amount.inputValue()).toBe("4");
  await press();
  await page.keyboard.press("End");
  await page.keyboard.type("0");
  expect(await amount.inputValue()).toBe("40");

  await page.keyboard.type("0");
  await page.keyboard.press("Enter"); // 400 becomes 99, the largest amount
  await page.keyboard.type("5");
  expect(await amount.inputValue()).toBe("5");
  await press();
  await page.keyboard.press("Escape");
  await talk(hero, player().room.info.merchant, ".merchant");
  await press();
  await page.keyboard.type("6");
  expect(await amount.inputValue()).toBe("6");
});

test("a point makes the arm stronger", async () => {
  const { page, player } = hero;
  const { character } = player();
  const { str } = character.attrs;
  await page.locator(".merchant .pp-close").click();
  await page.keyboard.press("KeyC");
  const row = page.locator(".points-panel.stats .pp-row", { hasText: "Güç" });
  await row.locator(".pp-add").click();
  await row.locator(".pp-value", { hasText: String(str + 1) }).waitFor();
  expect(character.statPoints).toBe(2);
  await page.keyboard.press("KeyC");
  await page.locator(".points-panel.stats").waitFor({ state: "hidden" });
});

test.each(["low", "high"] as const)("the village can be seen on %s", async (quality) => {
  const { page } = quality === "low" ? hero : await enterWorld(game, "Masada", { quality });
  await page.waitForFunction(() => !document.querySelector(".curtain"));
  await page.evaluate(showLand);
  await expectLand(await page.screenshot());
});
