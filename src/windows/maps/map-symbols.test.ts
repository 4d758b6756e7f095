import { expect, test } from "vitest";
import type { Pen } from "./map-shapes";
import { type MapContent, MapSymbols } from "./map-symbols";

test("a name that would lie on another is left out", () => {
  const written: string[] = [];
  const pen = {
    measureText: (text: string) => ({
      actualBoundingBoxLeft: 0,
      actualBoundingBoxRight: 10 * text.length,
      actualBoundingBoxAscent: 5,
      actualBoundingBoxDescent: 5,
    }),
    strokeText() {},
    fillText: (text: string) => written.push(text),
  };
  const symbols = new MapSymbols(pen as unknown as Pen, {} as MapContent, () => true, 1, null);
  symbols.name("Arena", 100, 100, "");
  symbols.name("Şehir", 140, 104, "");
  symbols.name("Geçit", 160, 100, "");
  symbols.name("Bekçi", 100, 120, "");
  expect(written).toEqual(["Arena", "Geçit", "Bekçi"]);
});
