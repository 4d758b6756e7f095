// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { ApiError } from "#platform/server/server-api";
import { resumeDeviceSession } from "./device-session";

test.each([
  { rule: "who is refused signs in anew", newer: null, outcome: "ended", left: null },
  { rule: "a token that another tab has just got counts", newer: "new", outcome: "ok", left: "newest" },
])("$rule", async ({ newer, outcome, left }) => {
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
    kept = newer ?? kept;
    throw new ApiError("Oturum bitti", 401);
  });
  expect((await resumeDeviceSession(store as never, resume as never)).kind).toBe(outcome);
  expect(kept).toBe(left);
});
