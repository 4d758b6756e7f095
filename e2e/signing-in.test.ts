/** From the first look at the page into the world, and back in when the password is forgotten. */
import type { RequestListener } from "node:http";
import type { Duplex } from "node:stream";
import type { Page, Route } from "playwright-core";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { mapOf } from "../dev/server/content/maps/maps";
import { hashPassword } from "../dev/server/store/passwords";
import { drawNothing, drawSeldom, until } from "./support/enter-world";
import { playGame, type Size } from "./support/game";
import { Line } from "./support/line";

const game = playGame();

/** Behind the forms, the page already builds a land. It isn't drawn here, and the page closes with the test. */
async function open(size: Size, prepare?: (page: Page) => Promise<void>, url = ""): Promise<Page> {
  const page = await game.open(size, `${url}/?q=low`, async (page) => {
    for (const script of [drawNothing, drawSeldom]) await page.context().addInitScript(script);
    await prepare?.(page);
  });
  onTestFinished(() => page.context().close());
  return page;
}

test("a newcomer whose network changes at each button registers, makes a mage and is remembered", async () => {
  const { world } = game.server;
  const line = await Line.to(game.server.url);
  onTestFinished(() => line.close());
  for (const address of ["/api/register", "/api/character "]) line.loseAnswer(address);
  const page = await open("laptop", undefined, line.url);
  await page.fill("[name=username]", "ayla_1");
  await page.fill("[name=password]", "uzun-sifre");
  await page.fill("[name=email]", "ayla@example.org");
  await page.check("#onb-consent");
  await page.click("#btn-register");
  await page.fill("[name=charname]", "Ayla");
  await page.click(".class-card.cls-mage");
  await page.selectOption("[name=charflag]", "tr");
  await page.click("#btn-create");
  const player = await until(() => world.playerNamed("Ayla"));
  expect(player.state.cls).toBe("mage");

  // A new tab: nothing but the device remembers her.
  const tab = await page.context().newPage();
  await page.close();
  await tab.goto(`${line.url}/?q=low`);
  await tab.click(".char-row[data-name=Ayla] .char-play");
  await until(() => ![undefined, player].includes(world.playerNamed("Ayla")));
});

test("above the keyboard on the screen stand the last field and the button that registers", async () => {
  const page = await open("upright");
  await page.locator("[name=email]").tap();
  // Zooming in shrinks the visible part of the page as a keyboard does, but also its width.
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Emulation.setPageScaleFactor", { pageScaleFactor: 844 / 352 });
  await page.waitForFunction(() => {
    const { offsetTop, height } = visualViewport!;
    return [...document.querySelectorAll("[name=email], #btn-register")].every((part) => {
      const { top, bottom } = part.getBoundingClientRect();
      return height < 400 && top >= offsetTop && bottom <= offsetTop + height + 1;
    });
  });
});

test("a lost first script is asked for by the player, a lost first style sheet by the page", async () => {
  const losses = { js: 1, css: 2 };
  const page = await open("laptop", async (page) => {
    await page.route(/client\/index-/, (route) => {
      const kind = route.request().url().includes("css") ? "css" : "js";
      return losses[kind]-- > 0 ? route.abort() : route.continue();
    });
  });
  await page.click("text=Tekrar dene");
  await page.waitForSelector("[name=username]");
  await page.waitForFunction(() => getComputedStyle(document.querySelector(".screen")!).display === "grid");
  expect(losses.css).toBeLessThan(0);
});

test.each([
  { file: "first script", address: /client\/index-.*js/, asker: "player" },
  { file: "first style sheet", address: /client\/index-.*css/, asker: "page" },
])("a $file that never comes is asked for by the $asker", async ({ address, asker }) => {
  const page = await game.browser.newPage();
  onTestFinished(() => page.close());
  await page.clock.install();
  await page.route(address, () => {}, { times: 1 });
  await page.goto(`${game.server.url}/?q=low`, { waitUntil: "commit" });
  await page.waitForSelector("#ui", { state: "attached" });
  await page.clock.fastForward(30_000);
  if (asker === "player") await page.click("text=Tekrar dene");
  await page.clock.resume();
  await page.waitForSelector("[name=username]");
  await page.waitForFunction(() => getComputedStyle(document.querySelector(".screen")!).display === "grid");
});

test("a first script that can't be read counts as lost, a broken one of somebody else does not", async () => {
  const page = await game.browser.newPage();
  onTestFinished(() => page.close());
  await page.addInitScript(() => {
    const fail = () => {
      throw new Error("an add-on's");
    };
    document.addEventListener("readystatechange", fail, { once: true });
  });
  const asked = new Promise<Route>((tell) => page.route(/client\/index-.*js/, tell, { times: 1 }));
  await page.goto(`${game.server.url}/?q=low`, { waitUntil: "commit" });
  await page.waitForFunction(() => document.readyState === "interactive");
  expect(await page.textContent("#ui")).toBe("");
  await (await asked).fulfill({ contentType: "text/javascript", body: "<" });
  await page.click("text=Tekrar dene");
  await page.waitForSelector("[name=username]");
});

