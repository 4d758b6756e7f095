// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { CharacterList } from "#shared/protocol/http";

const DEVICE = "d".repeat(64);
const HERO: CharacterList = {
  characters: [{ id: 7, name: "Ayla", cls: "mage", level: 3, mapId: "ova", mapName: "Ova", channel: 2 }],
  max: 4,
  channels: {
    ova: [
      { channel: 1, status: "normal" },
      { channel: 2, status: "full" },
    ],
  },
};

const WAIT = { timeout: 4000 };

/** If `body` is undefined, the answer isn't JSON. */
type Answer = [status: number, body: object | undefined];
let answers: Record<string, Answer | "silence">;
let sent: { path: string; body: Record<string, unknown> }[];
const client = { joinOrCreate: vi.fn(), joinById: vi.fn(), hangUp: vi.fn() };
const enterWorld = vi.fn();
const prepareMap = vi.fn();
const room = { reconnection: {} };

// Imported here, because the first import is slow and would count towards the first test's timeout.
beforeAll(() => import("./connect-loop"));
afterEach(() => void vi.useRealTimers());
beforeEach(() => {
  vi.resetModules(); // each test starts like a new page
  localStorage.clear();
  sessionStorage.clear();
  history.replaceState(null, "", "/");
  document.body.replaceChildren(Object.assign(document.createElement("div"), { id: "ui" }));
  sent = [];
  answers = {
    "/api/session/resume": [200, { token: "t1", deviceToken: "e".repeat(64) }],
    "/api/login": [200, { token: "t2", hasCharacter: true }],
    "/api/characters": [200, HERO],
    "/api/location": [200, { mapId: "ova", channel: 1 }],
  };
  vi.stubGlobal("fetch", async (address: string, { body, signal }: { body?: string; signal?: AbortSignal } = {}) => {
    const path = new URL(address).pathname;
    sent.push({ path, body: JSON.parse(body ?? "{}") });
    const given = answers[path] ?? [200, {}];
    if (given === "silence") return new Promise((_, fail) => signal?.addEventListener("abort", fail));
    const [status, answer] = given;
    return new Response(JSON.stringify(answer), { status });
  });
  enterWorld.mockReset().mockResolvedValue(undefined);
  client.joinOrCreate.mockReset().mockResolvedValue(room);
  client.joinById.mockReset().mockResolvedValue(room);
});

async function openPage(loadEntrance = async () => ({ client, enterWorld, prepareMap })): Promise<void> {
  const { connectLoop } = await import("./connect-loop");
  connectLoop(loadEntrance);
}
const bodyOf = (path: string) => sent.findLast((request) => request.path === path)?.body;
const find = <T extends HTMLElement>(selector: string) =>
  vi.waitFor(() => {
    const element = document.querySelector<T>(selector);
    if (!element) throw new Error(`${selector} is not shown: ${document.body.textContent}`);
    return element;
  }, WAIT);
const press = async (selector: string) => (await find(selector)).click();
const errorText = async () => (await find(".form-error")).textContent;
async function logIn(): Promise<void> {
  (await find<HTMLInputElement>("[name=username]")).value = " ayla ";
  await press("#btn-login");
}

test("a remembered device leads to the characters, and past a full channel into the world", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  await openPage();
  const { TrackFader } = await import("#audio/track-fader");
  const endMusic = vi.spyOn(TrackFader.prototype, "end");
  await find(".char-play");
  expect(prepareMap).toHaveBeenCalledWith("ova", false); // already while the player looks at the list
  await press(".char-play");
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalledWith(room, "ova", "t1", false, 1), WAIT);
  expect(endMusic).toHaveBeenCalledOnce();
  expect(bodyOf("/api/select")).toEqual({ token: "t1", characterId: 7, channel: 1 });
  expect(localStorage.getItem("mmo_device")).toBe("e".repeat(64));
});

test("after a map change the page goes straight into the new map", async () => {
  sessionStorage.setItem("mmo_token", "t0");
  sessionStorage.setItem("mmo_teleport", "Buzul");
  answers["/api/location"] = [200, { mapId: "buzul", channel: 0 }];
  await openPage();
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalledWith(room, "buzul", "t0", true, 0));
  expect(client.joinOrCreate).toHaveBeenCalledWith("world", { token: "t0", mapId: "buzul" });
  expect(sessionStorage.getItem("mmo_teleport")).toBeNull();
});

