/** The built page behind a real nginx, set up word by word as the README says. */
import { cpSync, readdirSync, readFileSync, rmSync, watch, writeFileSync } from "node:fs";
import { request } from "node:http";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { transformWithOxc } from "vite";
import { afterAll, beforeAll, expect, inject, test } from "vitest";
import { filesBelow } from "../dev/asset-manifest-plugin";
import { putInPlace } from "../dev/deploy/put-in-place";
import { hashPassword } from "../dev/server/store/passwords";
import { writeDeployManifest } from "../dev/shell/deploy-manifest";
import { drawNothing, drawSeldom, enterWorld, until } from "./support/enter-world";
import { playGame } from "./support/game";
import { startNginx, type WebServer } from "./support/nginx";

const game = playGame();

let web: WebServer;
beforeAll(async () => {
  web = await startNginx(game.server.url);
  const { accounts, characters } = game.server.world;
  const account = accounts.add("telefoncu", "telefon@example.org", await hashPassword("uzun-sifre"));
  characters.create(account, "Telefoncu", "mage", "");
});
afterAll(() => web?.stop());

/** Signs in from an address of its own, as another machine would. Returns the HTTP status. */
function signIn(localAddress: string, username: string, password: string): Promise<number> {
  return new Promise((answered, failed) => {
    const headers = { "Content-Type": "application/json" };
    const sent = request(`${web.url}/api/login`, { method: "POST", localAddress, headers }, (response) => {
      response.resume();
      answered(response.statusCode!);
    });
    sent.on("error", failed);
    sent.end(JSON.stringify({ username, password }));
  });
}

/** The page inside the app. It always connects to nginx, even if it was loaded from elsewhere. */
async function openApp(pageUrl: string): Promise<Page> {
  const file = "dev/shell/fake-shell.ts";
  const { code } = await transformWithOxc(readFileSync(file, "utf8"), file);
  const shell = `{ ${code.replace(/^export.*;$/gm, "").replaceAll("export class", "class")}
    const shell = new FakeShell("${web.url}", localStorage);
    Object.assign(globalThis, { ZevraNative: shell, ZevraSession: shell.session }); }`;
  return game.open("phone", `${pageUrl}/?q=low`, async (page) => {
    for (const script of [drawNothing, drawSeldom]) await page.addInitScript(script);
    await page.addInitScript(shell);
  });
}

const buildOf = (page: Page) => page.evaluate(() => JSON.parse(localStorage.getItem("fake-shell") ?? "{}").buildId);
const offered = async () => ((await (await fetch(`${web.url}/app-build.json`)).json()) as { buildId: string }).buildId;

test("whoever guesses passwords locks out nobody but himself", async () => {
  const guesses = Array.from({ length: 65 }, (_, n) => signIn("127.0.0.2", `kimse${n}`, "parola"));
  // Waits for one refusal only: it lasts five seconds, and a slow machine takes longer for the other guesses.
  await Promise.any(guesses.map(async (status) => expect(await status).toBe(429)));
  expect(await signIn("127.0.0.2", "telefoncu", "uzun-sifre")).toBe(429);
  expect((await Promise.all(guesses)).filter((status) => status === 401).length).toBe(60);
  expect(await signIn("127.0.0.3", "telefoncu", "uzun-sifre")).toBe(200);
});

test("whoever offers to speak another protocol gets the page, too", async () => {
  const headers = { Connection: "Upgrade, HTTP2-Settings", Upgrade: "h2c", "HTTP2-Settings": "" };
  const status = new Promise((answered, failed) => {
    request(web.url, { headers }, (response) => answered(response.resume().statusCode))
      .on("error", failed)
      .end();
  });
  expect(await status).toBe(200);
});

test("no other page shows the game in a frame, also not where a password is reset", async () => {
  const page = await game.browser.newPage();
  for (const address of ["/", "/?sifre=anahtar"]) {
    await page.setContent(`<iframe src="${web.url}${address}"></iframe>`);
    expect(page.frames()[1]!.url()).toBe("chrome-error://chromewebdata/");
  }
  await page.close();
});

test("the app signs in and plays from an address of its own", async () => {
  const page = await openApp(game.server.url);
  const build = page.evaluate(async (url) => (await fetch(url)).json(), `${web.url}/app-build.json`);
  expect(await build).toMatchObject({ buildId: await offered() });
  await page.evaluate((buildId) => localStorage.setItem("fake-shell", JSON.stringify({ buildId })), await offered());
  await page.reload();
  await page.fill("[name=username]", "telefoncu");
  await page.fill("[name=password]", "uzun-sifre");
  await page.click("#btn-login");
  await page.click(".char-play");
  await until(() => game.server.world.playerNamed("Telefoncu"));
});

test("a new build comes to whoever arrives, and disturbs nobody who plays", async () => {
  const { page } = await enterWorld(game, "Kalıcı", { url: web.url });
  const phone = await openApp(web.url);
  await phone.waitForSelector("[name=username]");
  const before = await buildOf(phone);
  expect(before).toBe(await offered());

  const next = `${inject("page")}-next`;
  cpSync(inject("page"), next, { recursive: true });
  const account = readdirSync(join(next, "client")).filter((file) => file.startsWith("account-settings-"));
  for (const script of account) rmSync(join(next, "client", script)); // a new build gives them other names
  const start = join(next, "index.html");
  writeFileSync(start, readFileSync(start, "utf8").replace("<title>", "<title>Yeni "));
  await writeDeployManifest(next, await filesBelow(next), await filesBelow("assets"));
  const written = new Set<string | null>();
  const watcher = watch(join(web.root, "client"), (event, file) => event === "change" && written.add(file));
  putInPlace(next, web.root);

  await page.click(".hud-gear");
  await page.click("text=Hesap Güvenliği");
  await page.waitForSelector(".account-window >> text=Hesap: ");
  for (const app of [phone, await openApp(web.url)]) {
    await app.reload();
    const isNew = async () => (await buildOf(app)) === (await offered());
    await until(() => isNew().catch(() => false)); // the page loads anew meanwhile
    await app.waitForSelector("[name=username]");
    expect(await app.title()).toBe("Yeni Zevra Online");
  }
  expect(await buildOf(phone)).not.toBe(before);
  watcher.close();
  expect([...written], "scripts that somebody may have got half of").toEqual([]);
});

test("nothing that opens an account or a player's seat stands in the log", async () => {
  const page = await game.open("small", `${web.url}/?sifre=anahtar&q=low`);
  await page.waitForSelector("[name=newpass]");
  await enterWorld(game, "Kayıtlı", { url: web.url });
  expect(web.log()).toContain("GET /client/");
  expect(web.log()).not.toMatch(/anahtar|sessionId/);
});
