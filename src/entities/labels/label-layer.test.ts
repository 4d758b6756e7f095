// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { appendEl } from "#platform/page/elements";
import { LabelLayer } from "./label-layer";
import { WebglAtlas } from "./webgl-atlas";

vi.mock("./label-painter", () => ({ paintLabel() {} }));

test("whoever comes into sight has a name, however many others had theirs before", () => {
  // Time stands still, else some names would be painted only in the next frame.
  vi.spyOn(performance, "now").mockReturnValue(0);
  const drawImage = vi.fn();
  const canvas = { width: 0, height: 0 };
  const pen: object = new Proxy({ drawImage, canvas }, { get: (own, name) => Reflect.get(own, name) ?? (() => pen) });
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(pen as never);
  vi.spyOn(WebglAtlas, "on").mockReturnValue(null);
  const size = vi.spyOn(HTMLElement.prototype, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, 600, 100));
  const layer = new LabelLayer(document.body);
  const names = Array.from({ length: 200 }, () => appendEl("div", null, document.body));
  const look = (from: number, count = 8): number => {
    drawImage.mockClear();
    layer.begin();
    for (const name of names.slice(from, from + count)) layer.place(name, 9, 9);
    layer.end();
    // Calls with fewer arguments copy images into the atlas.
    return drawImage.mock.calls.filter((values) => values.length > 3).length;
  };
  for (let from = 0; from < names.length; from += 8) expect(look(from)).toBe(8);
  size.mockReturnValue(new DOMRect(0, 0, 600, 200)); // large labels, with a title and a guild
  expect(look(0)).toBe(8);
  expect(look(100, 60)).toBeLessThan(60); // the atlas of a phone is too small for all of them at once
  look(152);
  expect(look(152)).toBe(8);
  size.mockReturnValue(new DOMRect(0, 0, 3000, 200)); // on a page that is zoomed far
  expect(look(0)).toBe(8);
});