test("whoever loads the page anew at the characters still has to choose", async () => {
  sessionStorage.setItem("mmo_token", "t0");
  sessionStorage.setItem("mmo_screen", "characters");
  for (const visit of ["first", "second"]) {
    vi.resetModules();
    document.querySelector("#ui")!.replaceChildren();
    await openPage();
    await find(".char-play");
    expect(enterWorld, visit).not.toHaveBeenCalled();
  }
  await press(".char-play");
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalled());
  expect(sessionStorage.getItem("mmo_screen")).toBeNull();
});

test("whoever loads the page anew at the question about the deletion still has to choose", async () => {
  answers["/api/account/delete/status"] = [200, { pending: true, dueAt: Date.UTC(2026, 11, 14, 12), graceDays: 14 }];
  await openPage();
  await logIn();
  await find("#btn-delete-cancel");
  vi.resetModules();
  document.querySelector("#ui")!.replaceChildren();
  await openPage();
  await press("#btn-delete-cancel");
  await find(".char-play");
});

test("a dungeon that is gone leads back to the world", async () => {
  sessionStorage.setItem("mmo_token", "t0");
  answers["/api/location"] = [200, { mapId: "ova", dungeon: { roomId: "r9", mapId: "mahzen" } }];
  client.joinById.mockRejectedValue(Object.assign(new Error("room not found"), { code: 522 }));
  await openPage();
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalledWith(room, "ova", "t0", false, 0));
  expect(client.joinById).toHaveBeenCalledWith("r9", { token: "t0", mapId: "mahzen" });
});

test("a busy room is asked twice, then the player decides", async () => {
  sessionStorage.setItem("mmo_token", "t0");
  client.joinOrCreate.mockRejectedValue(Object.assign(new Error("Karakterin hâlâ dünyada"), { code: 409 }));
  await openPage();
  const retry = await find("button.primary");
  expect(document.querySelector(".subtitle")?.textContent).toBe("Karakterin hâlâ dünyada");
  expect(client.joinOrCreate).toHaveBeenCalledTimes(2);
  client.joinOrCreate.mockResolvedValue(room);
  retry.click();
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalled());
});

test("a channel that takes nobody in leads back to the characters", async () => {
  sessionStorage.setItem("mmo_token", "t0");
  client.joinOrCreate.mockRejectedValue(Object.assign(new Error("Bu kanal dolu"), { code: 4003 }));
  await openPage();
  await press("#btn-other-character");
  await find(".char-play");
});

test.each([
  { rule: "Safari finds no server", said: "Load failed", text: "Sunucuya ulaşılamadı. Sunucu açık mı?" },
  { rule: "the network answers with a page of its own", text: "Dünyaya bağlanılamadı" },
  { rule: "the web server finds no game server", said: "Bad Gateway", code: 502, text: "Sunucu hatası (502)" },
])("players read Turkish where $rule", async ({ said, code, text }) => {
  sessionStorage.setItem("mmo_token", "t0");
  if (said) client.joinOrCreate.mockRejectedValue(Object.assign(new Error(said), { code }));
  else answers["/api/location"] = [200, undefined];
  await openPage();
  await find("button.primary");
  expect(document.querySelector(".subtitle")?.textContent).toBe(text);
});

test("nobody waits for ever for what never comes", async () => {
  vi.useFakeTimers();
  sessionStorage.setItem("mmo_token", "t0");
  const silence = new Promise<never>(() => {});
  const shown = () => [".subtitle", "button.primary"].map((part) => document.querySelector(part)?.textContent);
  const unreachable = ["Sunucuya ulaşılamadı. Sunucu açık mı?", "Tekrar dene"];

  answers["/api/location"] = "silence";
  await openPage();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shown()).toEqual(unreachable);
  expect(sent.filter(({ path }) => path === "/api/location").length).toBe(2);

  answers["/api/location"] = [200, { mapId: "ova" }];
  let enterLate = (_: object) => {};
  client.joinOrCreate.mockReturnValueOnce(new Promise((enter) => (enterLate = enter))).mockReturnValue(silence);
  document.querySelector<HTMLElement>("button.primary")!.click();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shown()).toEqual(unreachable);
  expect(client.joinOrCreate).toHaveBeenCalledTimes(2);
  const leave = vi.fn();
  enterLate({ leave });
  await vi.advanceTimersByTimeAsync(0);
  expect(leave, "a room that nobody would hear").toHaveBeenCalledOnce();

  vi.resetModules();
  await openPage(() => silence);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shown()).toEqual([expect.stringContaining("Yükleme uzun sürüyor"), "Tekrar dene"]);
});

