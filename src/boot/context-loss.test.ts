// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { reloadPage } from "#platform/page/reload-page";
import { worldPresence } from "#platform/server/room-link";
import { isSafeGraphics } from "#platform/settings/device-profile";
import { showBootError } from "./boot-error";
import { watchContextLoss } from "./context-loss";

vi.mock("#platform/page/reload-page", () => ({ reloadPage: vi.fn() }));
vi.mock("./boot-error", () => ({ showBootError: vi.fn() }));

const canvas = document.createElement("canvas");
const hidden = vi.spyOn(document, "hidden", "get");
watchContextLoss(canvas);

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(reloadPage).mockClear();
  hidden.mockReturnValue(true);
});

test("graphics that are lost in the background come back as they were", async () => {
  canvas.dispatchEvent(new Event("webglcontextlost"));
  document.dispatchEvent(new Event("visibilitychange"));
  expect(reloadPage).not.toHaveBeenCalled(); // a reload would clear the sign-in form

  worldPresence.inWorld = true;
  canvas.dispatchEvent(new Event("webglcontextlost"));
  expect(reloadPage).not.toHaveBeenCalled();
  hidden.mockReturnValue(false);
  let isOnline = false;
  vi.stubGlobal("fetch", async () => {
    if (isOnline) return new Response("{}");
    throw new TypeError("Failed to fetch");
  });
  document.dispatchEvent(new Event("visibilitychange"));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reloadPage, "a phone that has just woken up may have no network").not.toHaveBeenCalled();
  isOnline = true;
  await vi.advanceTimersByTimeAsync(5000);
  expect(reloadPage).toHaveBeenCalledOnce();
  expect(showBootError).not.toHaveBeenCalled();
  expect(isSafeGraphics()).toBe(false);
});

test("a forgotten phone throws nobody out who plays on another device by now", async () => {
  vi.stubGlobal("fetch", async () => new Response("{}"));
  worldPresence.inWorld = true;
  canvas.dispatchEvent(new Event("webglcontextlost"));
  worldPresence.hasEnded = () => true;
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  canvas.dispatchEvent(new Event("webglcontextlost"));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reloadPage).not.toHaveBeenCalled();
  expect(showBootError).not.toHaveBeenCalled();
});
