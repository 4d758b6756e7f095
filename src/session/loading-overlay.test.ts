// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { makeElement } from "#platform/page/elements";

test("the bar is empty until the first file has come", async () => {
  document.body.append(makeElement("canvas", { id: "game" }), makeElement("div", { id: "ui" }));
  const { LoadingOverlay } = await import("./loading-overlay");
  const overlay = new LoadingOverlay();
  const shown = () => document.querySelector(".loading-pct")?.textContent;
  overlay.showProgress(0, 0);
  expect(shown()).toBe("%0");
  overlay.showProgress(7, 7);
  expect(shown()).toBe("%100");
});
