import { mkdtempSync, readdirSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { TERMS_VERSION } from "#shared/protocol/connection";
import type { GameServer } from "../start-server";
import { hashPassword } from "../store/passwords";
import { enter, post, signUp, startTestServer, TestPlayer, until } from "../test-player";

const mail = mkdtempSync(join(tmpdir(), "mail-"));
let server: GameServer;

beforeAll(async () => {
  server = await startTestServer(mail);
});
afterAll(() => server.stop());

test.each([
  { why: "the name is too short", change: { username: "ab" }, status: 400 },
  { why: "the name has a space", change: { username: "iki kelime" }, status: 400 },
  { why: "the password is too short", change: { password: "12345" }, status: 400 },
  { why: "the address is none", change: { email: "adres" }, status: 400 },
  { why: "the terms are old", change: { termsVersion: "2020-01-01" }, status: 400 },
  { why: "the terms are not accepted", change: { acceptTerms: false as true }, status: 400 },
  { why: "the name is taken in other letters", change: { username: "ILKHESAP" }, status: 409 },
])("registration is refused when $why", async ({ change, status }) => {
  if (!server.world.accounts.byName("ilkhesap")) await signUp(server, "ilkhesap");
  const form = { username: "yenihesap", password: "parola123", email: "yeni@example.com", acceptTerms: true } as const;
  const registration = post(server, "/api/register", { ...form, termsVersion: TERMS_VERSION, ...change });
  await expect(registration).rejects.toMatchObject({ status, message: expect.stringMatching(/\p{L}/u) });
  expect(server.world.accounts.byName("yenihesap")).toBeUndefined();
});

test("whoever guesses passwords has to wait, even when all guesses come at once", async () => {
  await signUp(server, "hedef", "dogruparola");
  const guesses = Array.from({ length: 12 }, (_, n) =>
    post(server, "/api/login", { username: "hedef", password: `yanlis${n}` }).catch(({ status }) => status),
  );
  const answers = await Promise.all(guesses);
  expect(answers.filter((status) => status === 401)).toHaveLength(5);
  expect(answers.filter((status) => status === 429)).toHaveLength(7);
  const right = post(server, "/api/login", { username: "HEDEF", password: "dogruparola" });
  await expect(right).rejects.toMatchObject({ status: 429 });
});

test("a whole school signs in from one address, but nobody tries one password on all accounts", async () => {
  const { accounts } = server.world;
  const hash = await hashPassword("dogruparola");
  for (let n = 0; n < 65; n++) accounts.add(`ogrenci${n}`, `${n}@example.com`, hash);
  /** As the web server passes them on. */
  const signIn = async (address: string, username: string, password: string) => {
    const headers = { "Content-Type": "application/json", "X-Forwarded-For": address };
    const body = JSON.stringify({ username, password });
    return (await fetch(`${server.url}/api/login`, { method: "POST", headers, body })).status;
  };
  for (let n = 0; n < 65; n++) expect(await signIn("192.0.2.1", `ogrenci${n}`, "dogruparola"), `pupil ${n}`).toBe(200);

  const tries: number[] = [];
  for (let n = 0; n < 65; n++) tries.push(await signIn("192.0.2.2", `ogrenci${n}`, "parola"));
  expect(tries.filter((status) => status === 401).length).toBe(60);
  expect(await signIn("192.0.2.2", "ogrenci1", "dogruparola")).toBe(429);
  expect(await signIn("192.0.2.3", "ogrenci1", "dogruparola")).toBe(200);
});

test("a forgotten password is set anew by the e-mailed link, once, and ends all sessions", async () => {
  const token = await signUp(server, "unutkan");
  const unknown = await post(server, "/api/forgot", { login: "kimse" });
  expect(await post(server, "/api/forgot", { login: "unutkan@example.com" })).toEqual(unknown);
  const letters = () => readdirSync(mail).map((file) => readFileSync(join(mail, file), "utf8"));
  const link = (await vi.waitUntil(() => /sifre=([0-9a-f]+)/.exec(letters().join())?.[1], 60_000))!;
  await post(server, "/api/reset", { token: link, password: "yeniparola" });
  await expect(post(server, "/api/reset", { token: link, password: "baska123" })).rejects.toMatchObject({
    status: 400,
  });
  await expect(post(server, "/api/account", { token })).rejects.toMatchObject({ status: 401 });
  await post(server, "/api/login", { username: "unutkan", password: "yeniparola" });
});

test("a remembered device resumes with a new token each time, until it is signed out", async () => {
  await signUp(server, "cihazli");
  const login = await post(server, "/api/login", { username: "cihazli", password: "parola123", remember: true });
  const first = login.deviceToken!;
  expect(first).toMatch(/^[0-9a-f]{64}$/);
  const { token, deviceToken } = await post(server, "/api/session/resume", { device: first });
  expect(deviceToken).not.toBe(first);
  vi.useFakeTimers({ now: Date.now() + 3_600_000, toFake: ["Date"] }); // the answer got lost, and the player comes back later
  await post(server, "/api/session/resume", { device: first });
  vi.useRealTimers();
  const { devices } = await post(server, "/api/account/devices", { token });
  expect(devices).toMatchObject([{ current: true }]);
  await post(server, "/api/logout", { token, device: deviceToken });
  await expect(post(server, "/api/session/resume", { device: deviceToken! })).rejects.toMatchObject({ status: 401 });
});

test("whoever logs out leaves the other account of the same browser signed in", async () => {
  const first = await signUp(server, "abla");
  await signUp(server, "kardes");
  const second = await post(server, "/api/login", { username: "kardes", password: "parola123", remember: true });
  const device = second.deviceToken!; // the browser remembers only who signed in last
  await post(server, "/api/logout", { token: first, device });
  await expect(post(server, "/api/account", { token: first })).rejects.toMatchObject({ status: 401 });
  await post(server, "/api/account", { token: second.token });
  await post(server, "/api/session/resume", { device });
});

test("a new password throws everybody else out of the world, but not the one who set it", async () => {
  const player = await enter(server, "Sahibi");
  const other = (await post(server, "/api/login", { username: "Sahibi", password: "parola123" })).token;
  const change = { token: other, oldPassword: "parola123", newPassword: "baskaparola" };
  const answer = await post(server, "/api/account/password", change);
  await until(() => player.closeCode === 4100);
  expect(player.last("kicked")?.reason).toContain("Şifre");
  await post(server, "/api/account", { token: answer.token });
  for (const token of [player.token, other])
    await expect(post(server, "/api/account", { token })).rejects.toMatchObject({ status: 401 });
});

test("a banned account gets the reason and the end in place of a session", async () => {
  await signUp(server, "yasakli");
  const ban = { reason: "Hile", until: 0 };
  server.world.accounts.byName("yasakli")!.ban = ban;
  const login = post(server, "/api/login", { username: "yasakli", password: "parola123" });
  await expect(login).rejects.toMatchObject({ status: 403, ban });
});

test("an account asked to be deleted can come back for 14 days, then it is gone", async () => {
  await signUp(server, "gidici");
  const login = async () => (await post(server, "/api/login", { username: "gidici", password: "parola123" })).token;
  const token = await login();
  const request = { token, password: "parola123", confirm: " sil " };
  await expect(post(server, "/api/account/delete/request", { ...request, confirm: "evet" })).rejects.toThrow("SİL");
  await post(server, "/api/account/delete/request", request);
  await expect(post(server, "/api/account", { token })).rejects.toMatchObject({ status: 401 });

  const back = await login();
  const { pending, dueAt } = await post(server, "/api/account/delete/status", { token: back });
  expect([pending, Math.round((dueAt - Date.now()) / 86_400_000)]).toEqual([true, 14]);
  server.world.tidy(dueAt - 1);
  await login();
  server.world.tidy(dueAt);
  await expect(login()).rejects.toMatchObject({ status: 401 });
});

test("names of characters are unique by Turkish letters, and an account has four places", async () => {
  const token = await signUp(server, "kalabalik");
  for (const name of ["Işık", "Çınar", "Gül"]) await post(server, "/api/character", { token, name, cls: "mage" });
  for (const name of ["ışık", "ZEVRA"]) {
    // "Zevra" is taken, too: it signs the game's own letters.
    const twin = post(server, "/api/character", { token, name, cls: "warrior" });
    await expect(twin).rejects.toMatchObject({ status: 409 });
  }
  await post(server, "/api/character", { token, name: "Isik", cls: "warrior", flag: "tr" });
  const fifth = post(server, "/api/character", { token, name: "Fazla", cls: "warrior" });
  await expect(fifth).rejects.toMatchObject({ status: 409 });
  const { characters, max, channels } = await post(server, "/api/characters", { token });
  expect([characters.length, max, channels.ova?.length]).toEqual([4, 4, 2]);
});

test("two tabs play two characters of one account, each its own", async () => {
  const first = await enter(server, "Ikiz");
  const token = (await post(server, "/api/login", { username: "Ikiz", password: "parola123" })).token;
  await post(server, "/api/character", { token, name: "Tekiz", cls: "mage" });
  const second = new TestPlayer(server, "Tekiz", token);
  await second.join();
  await first.change(() => server.world.playerNamed("Ikiz")!.travel({ mapId: "sonbahar", channel: 1, x: 0, z: 0 }));
  expect([first.me.name, second.me.name, second.closeCode]).toEqual(["Ikiz", "Tekiz", 0]);
  await first.room.leave();
  await second.room.leave();
});

test.each(["/matchmake/joinOrCreate/world", "/api/login"])("a huge body to %s is refused unread", async (path) => {
  const body = JSON.stringify({ token: "x".repeat(70_000) });
  const headers = { "Content-Type": "application/json" };
  expect((await fetch(server.url + path, { method: "POST", headers, body })).status).toBe(413);
});

test("files outside the asset folder stay there, and a missing one is a real 404", async () => {
  for (const path of [
    "/assets/yok.glb",
    "/assets/..%2f..%2fpackage.json",
    "/icons/%2e%2e/%2e%2e/package.json",
    "/api/yok",
  ])
    expect((await fetch(server.url + path)).status, path).toBe(404);
});
