// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { appendEl } from "#platform/page/elements";
import { LabelLayer } from "./label-layer";
import { WebglAtlas } from "./webgl-atlas";

let now = 0;
let paintMs = 0;
vi.mock("./label-painter", () => ({
  paintLabel() {
    now += paintMs;
  },
}));
const drawImage = vi.fn();

beforeEach(() => {
  document.body.replaceChildren();
  vi.spyOn(performance, "now").mockImplementation(() => now);
  const canvas = { width: 0, height: 0 };
  const pen: object = new Proxy({ drawImage, canvas }, { get: (own, name) => Reflect.get(own, name) ?? (() => pen) });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  vi.spyOn(WebglAtlas, "on").mockReturnValue(null);
});

/** Draws a frame with these names. Returns how many of them are seen. */
function look(layer: LabelLayer, names: readonly HTMLElement[]): number {
  drawImage.mockClear();
  layer.begin();
  for (const name of names) layer.place(name, now, 9);
  layer.end();
  // Calls with fewer arguments copy images into the atlas.
  return drawImage.mock.calls.filter((values) => values.length > 3).length;
}

test("whoever comes into sight has a name, however many others had theirs before", () => {
  paintMs = 0; // else some names would be painted only in the next frame
  const size = vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, 600, 100));
  const layer = new LabelLayer(document.body);
  const names = Array.from({ length: 200 }, () => appendEl("div", null, document.body));
  const lookAt = (from: number, count = 8) => look(layer, names.slice(from, from + count));
  for (let from = 0; from < names.length; from += 8) expect(lookAt(from)).toBe(8);
  size.mockReturnValue(new DOMRect(0, 0, 600, 200)); // large labels, with a title and a guild
  expect(lookAt(0)).toBe(8);
  expect(lookAt(100, 60)).toBeLessThan(60); // the atlas of a phone is too small for all of them at once
  lookAt(152);
  expect(lookAt(152)).toBe(8);
  size.mockReturnValue(new DOMRect(0, 0, 3000, 200)); // on a page that is zoomed far
  expect(lookAt(0)).toBe(8);
});

test("a slow device shows all names, though those of the fighters change in every frame", async () => {
  paintMs = 2;
  const layer = new LabelLayer(document.body);
  const names = Array.from({ length: 6 }, () => appendEl("div", null, document.body));
  let seen = 0;
  for (let frame = 0; frame < 6; frame++) {
    now += 50;
    for (const fighter of names.slice(0, 4)) fighter.title = `${frame}`;
    await new Promise((done) => setTimeout(done)); // the layer is told of changes later
    seen = look(layer, names);
  }
  expect(seen).toBe(6);
});
