// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { worldPresence } from "#platform/server/room-link";
import { reload, showBootError, useSafeGraphics } from "./boot-error";
import { watchContextLoss } from "./context-loss";

vi.mock("./boot-error", () => ({ reload: vi.fn(), showBootError: vi.fn(), useSafeGraphics: vi.fn() }));

test("graphics that are lost in the background come back as they were", () => {
  const canvas = document.createElement("canvas");
  watchContextLoss(canvas);
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  canvas.dispatchEvent(new Event("webglcontextlost"));
  document.dispatchEvent(new Event("visibilitychange"));
  expect(reload).not.toHaveBeenCalled(); // it would empty the form of whoever signs in

  worldPresence.inWorld = true;
  canvas.dispatchEvent(new Event("webglcontextlost"));
  expect(reload).not.toHaveBeenCalled();
  hidden.mockReturnValue(false);
  document.dispatchEvent(new Event("visibilitychange"));
  expect(reload).toHaveBeenCalledOnce();
  expect(showBootError).not.toHaveBeenCalled();
  expect(useSafeGraphics).not.toHaveBeenCalled();
});
