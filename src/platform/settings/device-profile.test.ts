import { expect, test } from "vitest";
import { computeRenderProfile, isTouchDevice } from "./device-profile";

test.each([
  { device: { touch: false, dpr: 3, safe: false }, cap: null, ratio: null },
  { device: { touch: true, dpr: 2, safe: false }, cap: 1024, ratio: 1.3 },
  { device: { touch: true, dpr: 3, safe: false }, cap: 1024, ratio: 1.5 },
  { device: { touch: true, dpr: 0.8, safe: false }, cap: 1024, ratio: 0.8 },
  { device: { touch: true, dpr: Number.NaN, safe: false }, cap: 1024, ratio: 1 },
  { device: { touch: false, dpr: 2, safe: true }, cap: 512, ratio: 1 },
])("$device", ({ device, cap, ratio }) => {
  expect(computeRenderProfile(device)).toEqual({
    mobile: device.touch,
    safe: device.safe,
    textureCap: cap,
    maxPixelRatio: ratio,
  });
});

test("a laptop with a touch screen is no touch device", () => {
  expect(isTouchDevice({ coarse: false, hover: true, maxTouchPoints: 10 })).toBe(false);
  expect(isTouchDevice({ coarse: false, hover: false, maxTouchPoints: 5 })).toBe(true);
});
