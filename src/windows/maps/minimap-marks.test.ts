import { expect, test } from "vitest";
import { groupMarks, type MarkEntry, MinimapMarks } from "./minimap-marks";

const mark = (kind: MarkEntry["kind"], name: string, level = 0, extra = ""): MarkEntry => ({
  kind,
  name,
  level,
  extra,
});

test("equal marks share a row, bosses come first", () => {
  const rows = groupMarks([
    mark("monster", "Kurt", 3),
    mark("monster", "Kurt", 3),
    mark("player", "Ayşe", 12, "Kanal 2"),
    mark("boss", "Ejder", 90),
  ]);
  expect(rows.map(({ text }) => text)).toEqual(["Ejder Sv.90", "Ayşe Sv.12 · Kanal 2", "Kurt Sv.3 ×2"]);
});

test("the last row counts those that find no place", () => {
  const rows = groupMarks(Array.from({ length: 10 }, (_, i) => mark("npc", `Köylü ${i}`)));
  expect(rows).toHaveLength(8);
  expect(rows[7]).toEqual({ kind: "monster", text: "+3 diğer", count: 3 });
});

test("the pointer finds marks a little beside it, but none of the last frame", () => {
  const marks = new MinimapMarks();
  marks.add(0, 0, 3, "npc", "old");
  marks.add(10, 0, 3, "npc", "old");
  marks.clear();
  marks.add(0, 0, 3, "npc", "smith");
  expect(marks.near(7, 0, [5])).toEqual([0]);
  expect(marks.near(9, 0, [5])).toEqual([]);
});