test("a device that the server forgot shows the login with the reason", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/session/resume"] = [401, {}];
  await openPage();
  expect(await errorText()).toBe("Oturumun süresi doldu, lütfen yeniden giriş yap");
  expect(localStorage.getItem("mmo_device")).toBeNull();
});

test("without the server the device stays remembered while the player signs in by password", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/session/resume"] = [502, {}];
  await openPage();
  await press("#btn-other-login");
  await find("#btn-login");
  expect(localStorage.getItem("mmo_device")).toBe(DEVICE);
});

test("a device whose sessions are refused at once is not resumed for ever", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/characters"] = [401, {}];
  await openPage();
  expect(await errorText()).toBe("Oturumun sona ermiş, tekrar giriş yap.");
  expect(sent.filter(({ path }) => path === "/api/session/resume").length).toBe(2);
});

test.each([
  { what: "looks at the characters", path: "/api/select", button: ".char-play", characters: HERO.characters },
  { what: "makes the first character", path: "/api/character", button: "#btn-create", characters: [] },
])("a device stays remembered however often sessions end while its player $what", async (screen) => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/characters"] = [200, { ...HERO, characters: screen.characters }];
  answers[screen.path] = [401, {}];
  await openPage();
  for (const restart of [1, 2, 3]) {
    await press(`${screen.button}:not(:disabled)`);
    await vi.waitFor(() => expect(sent.filter(({ path }) => path === screen.path).length).toBe(restart));
  }
  await find(`${screen.button}:not(:disabled)`);
});

test("a refused choice comes back on a fresh list; a list that fails waits for the player", async () => {
  answers["/api/select"] = [409, { message: "Bu kanal dolu" }];
  await openPage();
  await logIn();
  await press(".char-play");
  await vi.waitFor(async () => expect(await errorText()).toBe("Bu kanal dolu"));
  const lists = () => sent.filter(({ path }) => path === "/api/characters").length;
  expect(lists()).toBe(2);

  answers["/api/select"] = [200, {}];
  answers["/api/characters"] = [500, {}];
  sessionStorage.setItem("mmo_screen", "characters");
  sent = [];
  vi.resetModules();
  await openPage();
  await vi.waitFor(() => expect(document.querySelector(".subtitle")?.textContent).toBe("Sunucu hatası (500)"));
  expect(lists()).toBe(1);
  answers["/api/characters"] = [200, HERO];
  await press("button.primary");
  await press(".char-play");
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalled());
});

test("a session that ends while a character is made leads to the login", async () => {
  answers["/api/characters"] = [200, { characters: [], max: 4, channels: {} }];
  answers["/api/character"] = [409, { message: "Bu ad alınmış" }];
  await openPage();
  await logIn();
  await press("#btn-create");
  await vi.waitFor(async () => expect(await errorText()).toBe("Bu ad alınmış"));
  expect(bodyOf("/api/character")).toEqual({ token: "t2", name: "", cls: "warrior" });
  answers["/api/character"] = [401, {}];
  await press("#btn-create");
  await find("#btn-login");
  expect(await errorText()).toBe("Oturumun sona ermiş, tekrar giriş yap.");
});

test.each<{ account: string; answer: Answer; way: string }>([
  { account: "has no character", answer: [200, { characters: [], max: 4, channels: {} }], way: "#btn-create-back" },
  { account: "can't be read", answer: [500, {}], way: "#btn-logout" },
])("a remembered account that $account leaves the way to another one", async ({ answer, way }) => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/characters"] = answer;
  await openPage();
  await press(way);
  await find("#btn-login");
  expect(bodyOf("/api/logout")).toMatchObject({ token: "t1" });
});

test("whoever is refused with characters at hand chooses another one, and makes no new one", async () => {
  sessionStorage.setItem("mmo_token", "t0");
  client.joinOrCreate.mockRejectedValue(Object.assign(new Error("Bu haritaya giremezsin"), { code: 403 }));
  await openPage();
  await find(".char-play");
  expect(await errorText()).toBe("Bu haritaya giremezsin");
});

test("a login that shall not be remembered takes the old device's place and forgets it", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/session/resume"] = [500, {}];
  await openPage();
  await press("#btn-other-login");
  await press("#remember-me");
  await logIn();
  await find(".char-play");
  expect(bodyOf("/api/login")).toEqual({ username: "ayla", password: "", replaceDevice: DEVICE });
  expect(localStorage.getItem("mmo_device")).toBeNull();
});

