// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { isSafeGraphics } from "#platform/settings/device-profile";
import { showBootError } from "./boot-error";

test("the light graphics that a player chooses outlast the reload, even where the browser refuses storage", () => {
  vi.spyOn(window, "sessionStorage", "get").mockImplementation(() => {
    throw new DOMException("The operation is insecure.", "SecurityError");
  });
  vi.spyOn(location, "reload").mockReturnValue();
  expect(isSafeGraphics()).toBe(false);
  showBootError("Oyun açılamadı", "");
  document.querySelector<HTMLElement>(".boot-error-actions > :last-child")!.click();
  expect(location.reload).toHaveBeenCalledOnce();
  expect(isSafeGraphics()).toBe(true);
});