test("a line into the world that is never answered makes room for the next one", async () => {
  const { http, world } = game.server;
  const answers = http.listeners("upgrade") as RequestListener[];
  http.removeAllListeners("upgrade");
  const asked = new Promise<Duplex>((tell) => http.once("upgrade", (_, line) => tell(line)));
  const account = world.accounts.add("sabirli", "sabirli@example.org", await hashPassword("uzun-sifre"));
  world.characters.create(account, "Sabırlı", "warrior", "");
  const token = world.sessions.open({ account, device: null });
  const page = await open("laptop", async (page) => {
    await page.clock.install();
    await page.addInitScript((token) => sessionStorage.setItem("mmo_token", token), token);
  });
  const line = await asked;
  for (const answer of answers) http.on("upgrade", answer);
  await page.clock.runFor(20_000);
  await page.clock.resume();
  await until(() => world.playerNamed("Sabırlı"));
  line.destroy();
});

test("a forgotten password is replaced through the e-mailed link", async () => {
  const { world, url } = game.server;
  const sent = vi.spyOn(world.outbox, "send").mockResolvedValue();
  world.accounts.add("unutkan", "unutkan@example.org", await hashPassword("eski-sifre"));
  const page = await open("phone");
  await page.click("#btn-forgot");
  await page.fill("[name=forgot]", "unutkan@example.org");
  await page.click("#btn-forgot-send");
  await page.waitForSelector("#btn-login");
  const link = sent.mock.calls[0]?.[2].match(/\/\?sifre=\S+/)?.[0];
  expect(link).toBeTruthy();

  await page.goto(`${url}${link}&q=low`);
  await page.fill("[name=newpass]", "yeni-sifre");
  await page.fill("[name=newpass2]", "yeni-sifre");
  await page.click("#btn-reset");
  await page.fill("[name=username]", "unutkan");
  await page.fill("[name=password]", "yeni-sifre");
  await page.click("#btn-login");
  await page.waitForSelector("[name=charname]");
  expect(page.url()).not.toContain("sifre");
});

test.each([
  ["upright", "Zühre"],
  ["laptop", "Çolpan"],
] as const)("on %s, Enter after the name of a new character leaves its class to be chosen", async (size, name) => {
  const { accounts, characters } = game.server.world;
  accounts.add(size, `${size}@example.org`, await hashPassword("uzun-sifre"));
  const page = await open(size);
  await page.fill("[name=username]", size);
  await page.fill("[name=password]", "uzun-sifre");
  await page.press("[name=password]", "Enter");
  await page.fill("[name=charname]", name);
  await page.press("[name=charname]", "Enter");
  await page.click("[data-cls=mage]");
  await page.click("#btn-create");
  await until(() => characters.byName(name));
  expect(characters.byName(name)!.cls).toBe("mage");
});

describe("who chooses a character while its land is being built", () => {
  /** Signs in a player with one character at home and one far away, and collects the page's errors and warnings. */
  async function choose(username: string): Promise<{ page: Page; failures: string[] }> {
    const { accounts, characters } = game.server.world;
    const account = accounts.add(username, `${username}@example.org`, await hashPassword("uzun-sifre"));
    characters.create(account, `${username} evde`, "warrior", "");
    const away = characters.create(account, `${username} uzakta`, "mage", "");
    away.place = { ...away.place, mapId: "col", ...mapOf("col").start };
    const page = await open("small");
    const failures: string[] = [];
    page.on("pageerror", ({ message }) => failures.push(message));
    page.on("console", (told) => {
      if (told.type() === "warning" && !told.text().includes("GL Driver")) failures.push(told.text());
    });
    await page.fill("[name=username]", username);
    await page.fill("[name=password]", "uzun-sifre");
    await page.click("#btn-login");
    await page.waitForSelector(".char-row");
    return { page, failures };
  }

  async function play(page: Page, name: string): Promise<void> {
    await page.click(`.char-row[data-name="${name}"] .char-play`);
    await page.waitForSelector(".hud:not([hidden]) .skillbar", { state: "attached" });
    expect(await page.evaluate(canPressBlindly)).toBe(false);
    await page.waitForSelector(".curtain", { state: "detached" });
  }

  test("finds the land of another one than the first in the list", async () => {
    const { page, failures } = await choose("gezgin");
    await page.waitForTimeout(2000); // the land of the first character is being built by now
    await play(page, "gezgin uzakta");
    expect(game.server.world.playerNamed("gezgin uzakta")?.room.map.id).toBe("col");
    expect(failures).toEqual([]);
  });

  test("sees the world though the browser has taken the graphics away meanwhile", async () => {
    const { page, failures } = await choose("talihsiz");
    await page.waitForFunction(() => document.querySelector("canvas")!.width === innerWidth); // the engine has started
    await page.evaluate(() => {
      document.querySelector("canvas")!.getContext("webgl2")!.getExtension("WEBGL_lose_context")!.loseContext();
    });
    await play(page, "talihsiz evde");
    expect(failures).toEqual([]);
  });
});

/** Runs in the page: presses go through a loading screen that still hides the world. */
function canPressBlindly(): boolean {
  const curtain = document.querySelector(".curtain");
  const isClosed = curtain !== null && curtain.getAnimations().length === 0;
  return isClosed && !curtain.contains(document.elementFromPoint(innerWidth / 2, innerHeight / 2));
}
