// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { ApiError, ServerApi } from "#platform/server/server-api";
import { returnScreenStore, sessionTokenStore } from "#platform/server/session-stores";
import { isSafeGraphics } from "#platform/settings/device-profile";
import { showBootError } from "./boot-error";

test("the light graphics that a player chooses outlast the reload, even where the browser refuses storage", async () => {
  vi.spyOn(window, "sessionStorage", "get").mockImplementation(() => {
    throw new DOMException("The operation is insecure.", "SecurityError");
  });
  vi.spyOn(location, "reload").mockReturnValue();
  vi.spyOn(ServerApi, "status").mockResolvedValue({} as never);
  expect(isSafeGraphics()).toBe(false);
  showBootError("Oyun açılamadı", "");
  document.querySelector<HTMLElement>(".boot-error-actions > :last-child")!.click();
  await vi.waitFor(() => expect(location.reload).toHaveBeenCalledOnce());
  expect(isSafeGraphics()).toBe(true);
});

test("without a network the start that failed stays on the screen, in place of the browser's own error page", async () => {
  const load = vi.spyOn(location, "reload").mockReset();
  const status = vi.spyOn(ServerApi, "status").mockRejectedValue(new ApiError("Sunucuya ulaşılamadı.", 0));
  showBootError("Oyun açılamadı", "");
  const button = document.querySelector<HTMLButtonElement>(".boot-error-actions > .primary")!;
  button.click();
  await vi.waitFor(() => expect(document.body.textContent).toContain("ulaşılamadı"));
  expect(load).not.toHaveBeenCalled();
  status.mockResolvedValue({} as never);
  button.click();
  await vi.waitFor(() => expect(load).toHaveBeenCalledOnce());
});

test("a land that can't be built, or costs the graphics each time, leaves the way to the other characters", async () => {
  const load = vi.spyOn(location, "reload").mockReset();
  vi.spyOn(ServerApi, "status").mockResolvedValue({} as never);
  sessionTokenStore.set("t1");
  showBootError("Grafik belleği yetmedi", "");
  document.querySelector<HTMLElement>("#btn-other-character")!.click();
  await vi.waitFor(() => expect(load).toHaveBeenCalledOnce());
  expect(returnScreenStore.take()).toBe("characters");
});
