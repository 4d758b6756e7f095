// @vitest-environment happy-dom
/**
 * The line breaks after the server has handled a request of the sign-in, and before its answer arrives: nobody is
 * locked out.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { TERMS_VERSION } from "#shared/protocol/connection";
import type { GameServer } from "../server/start-server";
import { hashPassword, passwordMatches } from "../server/store/passwords";
import { post, startTestServer } from "../server/test-player";
import { BadLine } from "./bad-line";
import { fill, isSeen, press, pressKey, seen } from "./page-hands";
import { pass, settled, until } from "./virtual-time";
import { inWorld, newcomer, openPage, playWholeClient } from "./whole-client";

/** Real hashing takes real time, and the tests run on fake timers. */
vi.mock("../server/store/passwords", () => ({
  hashPassword: async (password: string) => ({ salt: Buffer.alloc(0), hash: Buffer.from(password) }),
  passwordMatches: async (password: string, stored?: { hash: Buffer }) => stored?.hash.toString() === password,
}));

let server: GameServer;
let line: BadLine;
beforeAll(async () => {
  server = await startTestServer();
  line = BadLine.to(server);
});
afterAll(async () => {
  line.close();
  await settled(server.stop());
});

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/** Presses again and again until it has an effect, as players do. */
async function insist(selector: string, text: string, isDone: () => unknown): Promise<void> {
  await until(() => {
    if (isDone()) return true;
    if (isSeen(selector, text) && !seen<HTMLButtonElement>(selector, text).disabled) press(selector, text);
    return false;
  });
}

/** Browsers repeat a request by themselves when its connection ends. */
const TRIES = [
  { lost: "the browser's first try", answers: 1 },
  { lost: "both tries of the browser", answers: 2 },
];

test.each(TRIES)("a newcomer gets the names he wants, though $lost got no answer", async ({ answers }) => {
  await openPage(line.url);
  await until(() => isSeen("[name=username]"));
  fill("[name=username]", `yeni_${answers}`);
  fill("[name=password]", "uzun-sifre");
  fill("[name=email]", `yeni${answers}@example.org`);
  press("#onb-consent");
  line.loseAnswers("/api/register", answers);
  await insist("#btn-register", "", () => isSeen("[name=charname]"));

  const name = `Yeni${answers}`;
  fill("[name=charname]", name);
  line.loseAnswers("/api/character ", answers);
  await insist("#btn-create", "", () => server.world.playerNamed(name));
  expect(server.world.accounts.byName(`yeni_${answers}`)!.characters).toHaveLength(1);
  await inWorld();
});

async function register(username: string): Promise<void> {
  await openPage(line.url);
  await until(() => isSeen("[name=username]"));
  fill("[name=username]", username);
  fill("[name=password]", "123456");
  fill("[name=email]", `${username}@example.org`);
  press("#onb-consent");
  press("#btn-register");
  await until(() => seen(".form-error").textContent);
}

test("a newcomer never gets into the account of a stranger who has chosen the same name and password", async () => {
  const account = await server.world.accounts.add("kartal", "stranger@example.org", await hashPassword("123456"));
  await register("kartal");
  expect(seen(".form-error").textContent).toContain("Bu ad alınmış");
  await until(() => server.world.sessions.devicesOf(account).length === 0);
});

test("nobody reads that his own name is taken while it can't be seen whose it is", async () => {
  const form = { username: "serce", password: "123456", email: "serce@example.org" };
  await post(server, "/api/register", { ...form, acceptTerms: true, termsVersion: TERMS_VERSION });
  line.loseAnswers("/api/login", 2);
  await register("serce");
  expect(seen(".form-error").textContent).toContain("Sunucuya ulaşılamadı");
  press("#btn-register");
  await until(() => isSeen("[name=charname]"));
});

test.each([
  ...TRIES.map((lost) => ({ ...lost, isKnown: true })),
  { lost: "the question whose account it is, and the first try,", answers: 1, isKnown: false },
])("a changed password is told, and holds, though $lost got no answer", async ({ answers, isKnown }) => {
  const { character, token } = await newcomer(server, `Sırdaş${answers}${isKnown}`);
  const { account } = character;
  account.password = await hashPassword("eski-sifre");
  await playWholeClient(line.url, token);
  press(".hud-gear");
  if (!isKnown) line.loseAnswers("/api/account ", 2);
  press("button", "Hesap Güvenliği");
  await until(() => isSeen(".acc-info", isKnown ? account.username : "Sunucuya ulaşılamadı"));
  fill("[name=acc-old]", "eski-sifre");
  for (const field of ["acc-new", "acc-new2"]) fill(`[name=${field}]`, "yeni-sifre");
  line.loseAnswers("/api/account/password", answers);
  await insist(".account-window button", "Şifreyi Değiştir", () => isSeen(".acc-msg.ok", "Şifren değiştirildi"));
  expect(await passwordMatches("yeni-sifre", account.password)).toBe(true);
  await openPage(line.url); // every change of the map loads the page anew
  await inWorld();
});

test("whoever hears nothing from the link of a password reset learns where to try the new password", async () => {
  const { character } = await newcomer(server, "Unutkan");
  const { account } = character;
  const sent = vi.spyOn(server.world.outbox, "send").mockResolvedValue();
  await post(server, "/api/forgot", { login: account.username });
  const [link] = sent.mock.lastCall![2].match(/\/\?sifre=\S+/)!;
  await openPage(line.url, link);
  await until(() => isSeen("[name=newpass]"));
  for (const field of ["newpass", "newpass2"]) fill(`[name=${field}]`, "yeni-sifre");
  line.loseAnswers("/api/reset", 1);
  press("#btn-reset");
  await until(() => isSeen(".hint", "yeni şifrenle giriş yapmayı dene"));
  press("#btn-reset-back");
  await until(() => isSeen("[name=username]"));
  fill("[name=username]", account.username);
  fill("[name=password]", "yeni-sifre");
  press("#btn-login");
  await until(() => isSeen(".char-play"));
});

describe("on the way into a dungeon that is paid for", () => {
  let token: string;
  beforeAll(async () => {
    const { character, ...account } = await newcomer(server, "Derya");
    ({ token } = account);
    Object.assign(character, { level: 25, gold: 10_000, place: { mapId: "vadi", channel: 1, x: 5, z: 12 } });
    const { wantsReload } = await playWholeClient(line.url, token);
    await pass(500);
    pressKey("KeyE");
    press(".dz-enter");
    await until(wantsReload);
  });

  test.each([
    { step: "gives the seat", address: "/matchmake/joinById", answers: 2 },
    { step: "opens the line", address: "sessionId=", answers: 1 },
  ])("nobody loses it when the network changes as the room $step", async ({ address, answers }) => {
    line.loseAnswers(address, answers);
    const { session } = await playWholeClient(line.url, token);
    expect(session.world.map.dungeon).toBeTruthy();
    await pass(1000);
  });
});
