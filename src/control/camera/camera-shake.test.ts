import { expect, test } from "vitest";
import { CameraShake, SHAKE_PRESETS } from "./camera-shake";

const size = ({ x, y, z }: { x: number; y: number; z: number }) => Math.hypot(x, y, z);

test("a critical hit does not cut the fall of a boss short", () => {
  const shake = new CameraShake(() => 0.3);
  expect(shake.start(SHAKE_PRESETS.boss, 1000)).toBe(true);
  expect(shake.start(SHAKE_PRESETS.crit, 1300)).toBe(false);
  expect(size(shake.update(1310))).toBeGreaterThan(0);
  expect(shake.start(SHAKE_PRESETS.crit, 1335)).toBe(true);
  expect(size(shake.update(1455))).toBe(0);
});

test("switching it off stops it at once", () => {
  const shake = new CameraShake(() => 0.3);
  shake.start(SHAKE_PRESETS.boss, 0);
  shake.setEnabled(false);
  expect(size(shake.update(20))).toBe(0);
  expect(shake.start(SHAKE_PRESETS.boss, 30)).toBe(false);
});
