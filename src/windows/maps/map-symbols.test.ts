import { expect, test } from "vitest";
import type { Pen } from "./map-shapes";
import { type MapContent, MapSymbols } from "./map-symbols";
import { MinimapMarks } from "./minimap-marks";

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

test.each([
  { where: "in a land", dungeon: undefined, marks: ["Işınlayıcı", "Demirci"] },
  { where: "in a dungeon", dungeon: {}, marks: [] },
])("townsfolk on the map $where: $marks", ({ dungeon, marks: expected }) => {
  const pen: object = new Proxy({}, { get: () => () => pen, set: () => true });
  const marks = new MinimapMarks();
  const content = {
    map: { dungeon, gates: [], teleporter: { x: 0, z: 0 }, npc: { x: 9, z: 0 } },
    monsters: new Map(),
    players: new Map(),
    ...{ stableMarker: () => null, questMarker: () => null, questGoals: () => [], far: () => [] },
    ...{ guild: () => "", party: () => new Set() },
  } as unknown as MapContent;
  new MapSymbols(pen as Pen, content, () => true, 1, marks).draw();
  expect(marks.ref).toEqual(expected);
});
