// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { freePlace } from "./free-place";

const own = new DOMRect(100, 100, 200, 40);
const boss = new DOMRect(120, 60, 160, 70);
const target = new DOMRect(120, 150, 160, 50);
const party = new DOMRect(0, 100, 80, 300);

test.each([
  { rule: "stays where nothing is in its way", others: [party], way: "down", y: 100 },
  { rule: "goes on until all are passed", others: [target, boss], way: "down", y: 208 },
  { rule: "takes a gap that is high enough", others: [boss, new DOMRect(120, 190, 160, 50)], way: "down", y: 138 },
  { rule: "climbs as well", others: [boss], way: "up", y: 12 },
] as const)("a part of the display $rule", ({ others, way, y }) => {
  expect(freePlace(own, others, way).y).toBe(y);
});
