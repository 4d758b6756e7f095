// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";

const update = vi.hoisted(() => {
  const update = vi.fn();
  const info = () =>
    JSON.stringify({ shell: 1, buildId: "aaaaaaaa", bundledBuildId: "aaaaaaaa", server: "http://game.test" });
  Object.assign(globalThis, { ZevraNative: { info, update } });
  return update;
});

import { dispatchNativeEvent } from "#platform/native-bridge";
import { runUpdateCheck } from "./app-update";

test("a download that falls silent can be started anew", async () => {
  vi.useFakeTimers();
  vi.spyOn(globalThis, "fetch").mockImplementation(async () => Response.json({ buildId: "bbbbbbbb" }));
  void runUpdateCheck(document.body);
  await vi.advanceTimersByTimeAsync(0);
  for (let done = 1; done <= 3; done++) {
    dispatchNativeEvent(JSON.stringify({ type: "update", state: "progress", done, total: 9 }));
    await vi.advanceTimersByTimeAsync(50_000);
    expect(document.body.textContent).toContain("Yeni sürüm indiriliyor");
  }
  await vi.advanceTimersByTimeAsync(20_000);
  expect(document.body.textContent).toContain("Güncelleme indirilemedi");
  document.querySelector("button")!.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(update).toHaveBeenCalledTimes(2);
});
