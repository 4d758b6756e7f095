// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { ApiError, ServerApi } from "#platform/server/server-api";
import { deviceSessionStore } from "#platform/server/session-stores";
import { resumeDeviceSession } from "./device-session";

test.each([
  { rule: "who is refused signs in anew", newer: null, outcome: "ended", left: null },
  { rule: "a token that another tab has just got counts", newer: "new", outcome: "ok", left: "newest" },
  { rule: "also when it is stored after the refusal", newer: "new", outcome: "ok", left: "newest", after: 300 },
])("$rule", async ({ newer, outcome, left, after = 0 }) => {
  vi.useFakeTimers();
  let kept: string | null = "old";
  const store = {
    get: () => kept,
    set(token: string) {
      kept = token;
    },
    clear() {
      kept = null;
    },
  };
  const resume = vi.fn(async (device: string) => {
    if (device === "new") return { token: "session", deviceToken: "newest" };
    if (after === 0) kept = newer ?? kept;
    else
      setTimeout(() => {
        kept = newer;
      }, after);
    throw new ApiError("Oturum bitti", 401);
  });
  const resumed = resumeDeviceSession(store as never, resume as never);
  await vi.advanceTimersByTimeAsync(500);
  expect((await resumed).kind).toBe(outcome);
  expect(kept).toBe(left);
  vi.useRealTimers();
});

test("a school's network that refuses the game forgets nobody's device", async () => {
  const device = "d".repeat(64);
  deviceSessionStore.set(device);
  vi.stubGlobal("fetch", async () => new Response("<h1>Oyun siteleri engellendi</h1>", { status: 403 }));
  const outcome = await resumeDeviceSession(deviceSessionStore, ServerApi.resume);
  expect(outcome).toEqual({ kind: "retry", message: "Sunucu hatası (403)" });
  expect(deviceSessionStore.get()).toBe(device);
  vi.unstubAllGlobals();
});
