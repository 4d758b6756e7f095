import { expect, test } from "vitest";
import { MinimapMarks } from "../../session/travel/minimap-marks";
import { scaleLength } from "./big-map";
import { isDoubleTap, pickMapMark } from "./map-picking";
import { BIG_SIDE, mapToWorld, panBy, wholeMap, worldToMap, zoomAt } from "./map-view";

test("a place stays under the pointer while the map grows, and its edge never comes into view", () => {
  const view = wholeMap();
  const pointed = mapToWorld(view, 400, 500, 200);
  zoomAt(view, 2, 500, 200);
  expect(mapToWorld(view, 400, 500, 200).x).toBeCloseTo(pointed.x);
  const at = { px: 0, py: 0 };
  worldToMap(view, 400, pointed.x, pointed.z, at);
  expect(at.px).toBeCloseTo(500);
  panBy(view, 9999, -9999);
  worldToMap(view, 400, -200, -200, at);
  expect(at.px).toBeCloseTo(0);
  expect(at.py).toBeCloseTo(BIG_SIDE);
  zoomAt(view, 0.01, 0, 0);
  expect(view).toEqual(wholeMap());
});

test("a click goes to the boss, not to the player who stands nearer", () => {
  const marks = new MinimapMarks();
  marks.add(100, 100, 3, "player", "someone");
  marks.add(104, 100, 3, "monster", "wolf", false, 7, 8);
  marks.add(106, 100, 6, "boss", "khan", false, 1, 2);
  expect(pickMapMark(marks, 100, 100)).toEqual({ kind: "boss", ref: "khan", x: 1, z: 2 });
  expect(pickMapMark(marks, 300, 100)).toBeNull();
});

test.each([
  { later: 350, aside: 40, double: true },
  { later: 351, aside: 0, double: false },
  { later: 100, aside: 41, double: false },
])("two taps, $later ms and $aside pixels apart", ({ later, aside, double }) => {
  expect(isDoubleTap({ t: 1000, x: 5, y: 5 }, { t: 1000 + later, x: 5 + aside, y: 5 })).toBe(double);
});

test.each([
  [66.7, 75],
  [16.7, 15],
  [2.5, 3],
])("a bar of about %d m reads %d m", (metres, shown) => {
  expect(scaleLength(metres)).toBe(shown);
});
