/** The line breaks during a payment, a trade or a duel: nothing is paid twice, and nothing stays open. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { newItem, putIntoBag } from "../dev/server/store/bag";
import type { Character } from "../dev/server/store/character";
import { Friendships } from "../dev/server/store/friendships";
import { Guilds } from "../dev/server/store/guilds";
import { enter, type TestPlayer } from "../dev/server/test-player";
import { enterWorld, talk, until, type Visitor } from "./support/enter-world";
import { playGame } from "./support/game";
import { Line } from "./support/line";

const game = playGame();

let line: Line;
let hero: Visitor;
let page: Page;
let character: Character;
let friend: TestPlayer;
beforeAll(async () => {
  line = await Line.to(game.server.url);
  hero = await enterWorld(game, "Kesintili", {
    size: "laptop",
    url: line.url,
    prepare(newcomer) {
      newcomer.gold = 200_000;
      newcomer.level = 12;
      newcomer.statPoints = 5;
      const things = { s_wheel_ticket: 5, healing_herb: 30, u_iron: 20, enchant_add: 5 };
      for (const [itemId, qty] of Object.entries(things)) putIntoBag(newcomer, newItem(itemId, qty));
    },
  });
  page = hero.page;
  await page.evaluate(hurry);
  character = hero.player().character;
  game.server.world.part(Guilds).found("Sağlamlar", character.id);
  friend = await enter(game.server, "Bekleyen");
  const other = game.server.world.playerNamed(friend.name)!;
  other.protected = true;
  game.server.world.part(Friendships).befriend(character.id, other.character.id);
  await page.waitForTimeout(3_000); // nobody is brought back whose line breaks sooner than this after the entrance
});
afterAll(async () => {
  await friend?.room.leave();
  line?.close();
});

const town = () => hero.player().room.info;
const owned = (itemId: string) =>
  character.bag.reduce((sum, item) => sum + (item?.itemId === itemId ? item.qty : 0), 0);
const gold = () => character.gold;
const money = () => character.account.premium;
const key = (code: string) => () => page.keyboard.press(code);

interface Payment {
  what: string;
  /** Opens the window, with everything filled in. */
  open(): Promise<unknown>;
  /** Pressed one after the other. */
  buttons: string[];
  have(): number;
  price: number;
  close: string;
}

const PAYMENTS: Payment[] = [
  {
    what: "a spin of the wheel",
    async open() {
      await page.keyboard.press("KeyN");
      await page.click(".ps-tab-extra");
    },
    buttons: [".wh-btn.ticket"],
    have: () => owned("s_wheel_ticket"),
    price: 1,
    close: ".premium-shop",
  },
  {
    what: "a letter with gold",
    async open() {
      await talk(hero, town().mailbox!, ".mail-win");
      await page.click(".mail-win .gw-tab >> nth=1");
      await page.fill(".ml-form [placeholder='Alıcının adı']", friend.name);
      await page.fill(".ml-form [placeholder='Konu']", "Borcum");
      await page.fill(".ml-form .gd-gold", "5000");
    },
    buttons: [".ml-parcel .ok", ".dialog-yes"],
    have: gold,
    price: 5_050,
    close: ".mail-win",
  },
  {
    what: "a VIP gift",
    open: key("KeyO"),
    buttons: [".fr-vip", ".dialog-yes"],
    have: money,
    price: 1_500,
    close: ".friends",
  },
  {
    what: "something from the shop",
    async open() {
      await page.keyboard.press("KeyN");
      await page.click(".ps-tab[data-category=halka]");
    },
    buttons: [".ps-item:not(.soon) .ps-buy", ".dialog-yes"],
    have: money,
    price: 0,
    close: ".premium-shop",
  },
  {
    what: "potions from the merchant",
    open: () => talk(hero, town().merchant!, ".merchant"),
    buttons: [".shop-row[data-item=hp_s] .shop-buy"],
    have: gold,
    price: 0,
    close: ".merchant",
  },
  {
    what: "the crafter's work",
    open: () => talk(hero, town().crafter!, ".crafting"),
    buttons: [".craft-row[data-recipe=hp_s] .craft-btn"],
    have: () => owned("healing_herb"),
    price: 3,
    close: ".crafting",
  },
  {
    what: "gold for the depot",
    async open() {
      await talk(hero, town().storage!, ".storage-win");
      await page.fill(".storage-win .gd-gold", "700");
    },
    buttons: [".storage-win .gd-row .ok"],
    have: gold,
    price: 700,
    close: ".storage-win",
  },
  {
    what: "a page of the depot",
    async open() {
      await talk(hero, town().storage!, ".storage-win");
      await page.click(".storage-win .gw-tab.locked >> nth=0");
    },
    buttons: [".st-locked .ok", ".dialog-yes"],
    have: gold,
    price: 0,
    close: ".storage-win",
  },
  {
    what: "a row of the bag",
    open: () => page.click(".inventory [data-page='2']"),
    buttons: [".inv-row-buy", ".dialog-yes"],
    have: gold,
    price: 0,
    close: ".inventory",
  },
  {
    what: "what somebody else sells",
    open: () => talk(hero, town().market!, ".market"),
    buttons: [".page-buy .mk-act", ".dialog-yes"],
    have: gold,
    price: 0,
    close: ".market",
  },
  {
    what: "gold for the guild",
    async open() {
      await page.keyboard.press("KeyG");
      await page.click(".guild-win .gw-tab >> nth=1");
      await page.fill(".guild-win .gd-gold", "600");
    },
    buttons: [".guild-win .gd-page .ok"],
    have: gold,
    price: 600,
    close: ".guild-win",
  },
  {
    what: "one more enchantment",
    async open() {
      await talk(hero, town().npc, ".smith");
      await page.click(".smith .tab-enchant");
    },
    buttons: [".btn-enchant-add"],
    have: () => owned("enchant_add"),
    price: 1,
    close: ".smith",
  },
  {
    what: "the smith's work",
    async open() {
      await talk(hero, town().npc, ".smith");
      await page.click(".smith .tab-upgrade");
    },
    buttons: [".smith-go"],
    have: () => owned("u_iron"),
    price: 0,
    close: ".smith",
  },
  {
    what: "a point for the arm",
    open: key("KeyC"),
    buttons: [".points-panel.stats .pp-add"],
    have: () => character.statPoints,
    price: 1,
    close: ".points-panel.stats",
  },
];

