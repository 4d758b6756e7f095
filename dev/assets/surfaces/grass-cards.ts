/** Four tufts of grass on one sheet, each twice as wide as high and growing from the foot of its quarter. */

import { mulberry32 } from "#shared/random/rng";
import { type Ramp, ramp, ramped, toGamma, toLinear } from "../kit/paint/palette";
import { between } from "../kit/random";
import { clamp, smoothstep } from "../kit/vector";

/**
 * Green in the shade, straw in the light: dry lands tint it red, and a fresh green would still be green on their sand.
 */
export const FRESH_BLADES = ramp("29351b 425225 5e6b2e 7e833c a2a151");
/**
 * For low quality, where the sun is so bright that a land's tint only changes the blue of the grass: fresh enough for
 * the meadow, and not so light that the desert's few tufts would glare on its sand.
 */
export const BLADES_ON_LOW = ramp("2c3b1c 445a2b 5e7335 758542 909253");
const STRAW = ramp("5c4d24 8f7c38 bda651 ddca7c");
/**
 * How much brighter the game draws each quarter of the sheet. Three quarters are grass cards, drawn three times as
 * bright as they are. Herbs and flowers are cut out of all four, and drawn half as bright as the cards. The last
 * quarter is only for them; the second one is a compromise for autumn's dry herbs.
 */
export const DRAWN_WITH = [2.8, 2, 2.8, 1.5];
/** On low quality, no herbs and flowers are cut out of the sheet. */
export const DRAWN_WITH_ON_LOW = [3.2, 3.2, 3.2, 3.2];
/** Empty rows below each tuft, else its foot would run into the tuft below in mipmaps. */
const CLEAR = 8;

export function paintGrassCards(width: number, blades: Ramp, drawnWith: readonly number[]): Uint8Array {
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
    const cell = 2 * Number(i >= (width * height) / 2) + Number(i % width >= width / 2);
    const alpha = sheet[i * 4 + 3] as number;
    // transparent texels keep the colour of grass, else they would darken the mipmaps
    ramped(blades, 0.5, ink);
    for (let k = 0; k < 3; k++) {
      const seen = (sheet[i * 4 + k] as number) * alpha + (ink[k] as number) * (1 - alpha);
      pixels[i * 4 + k] = Math.round(clamp(toGamma(toLinear(seen) / (drawnWith[cell] as number))) * 255);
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
