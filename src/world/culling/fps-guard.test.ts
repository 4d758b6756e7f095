// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { FpsGuard, type FpsGuardState, fpsGuardStep } from "./fps-guard";
import { fogDensityFor, ViewDistanceController } from "./view-distance";

const START: FpsGuardState = { drop: 0, scale: 1, below: 0, above: 0 };
const run = (state: FpsGuardState, seconds: number, fps: number, maxDrop: number) => {
  let next = state;
  for (let i = 0; i < seconds; i++) next = fpsGuardStep(next, fps, maxDrop);
  return next;
};

test("view distance goes first, then resolution, and they come back the other way round", () => {
  expect(run(START, 2, 20, 3)).toMatchObject({ drop: 0, scale: 1 });
  expect(run(START, 9, 20, 3)).toMatchObject({ drop: 3, scale: 1 });
  expect(run(START, 3, 20, 0)).toMatchObject({ drop: 0, scale: 1.25 });
  expect(run(START, 60, 20, 3)).toMatchObject({ drop: 3, scale: 2 });
  const weak = { drop: 2, scale: 1.5, below: 0, above: 0 };
  expect(run(weak, 10, 60, 3)).toMatchObject({ drop: 2, scale: 1.25 });
  expect(run(weak, 30, 60, 3)).toMatchObject({ drop: 1, scale: 1 });
});

test("a single good second starts the count anew", () => {
  const state = fpsGuardStep(run(START, 2, 20, 3), 30, 3);
  expect(run(state, 2, 20, 3)).toMatchObject({ drop: 0 });
});

test("the resolution follows the zoom of the page, also while it is lowered", () => {
  let pixel = 1;
  const engine = {
    getHardwareScalingLevel: () => pixel,
    setHardwareScalingLevel(size: number) {
      pixel = size;
    },
  };
  const distance = new ViewDistanceController({ engine, skyDome: null } as never);
  distance.setScale(1.5);
  pixel /= 2; // as the engine does when the pixel ratio doubles
  distance.setScale(1.25);
  expect(pixel).toBeCloseTo(0.625);
  distance.setScale(1);
  expect(pixel).toBeCloseTo(0.5);
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("switching it off gives the chosen distance back at once", () => {
  const out = vi.fn();
  const guard = new FpsGuard({ getFps: () => 12 }, () => "far", out);
  guard.setEnabled(true);
  vi.advanceTimersByTime(3000);
  expect(out).toHaveBeenLastCalledWith("mid", 1);
  guard.setEnabled(false);
  expect(out).toHaveBeenLastCalledWith("far", 1);
  vi.advanceTimersByTime(9000);
  expect(out).toHaveBeenCalledTimes(2);
});

test("fog hides the end of the world", () => {
  expect(fogDensityFor(0.002, 100, false)).toBeCloseTo(0.022);
  expect(fogDensityFor(0.03, 100, false)).toBe(0.03);
  expect(fogDensityFor(0.002, 600, true)).toBe(0.002);
});
