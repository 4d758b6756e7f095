/** What players do with their hands: things, words, keys and windows. */
import type { Page } from "playwright-core";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { RULES } from "../dev/server/content/rules";
import { raiseLevel } from "../dev/server/simulation/experience";
import { newItem } from "../dev/server/store/bag";
import type { Character } from "../dev/server/store/character";
import { enter } from "../dev/server/test-player";
import { enterWorld, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";

const game = playGame();

let hero: Visitor;
let page: Page;
let character: Character;

beforeAll(async () => {
  hero = await enterWorld(game, "Eşyacı", {
    size: "laptop",
    prepare(newcomer) {
      raiseLevel(newcomer, 12);
      newcomer.place = { ...newcomer.place, x: -7, z: 1.5 }; // beside the merchant
    },
  });
  page = hero.page;
  character = hero.player().character;
  await page.keyboard.press("KeyI");
});

beforeEach(async () => {
  character.bag.fill(null);
  character.bag[0] = newItem("sword_l10");
  character.bag[1] = newItem("spider_silk", 9);
  character.bag[2] = newItem("old_bone", 4);
  hero.player().changed();
  await page.waitForSelector(`.inv-grid [data-uid="${character.bag[2]!.uid}"]`);
});

const slot = (index: number) => page.locator(`.inv-grid [data-index="${index}"]`);
const at = (index: number) => character.bag[index];

test("a better sword shows what it changes, and a double click draws it", async () => {
  const { uid } = at(0)!;
  await slot(0).hover();
  await page.waitForSelector(".tt-cmp-row.up");
  await slot(0).dblclick();
  await until(() => character.equipped.weapon?.uid === uid);
  await page.waitForSelector(`.equip-slot[data-uid="${uid}"]`);
});

test("a stack is carried to another place, and parted on the way with Shift", async () => {
  await slot(1).dragTo(slot(7));
  await until(() => at(7)?.itemId === "spider_silk" && !at(1));
  await page.waitForSelector(".inv-grid [data-index='7'].filled");
  await page.keyboard.down("Shift");
  await slot(7).dragTo(slot(12));
  await page.keyboard.up("Shift");
  await page.fill(".bag-qty-input", "4");
  await page.keyboard.press("Enter");
  await until(() => at(12)?.qty === 4);
  expect(at(7)?.qty).toBe(5);
});

test("what is marked is sold at once, or destroyed at once", async () => {
  const { gold } = character;
  await slot(1).click({ modifiers: ["Control"] });
  expect(await page.isDisabled(".bulk-sell")).toBe(true);
  await page.keyboard.press("KeyE"); // the merchant stands here
  await page.click(".bulk-sell");
  await until(() => character.gold > gold);
  expect([at(0)?.itemId, at(1), at(2)?.qty]).toEqual(["sword_l10", null, 4]);
  await page.waitForSelector(".bulk-clear", { state: "hidden" }); // the page has the new bag, too

  await slot(2).dragTo(page.locator(".bulk-box"));
  await page.click(".bulk-destroy");
  await page.click(".dialog-yes");
  await until(() => !at(2));
  expect(at(0)?.itemId).toBe("sword_l10");
  await page.click(".bulk-close");
});

test("Escape takes a paper back before it ends the run", async () => {
  const { direction } = hero.player();
  const isRunning = () => direction.x !== 0 || direction.z !== 0;
  character.bag[3] = newItem("enchant_change", 5);
  hero.player().changed();
  await page.waitForSelector(".inv-grid [data-index='3'].filled");
  await page.keyboard.press("KeyT");
  await until(isRunning);
  await slot(3).click();
  const choice = page.locator(".inv-banner", { hasText: "Esc: vazgeç" });
  await choice.waitFor();
  await page.keyboard.press("Escape");
  await choice.waitFor({ state: "hidden" });
  expect(isRunning()).toBe(true);
  await page.keyboard.press("Escape");
  await until(() => !isRunning());
  expect(await page.isVisible(".inventory")).toBe(true);
});

test("one press drinks one potion", async () => {
  const { state } = hero.player();
  RULES.potionCooldownMs = 60_000; // a busy machine takes long from one press to the next
  character.bag[3] = newItem("hp_s", 5);
  state.hp = 20;
  hero.player().changed();
  await page.waitForSelector(".inv-grid [data-index='3'].filled");
  await page.keyboard.press("KeyQ");
  await page.keyboard.press("KeyQ");
  await until(() => at(3)?.qty === 4 && state.hp > 20);
  await page.waitForSelector(".inv-grid [data-index='3'] .slot-qty:text('4')");
  expect(at(3)?.qty).toBe(4);
});

test("a young pet is fed by one press after the other, without following the button", async () => {
  character.pets.list.push({ uid: "chick", species: "civciv", name: "Civciv", level: 1, xp: 0, gear: {} });
  character.bag[3] = newItem("pet_food", 3);
  hero.player().changed();
  await page.keyboard.press("KeyP");
  const feed = page.locator(".pet-feed:enabled");
  const place = () => feed.evaluate((button: HTMLElement) => button.offsetTop); // doesn't wait for the window to unfold
  const before = await place();
  await feed.click();
  await page.locator(".pet-level", { hasText: "Sv. 2" }).waitFor();
  expect(await place()).toBe(before);
  await page.keyboard.press("KeyP");
});

test("words reach everybody, a whisper only one", async () => {
  const friend = await enter(game.server, "Dinleyen");
  const say = async (text: string) => {
    await page.keyboard.press("Enter");
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  };
  await say("Selam <b>herkese</b>!");
  await page.waitForSelector(".chat-log :text('Selam <b>herkese</b>!')");
  await until(() => friend.last("chat")?.text === "Selam <b>herkese</b>!");
  hero.player().readyAt.delete("chat"); // else the server refuses a second message so soon
  await say("/f Dinleyen gizli söz");
  await until(() => friend.last("whisper")?.text === "gizli söz");
  expect(friend.heard.chat?.some(({ text }) => text.includes("gizli"))).toBe(false);
  await friend.room.leave();
});

test("new keys and the places of windows outlast the page", async () => {
  const place = () => page.locator(".inventory").boundingBox();
  const head = await page.locator(".inventory .gw-title").boundingBox();
  await page.mouse.move(head!.x + 5, head!.y + 5);
  await page.mouse.down();
  await page.mouse.move(head!.x - 60, head!.y + 25, { steps: 4 });
  await page.mouse.up();
  const moved = await place();

  await page.click(".hud-gear");
  await page.click(".opt-tabs [data-page=keys]");
  await page.click("[data-action=inventory] .opt-key >> nth=0");
  await page.keyboard.press("KeyX");
  await page.keyboard.press("Escape");

  await page.reload();
  await page.waitForSelector(".skillbar");
  await page.keyboard.press("KeyX");
  await page.waitForSelector(".inventory");
  expect(await place()).toEqual(moved);
});
