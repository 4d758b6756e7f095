// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { WorldRoom } from "#platform/server/room-link";
import type { LeavingSession } from "./leave-world";

vi.hoisted(() => {
  const page = { game: document.createElement("canvas"), ui: document.createElement("div") };
  for (const [id, element] of Object.entries(page)) document.body.append(Object.assign(element, { id }));
});
const reload = vi.hoisted(() => vi.fn());
vi.mock("#platform/page/reload-page", () => ({ reloadPage: reload }));

import { uiRoot } from "#platform/page/page";
import { ApiError, ServerApi } from "#platform/server/server-api";
import { returnScreenStore, sessionTokenStore, teleportTargetStore } from "#platform/server/session-stores";
import { combatLogoutCheck } from "./combat-logout";
import { watchConnection } from "./connection-watch";
import { changeMap, leaveWorld, showDisconnect, showReplaced } from "./leave-world";
import { OtherTabs } from "./other-tabs";
import { onRoomClosed } from "./room-closed";

let session: LeavingSession;
let leaveRoom: ReturnType<typeof vi.fn>;
const refuse = vi.fn();
const sure = () => Promise.resolve(true);

beforeEach(() => {
  vi.useFakeTimers();
  reload.mockClear();
  refuse.mockClear();
  leaveRoom = vi.fn(() => Promise.resolve());
  vi.spyOn(ServerApi, "status").mockResolvedValue({} as never);
  session = {
    room: { leave: leaveRoom } as unknown as WorldRoom,
    token: "held since the start",
    ended: false,
    teleporting: false,
    teleportTarget: "",
    lastOwnHitAt: null,
    fadeOut: vi.fn(),
    stopInput: vi.fn(() => expect(session.ended).toBe(false)),
  };
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("a change of map runs once and remembers where it leads", async () => {
  session.teleportTarget = "Buz Vadisi";
  changeMap(session);
  session.teleportTarget = "";
  changeMap(session);
  showDisconnect(session, "Bağlantı koptu", "");
  expect(uiRoot.textContent).not.toContain("koptu");
  await vi.advanceTimersByTimeAsync(450);
  expect(uiRoot.textContent).toContain("Buz Vadisi");
  expect(reload).toHaveBeenCalledTimes(1);
  expect(teleportTargetStore.take()).toBe("Buz Vadisi");
});

test.each([
  { way: "to another map", leave: () => changeMap(session) },
  { way: "to the characters", leave: () => leaveWorld(session, "characters", { confirm: sure, refuse }) },
])("on the way $way the page waits until a server can give it anew", async ({ leave }) => {
  const status = vi.mocked(ServerApi.status).mockRejectedValue(new ApiError("Sunucuya ulaşılamadı.", 0));
  void leave();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reload).not.toHaveBeenCalled();
  status.mockResolvedValue({} as never);
  uiRoot.querySelector("button")!.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(reload).toHaveBeenCalledTimes(1);
});

test("a server that is busy holds up no journey", async () => {
  vi.mocked(ServerApi.status).mockRejectedValue(new ApiError("Çok fazla istek", 429));
  changeMap(session);
  await vi.advanceTimersByTimeAsync(450);
  expect(reload).toHaveBeenCalledOnce();
});

test("the page stays as long as no server could give it anew", async () => {
  const status = vi.mocked(ServerApi.status).mockRejectedValue(new ApiError("Sunucuya ulaşılamadı.", 0));
  showDisconnect(session, "Bağlantı koptu", "");
  const button = uiRoot.querySelector("button")!;
  button.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(uiRoot.textContent).toContain("ulaşılamadı");
  expect(reload).not.toHaveBeenCalled();
  status.mockRejectedValue(new ApiError("Bakım var.", 503));
  button.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(reload).toHaveBeenCalledTimes(1);
});

test("a server that says nothing can be asked again, and has longer for its answer each time", async () => {
  vi.mocked(ServerApi.status).mockRestore();
  vi.spyOn(AbortSignal, "timeout").mockImplementation((ms) => {
    const waiting = new AbortController();
    setTimeout(() => waiting.abort(), ms);
    return waiting.signal;
  });
  const silence = (_: unknown, { signal }: RequestInit = {}) =>
    new Promise<Response>((_, fail) => signal?.addEventListener("abort", fail));
  const ask = vi.spyOn(globalThis, "fetch").mockImplementation(silence);
  showDisconnect(session, "Bağlantı koptu", "");
  const button = uiRoot.querySelector("button")!;
  button.click();
  await vi.advanceTimersByTimeAsync(8000);
  expect([button.disabled, uiRoot.textContent?.includes("ulaşılamadı")]).toEqual([false, true]);
  button.click();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(button.disabled).toBe(true);
  await vi.advanceTimersByTimeAsync(1000);
  ask.mockResolvedValue(Response.json({}));
  button.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(reload).toHaveBeenCalledTimes(1);
  vi.restoreAllMocks();
});

test("a room that never answers does not keep the player", async () => {
  leaveRoom.mockReturnValue(new Promise(() => {}));
  const leaving = leaveWorld(session, "characters", { confirm: sure, refuse });
  await vi.advanceTimersByTimeAsync(3000);
  await leaving;
  expect(returnScreenStore.take()).toBe("characters");
  expect(reload).toHaveBeenCalledTimes(1);
});

test("logging out ends the newest session, not the one from the start", async () => {
  const logout = vi.spyOn(ServerApi, "logout").mockRejectedValue(new Error("offline"));
  sessionTokenStore.set("after the new password");
  leaveRoom.mockImplementation(() => Promise.resolve(expect(sessionTokenStore.get()).toBeNull())); // already cleared
  await leaveWorld(session, "login", { confirm: sure, refuse });
  for (const farewell of [session.stopInput, leaveRoom]) expect(farewell).toHaveBeenCalledOnce();
  expect(uiRoot.textContent).toContain("kaydediliyor");
  expect(logout).toHaveBeenCalledExactlyOnceWith("after the new password", null);
  expect(sessionTokenStore.get()).toBeNull();
});

test("a blow while the question is open keeps the player in the fight", async () => {
  const confirm = async () => {
    session.lastOwnHitAt = performance.now() - 2200;
    return true;
  };
  await leaveWorld(session, "login", { confirm, refuse });
  expect(refuse).toHaveBeenCalledExactlyOnceWith("Savaştayken çıkamazsın. 3 sn sonra tekrar dene.");
  expect(session.ended).toBe(false);
  expect(leaveRoom).not.toHaveBeenCalled();
  expect(combatLogoutCheck(5000, 0)).toEqual({ ok: true });
});

test("the banner counts the attempts, and the server is looked for three times", async () => {
  const handlers: Record<string, () => void> = {};
  const reconnection = { retryCount: 0 };
  const on = (name: string) => (handler: () => void) => {
    handlers[name] = handler;
  };
  const findServer = watchConnection({
    ...session.room,
    reconnection,
    onDrop: on("drop"),
    onReconnect: on("reconnect"),
    onLeave: on("leave"),
  } as unknown as WorldRoom);
  const banner = document.querySelector<HTMLElement>(".reconnect-banner")!;
  handlers.drop!();
  reconnection.retryCount = 3;
  vi.advanceTimersByTime(500);
  expect(banner.textContent).toBe("Yeniden bağlanılıyor… (deneme 3)");
  handlers.reconnect!();
  expect(banner.hidden).toBe(true);
  handlers.drop!();
  handlers.leave!();
  vi.advanceTimersByTime(500);
  expect(banner.hidden).toBe(true);
  const status = vi.mocked(ServerApi.status).mockRejectedValue(new Error("offline"));
  const search = findServer();
  await vi.advanceTimersByTimeAsync(6000);
  expect(await search).toBe(false);
  expect(status).toHaveBeenCalledTimes(3);
  expect(banner.hidden).toBe(true);
  status.mockResolvedValue({ maintenance: false, message: "" } as never);
  void findServer();
  await vi.advanceTimersByTimeAsync(3000);
  expect(reload).toHaveBeenCalledTimes(1);
});

test("a page that the browser's back button brings back enters the world anew", () => {
  const hear = vi.fn();
  watchConnection({ onDrop: hear, onReconnect: hear, onLeave: hear } as unknown as WorldRoom);
  dispatchEvent(Object.assign(new Event("pageshow"), { persisted: false }));
  expect(reload).not.toHaveBeenCalled();
  dispatchEvent(Object.assign(new Event("pageshow"), { persisted: true }));
  expect(reload).toHaveBeenCalled();
});

test.each([
  { code: 4000, shows: "Bağlantı koptu", ended: true },
  { code: 4001, shows: "Bağlantı koptu", ended: true },
  { code: 4100, shows: "", ended: false },
])("close code $code shows '$shows'", async ({ code, shows, ended }) => {
  uiRoot.replaceChildren();
  await onRoomClosed({ ...session, findServer: async () => false, otherTabs: new OtherTabs(), parts: {} }, code);
  expect(uiRoot.textContent).toContain(shows);
  expect(uiRoot.childElementCount > 0).toBe(ended);
});

test("a tab that was away for too long comes back when the player looks at it, unless another one plays", async () => {
  const findServer = vi.fn(async () => true);
  const forgotten = { ...session, findServer, otherTabs: new OtherTabs(), parts: {} };
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  const look = () => {
    hidden.mockReturnValue(false);
    document.dispatchEvent(new Event("visibilitychange"));
  };
  let closed = onRoomClosed(forgotten, 4003);
  await Promise.resolve();
  expect(findServer).not.toHaveBeenCalled();
  look();
  await closed;
  expect(findServer).toHaveBeenCalledTimes(1);

  hidden.mockReturnValue(true);
  closed = onRoomClosed(forgotten, 4003);
  forgotten.otherTabs.announce("Avcı");
  vi.useRealTimers();
  new OtherTabs().announce("Yolcu");
  new OtherTabs().announce("Avcı");
  await vi.waitUntil(() => forgotten.otherTabs.havePlayer);
  look();
  await closed;
  expect(findServer).toHaveBeenCalledTimes(1);
  expect(uiRoot.textContent).toContain("başka bir sekmede");
});

test("whose character plays elsewhere brings it back by the button alone, not by a page that loads itself anew", async () => {
  showReplaced(session, "Karakterin başka bir yerden oyuna girdi");
  expect(returnScreenStore.take()).toBe("characters");
  returnScreenStore.set("characters");
  uiRoot.querySelector("button")!.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(reload).toHaveBeenCalledOnce();
  expect(returnScreenStore.take()).toBeNull();
});
