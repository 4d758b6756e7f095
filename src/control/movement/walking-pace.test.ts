import { expect, test } from "vitest";
import { WalkingPace } from "./walking-pace";

test("a horse that the server knew of earlier ends as far as the server has it", () => {
  const pace = new WalkingPace();
  const walk = (speed: number, seconds: number) => {
    let way = 0;
    for (let frame = 0; frame < seconds * 50; frame++) way += pace.step(speed, 0.02, 0.2);
    return way;
  };
  expect(walk(6, 1)).toBeCloseTo(6);
  expect(walk(10, 4)).toBeCloseTo(40 + 4 * 0.2, 2);
  expect(walk(6, 4)).toBeCloseTo(24 - 4 * 0.2, 2);
  pace.stop();
  expect(walk(10, 1)).toBeCloseTo(10);
});
