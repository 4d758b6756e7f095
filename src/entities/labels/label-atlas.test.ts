import { expect, test } from "vitest";
import type { AtlasSlot } from "./label-atlas";
import { WebglAtlas } from "./webgl-atlas";

const LARGEST = 4096;

/** A fake WebGL context that accepts every call. */
const gl = new Proxy({} as Record<string, unknown>, {
  get: (_, name) => (name === "getParameter" ? () => LARGEST : /^[A-Z]/.test(String(name)) ? 1 : () => ({})),
});

const canvas = (width: number, height: number) => ({ width, height, getContext: () => gl }) as never;

function overlap(a: AtlasSlot, b: AtlasSlot): boolean {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

test("names that come, grow and go never lie on one another, and always find room on a phone", () => {
  const atlas = WebglAtlas.on(canvas(800, 600))!;
  const slots: (AtlasSlot | null)[] = Array.from({ length: 40 }, () => null);
  for (let step = 0; step < 3000; step++) {
    const at = (step * 7) % slots.length;
    const old = slots[at]!;
    if (old && step % 5 === 0) {
      atlas.free(old);
      slots[at] = null;
      continue;
    }
    const [width, height] = [200 + ((step * 37) % 500), 130 + ((step * 13) % 130)];
    const slot = atlas.put(canvas(width, height), old);
    expect(slot?.width).toBeGreaterThanOrEqual(width);
    expect(slot?.height).toBeGreaterThanOrEqual(height);
    slots[at] = slot;
  }
  const there = slots.filter((slot) => slot !== null);
  expect(there.length).toBeGreaterThan(20);
  expect(there.some((a, i) => there.slice(i + 1).some((b) => overlap(a, b)))).toBe(false);
  expect(Math.max(...there.map(({ y, height }) => y + height))).toBeLessThanOrEqual(LARGEST);
});
