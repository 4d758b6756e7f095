import { expect, test } from "vitest";
import { gaitFor } from "./horse-gait";

test.each([
  { speed: 0.34, previous: null, gait: null },
  { speed: 0.35, previous: null, gait: { clip: "Run", rate: 0.3 } },
  { speed: 8, previous: "Run" as const, gait: { clip: "Run", rate: 1.28 } },
  { speed: 8, previous: "Gallop" as const, gait: { clip: "Gallop", rate: 8 / 12.42 } },
  { speed: 30, previous: null, gait: { clip: "Gallop", rate: 1.6 } },
])("$speed m/s after $previous", ({ speed, previous, gait }) => {
  expect(gaitFor(speed, previous)).toEqual(gait);
});
