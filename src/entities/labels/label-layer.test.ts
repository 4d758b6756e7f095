// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { appendEl } from "#platform/page/elements";
import { LabelLayer } from "./label-layer";
import { WebglAtlas } from "./webgl-atlas";

vi.mock("./label-painter", () => ({ paintLabel() {} }));

test("whoever comes into sight has a name, however many others had theirs before", () => {
  vi.spyOn(performance, "now").mockReturnValue(0); // painting a name takes no time, else some wait for the next frame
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
    return drawImage.mock.calls.filter((values) => values.length > 3).length; // the others go into the atlas
  };
  for (let from = 0; from < names.length; from += 8) expect(look(from)).toBe(8);
  size.mockReturnValue(new DOMRect(0, 0, 600, 200)); // with a title and a guild
  expect(look(0)).toBe(8);
  expect(look(100, 60)).toBeLessThan(60); // more than a phone has room for, but only as long as all are there
  look(152);
  expect(look(152)).toBe(8);
});
