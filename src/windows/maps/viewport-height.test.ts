// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { trackViewportHeight } from "./viewport-height";

test("a keyboard takes its part of the height, zooming into the page none", () => {
  const viewport = Object.assign(new EventTarget(), { height: 720, scale: 1 });
  vi.stubGlobal("visualViewport", viewport);
  trackViewportHeight();
  const resized = (height: number, scale: number) => {
    Object.assign(viewport, { height, scale });
    viewport.dispatchEvent(new Event("resize"));
    return document.documentElement.style.getPropertyValue("--app-vh");
  };
  expect([resized(360, 2), resized(410, 1)]).toEqual(["720px", "410px"]);
  vi.unstubAllGlobals();
});
