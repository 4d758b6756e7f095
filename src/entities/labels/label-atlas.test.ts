import { expect, test } from "vitest";
import type { Room } from "./label-atlas";
import { WebglAtlas } from "./webgl-atlas";

const LARGEST = 4096;

/** A graphics card that takes every order. */
const card = new Proxy({} as Record<string, unknown>, {
  get: (_, name) => (name === "getParameter" ? () => LARGEST : /^[A-Z]/.test(String(name)) ? 1 : () => ({})),
});

const canvas = (width: number, height: number) => ({ width, height, getContext: () => card }) as never;

function overlap(a: Room, b: Room): boolean {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

test("names that come, grow and go never lie on one another", () => {
  const sheet = WebglAtlas.on(canvas(800, 600))!;
  const rooms: (Room | null)[] = Array.from({ length: 60 }, () => null);
  for (let step = 0; step < 1500; step++) {
    const at = (step * 7) % rooms.length;
    const old = rooms[at]!;
    if (old && step % 5 === 0) {
      sheet.free(old);
      rooms[at] = null;
      continue;
    }
    const [width, height] = [40 + ((step * 37) % 400), 30 + ((step * 13) % 90)];
    const room = sheet.put(canvas(width, height), old);
    expect(room?.width).toBeGreaterThanOrEqual(width);
    expect(room?.height).toBeGreaterThanOrEqual(height);
    rooms[at] = room;
  }
  const there = rooms.filter((room) => room !== null);
  expect(there.length).toBeGreaterThan(30);
  expect(there.some((a, i) => there.slice(i + 1).some((b) => overlap(a, b)))).toBe(false);
  expect(Math.max(...there.map(({ y, height }) => y + height))).toBeLessThanOrEqual(LARGEST);
});
