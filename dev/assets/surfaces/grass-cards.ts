/** Four tufts of grass on one sheet, each twice as wide as high and growing from the foot of its quarter. */

import { mulberry32 } from "#shared/random/rng";
import { type Ramp, ramp, ramped, toGamma, toLinear } from "../kit/paint/palette";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";

/** A green with much yellow in it: dry lands tint it to the red, and a juicy one would stay green on their sand. */
export const FRESH_BLADES = ramp("28341a 3e5122 576e2e 74883a 98a44e");
/** For low quality, which loses most of that tint in bright sun and draws the desert's tufts brightest: a fresh green would glare. */
export const DRY_BLADES = ramp("2c3a1a 43582a 5c7033 6f7a3c 88864c");
const STRAW = ramp("5c4d24 8f7c38 bda651 ddca7c");
/** The game draws the cards three times as bright as the picture, but the tufts with flowers as it is: between both. */
const DRAWN_WITH = [2.7, 2.75, 2.6];
/** Rows below each tuft: in the smaller pictures for afar its foot would run into the tuft below. */
const CLEAR = 8;

export function paintGrassCards(width: number, blades: Ramp): Uint8Array {
  const height = width / 2;
  const pixels = new Uint8Array(width * height * 4);
  const sheet = new Float32Array(width * height * 4);
  for (let cell = 0; cell < 4; cell++) {
    const left = (cell % 2) * (width / 2);
    const top = Math.floor(cell / 2) * (height / 2);
    tuft(sheet, width, left, top, width / 2, height / 2, blades, 90 + cell);
  }
  const ink = [0, 0, 0];
  for (let i = 0; i < width * height; i++) {
    const alpha = sheet[i * 4 + 3] as number;
    // empty ground keeps the grass colour: what is see-through must not darken the small pictures
    ramped(blades, 0.5, ink);
    for (let k = 0; k < 3; k++) {
      const seen = (sheet[i * 4 + k] as number) * alpha + (ink[k] as number) * (1 - alpha);
      pixels[i * 4 + k] = Math.round(clamp(toGamma(toLinear(seen) / (DRAWN_WITH[k] as number))) * 255);
    }
    pixels[i * 4 + 3] = Math.round(alpha * 255);
  }
  return pixels;
}

function tuft(
  sheet: Float32Array,
  stride: number,
  left: number,
  top: number,
  width: number,
  height: number,
  green: Ramp,
  seed: number,
): void {
  const random = mulberry32(seed);
  const ink = [0, 0, 0];
  const blades = 64;
  for (let n = 0; n < blades; n++) {
    const order = n / blades;
    const middle = random() * 2 - 1;
    const root = width * (0.5 + middle * 0.27);
    const tall = height * between(random, 0.45, 0.96) * (1 - middle * middle * 0.45) * (1 - order * 0.35);
    const lean = (middle * 0.42 + (random() - 0.5) * 0.34) * height;
    const thick = width * between(random, 0.012, 0.021);
    const colours = random() < 0.12 ? STRAW : green;
    const light = 0.3 + order * 0.16 + random() * 0.12; // its foot as light as the ground
    for (let y = CLEAR; y < tall; y++) {
      const along = y / tall;
      const centre = root + lean * along * along;
      const half = thick * (1 - along ** 2.4) + 0.4;
      const row = Math.floor(top + height - 1 - y);
      for (let x = Math.floor(centre - half - 1); x <= centre + half + 1; x++) {
        if (x < 2 || x >= width - 2 || y > height - 3) continue;
        const cover = smoothstep(half + 0.7, half - 0.5, Math.abs(x - centre));
        if (cover <= 0) continue;
        ramped(colours, light + along * 0.42 + (x > centre ? 0.08 : -0.07), ink);
        const at = (row * stride + left + x) * 4;
        for (let k = 0; k < 3; k++)
          sheet[at + k] = (sheet[at + k] as number) * (1 - cover) + (ink[k] as number) * cover;
        sheet[at + 3] = Math.max(sheet[at + 3] as number, cover);
      }
    }
  }
}