test.each(["/api/location", "/api/characters"])(
  "a ban told by %s leads to the sign-in, which tells why",
  async (path) => {
    sessionStorage.setItem("mmo_token", "t1");
    if (path === "/api/characters") sessionStorage.setItem("mmo_screen", "characters");
    answers[path] = [403, { message: "Yasaklı", ban: { reason: "", until: null } }];
    await openPage();
    await find("#btn-login");
  },
);

test("a banned account learns why and until when, in Turkish time", async () => {
  const ban = { reason: "", until: Date.UTC(2026, 11, 31, 21, 5) };
  answers["/api/login"] = [403, { message: "Yasaklı", ban }];
  await openPage();
  await logIn();
  expect((await find(".ban-reason")).textContent).toBe("Belirtilmedi");
  expect((await find(".ban-end")).textContent).toBe("01.01.2027 00:05 (Türkiye saati)");
  await press("#btn-banned-ok");
  await find("#btn-login");
});

test("nobody registers without consent", async () => {
  await openPage();
  await press("#btn-register");
  expect(await errorText()).toContain("kabul ettiğini işaretlemelisin");
  expect(document.activeElement?.id).toBe("onb-consent");
  expect(bodyOf("/api/register")).toBeUndefined();
});

test("the link of a password reset works once and leaves no token in the address", async () => {
  history.replaceState(null, "", "/?sifre=anahtar&kayit#x");
  await openPage();
  (await find<HTMLInputElement>("[name=newpass]")).value = "yeni-sifre";
  expect(location.search + location.hash).toBe("?kayit=#x");
  await press("#btn-reset");
  expect(await errorText()).toBe("İki şifre aynı değil");
  (await find<HTMLInputElement>("[name=newpass2]")).value = "yeni-sifre";
  await press("#btn-reset");
  await find("#btn-login");
  expect(bodyOf("/api/reset")).toEqual({ token: "anahtar", password: "yeni-sifre" });
  expect(await errorText()).toContain("Şifren değiştirildi");
});

test("the link of a password reset also works where somebody is signed in", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  sessionStorage.setItem("mmo_token", "t0");
  const follow = async () => {
    vi.resetModules();
    history.replaceState(null, "", "/?sifre=anahtar");
    await openPage();
    await find("[name=newpass]");
    expect(location.search).toBe("");
  };
  await follow();
  await press("#btn-reset-back");
  await vi.waitFor(() => expect(enterWorld).toHaveBeenCalled());
  await follow();
  await press("#btn-reset");
  await find("#btn-login");
  expect(await errorText()).toContain("Şifren değiştirildi");
  await logIn();
  await find(".char-play");
  expect(bodyOf("/api/login")).toMatchObject({ replaceDevice: DEVICE });
});

test("logging out at the characters forgets the device, whatever the server says", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/logout"] = [500, {}];
  await openPage();
  await press("#btn-logout");
  await find("#btn-login");
  expect(bodyOf("/api/logout")).toEqual({ token: "t1", device: "e".repeat(64) });
  expect(localStorage.getItem("mmo_device")).toBeNull();
});

test("an account that waits for its deletion is asked first", async () => {
  answers["/api/account/delete/status"] = [200, { pending: true, dueAt: Date.UTC(2026, 11, 14, 12), graceDays: 14 }];
  await openPage();
  await logIn();
  await press("#btn-delete-cancel");
  await find(".char-play");
  expect(bodyOf("/api/account/delete/cancel")).toEqual({ token: "t2" });
});

test("a deletion can be taken back after the session has ended at the question", async () => {
  localStorage.setItem("mmo_device", DEVICE);
  answers["/api/account/delete/status"] = [200, { pending: true, dueAt: Date.UTC(2026, 11, 14, 12), graceDays: 14 }];
  answers["/api/account/delete/cancel"] = [401, {}];
  await openPage();
  await press("#btn-delete-cancel");
  await vi.waitFor(() => expect(bodyOf("/api/account/delete/cancel")).toBeDefined());
  answers["/api/account/delete/cancel"] = [200, {}];
  answers["/api/session/resume"] = [200, { token: "t3" }];
  await press("#btn-delete-cancel:not(:disabled)");
  await find(".char-play");
  expect(bodyOf("/api/account/delete/cancel")).toEqual({ token: "t3" });
});
