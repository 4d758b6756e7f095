import sharp from "sharp";
import { expect } from "vitest";

/** Runs in the page, for the last look at it: leaves nothing but the land, and draws it. */
export async function showLand(): Promise<void> {
  for (const element of document.querySelectorAll<HTMLElement>("body > :not(#game)")) element.style.opacity = "0";
  Object.assign(globalThis, { drawsAll: true });
  for (let frame = 0; frame < 5; frame++) await new Promise((drawn) => requestAnimationFrame(drawn));
}

/** Fails for a land that is black, empty or of one colour, whatever stands on it. */
export async function expectLand(picture: Buffer): Promise<void> {
  const { data } = await sharp(picture)
    .removeAlpha()
    .resize(96, 54, { fit: "fill" })
    .raw()
    .toBuffer({ resolveWithObject: true });
  const places = data.length / 3;
  const colours = new Map<number, number>();
  let dark = 0;
  for (let at = 0; at < data.length; at += 3) {
    const [red, green, blue] = data.subarray(at, at + 3) as unknown as [number, number, number];
    if (Math.max(red, green, blue) < 24) dark++;
    const colour = ((red >> 4) << 8) | ((green >> 4) << 4) | (blue >> 4);
    colours.set(colour, (colours.get(colour) ?? 0) + 1);
  }
  expect(dark / places, "share of the picture that is black").toBeLessThan(0.3);
  expect(Math.max(...colours.values()) / places, "share of the picture that has one colour").toBeLessThan(0.5);
}
