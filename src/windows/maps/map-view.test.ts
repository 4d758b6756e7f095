// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { scaleLength } from "./big-map";
import { isDoubleTap, pickMapMark } from "./map-picking";
import {
  applyMapView,
  BIG_SIDE,
  type ImageCrop,
  mapBounds,
  mapPixelToWorld,
  minimapImageCrop,
  panMapView,
  resetMapView,
  screenToMapView,
  worldToMapPixel,
  zoomMapViewAt,
} from "./map-view";
import { MinimapMarks } from "./minimap-marks";

test("a place stays under the pointer while the map grows, and its edge never comes into view", () => {
  const view = resetMapView();
  const at = { px: 0, py: 0 };
  const show = ({ x, z }: { x: number; z: number }) => {
    worldToMapPixel(x, z, 400, at);
    applyMapView(view, at);
  };
  const pointed = mapPixelToWorld(screenToMapView(view, 500, 200), 400);
  zoomMapViewAt(view, 2, 500, 200);
  show(pointed);
  expect([at.px, at.py]).toEqual([expect.closeTo(500), expect.closeTo(200)]);
  panMapView(view, 9999, -9999);
  show({ x: -200, z: -200 });
  expect([at.px, at.py]).toEqual([expect.closeTo(0), expect.closeTo(BIG_SIDE)]);
  zoomMapViewAt(view, 0.01, 0, 0);
  expect(view).toEqual(resetMapView());
});

test("at the edge of the map the small one shows the part that there is", () => {
  const crop: ImageCrop = { from: [0, 0, 0, 0], to: [0, 0, 0, 0] };
  const bounds = mapBounds(400);
  expect(minimapImageCrop({ x: -200, z: 170 }, 60, bounds, 2_000, crop)).toBe(true);
  expect(crop.from).toEqual([0, 0, 300, 450]);
  expect(crop.to).toEqual([85, 42.5, 85, 127.5]);
  expect(minimapImageCrop({ x: 270, z: 0 }, 60, bounds, 2_000, crop)).toBe(false);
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