/** Clicks disabled buttons, too: a player tries. */
async function press(buttons: string[]): Promise<void> {
  for (const selector of buttons) await page.evaluate(clickFirst, selector);
}

async function cut(): Promise<void> {
  line.cut();
  await page.waitForSelector(".reconnect-banner");
}

async function mend(): Promise<void> {
  line.mend();
  await page.waitForSelector(".reconnect-banner", { state: "hidden" });
}

// Has to be the first test: the others put the page's clock forward, which then runs ahead of the timestamps of clicks.
test("a trade and a duel that end during the break are over on the return", async () => {
  const other = game.server.world.playerNamed(friend.name)!;
  Object.assign(other.state, { x: hero.player().state.x + 1, z: hero.player().state.z });
  friend.send("tradeRequest", { name: character.name });
  await page.click(".trade-request .primary");
  await page.waitForSelector(".trade");
  await cut();
  friend.send("tradeCancel", {});
  await mend();
  await page.waitForSelector(".trade", { state: "hidden" });
  character.bag[39] = newItem("old_bone", 4);
  await page.click(".inv-sort");
  await until(() => character.bag[39] === null);

  friend.send("duelRequest", { name: character.name });
  await page.click(".duel-request .primary");
  await page.waitForSelector(".duel-status");
  await cut();
  friend.send("chat", { text: "/teslim" });
  await mend();
  await page.waitForSelector(".duel-status", { state: "hidden" });
});

test.each(PAYMENTS)("$what is paid once", async ({ open, buttons, have, price, close }) => {
  await open();
  await page.waitForSelector(`${buttons[0]}:enabled`);
  const before = have();
  await cut();
  await press(buttons);
  await page.evaluate(letTimePass, 9_000);
  await press(buttons);
  await mend();
  await until(() => have() < before);
  const after = have();
  if (price > 0) expect(before - after).toBe(price);
  await new Promise((resolve) => setTimeout(resolve, 500)); // a second payment would follow at once
  expect(have()).toBe(after);
  await page.click(`${close} .pp-close`);
});

test("on a line that is dead without a word, nothing is paid twice either", async () => {
  await talk(hero, town().merchant!, ".merchant");
  const buy = [".shop-row[data-item=hp_s] .shop-buy"];
  await page.waitForSelector(`${buy[0]}:enabled`);
  const before = owned("hp_s");
  line.stall();
  await press(buy);
  await page.evaluate(letTimePass, 9_000);
  await press(buy);
  line.mend();
  await until(() => owned("hp_s") > before);
  await page.waitForSelector(`${buy[0]}:enabled`);
  expect(owned("hp_s")).toBe(before + 1);
  await page.click(".merchant .pp-close");
});

test("who changes the network plays on at once, though nobody has told either end that the old line is dead", async () => {
  const { id } = hero.player();
  const back = page.evaluate(bannerHasGone); // watches from here on: the banner may flash up only briefly
  line.stall();
  const stalledAt = Date.now();
  await back;
  expect(Date.now() - stalledAt).toBeLessThan(25_000); // the server itself notices after 30 s
  expect(hero.player().id).toBe(id);
  const { x } = hero.player().state;
  await page.keyboard.down("KeyD");
  await until(() => Math.abs(hero.player().state.x - x) > 1);
  await page.keyboard.up("KeyD");
});

/** Runs in the page: resolves when the banner of a broken line has appeared and gone again. */
function bannerHasGone(): Promise<void> {
  const banner = document.querySelector<HTMLElement>(".reconnect-banner")!;
  let wasSeen = false;
  return new Promise((resolve) => {
    new MutationObserver(() => {
      if (!banner.hidden) wasSeen = true;
      else if (wasSeen) resolve();
    }).observe(banner, { attributes: true, attributeFilter: ["hidden"] });
  });
}

/** Runs in the page. */
function clickFirst(selector: string): void {
  const button = [...document.querySelectorAll<HTMLElement>(selector)].find((found) => found.checkVisibility());
  button?.click();
}

/** Runs in the page: timeouts of 5 to 10 s, with which it waits for answers, take a twentieth of their time. */
function hurry(): void {
  const wait = window.setTimeout.bind(window) as (act: TimerHandler, ms?: number) => number;
  const shorter = (ms: number) => (ms > 5_000 && ms < 10_000 ? ms / 20 : ms);
  window.setTimeout = ((act: TimerHandler, ms = 0) => wait(act, shorter(ms))) as typeof window.setTimeout;
}

/** Runs in the page: puts its clock forward, and waits until the timeouts have run that `hurry` has shortened. */
function letTimePass(ms: number): Promise<void> {
  const { now } = performance;
  performance.now = () => now.call(performance) + ms;
  return new Promise((resolve) => setTimeout(resolve, ms));
}
