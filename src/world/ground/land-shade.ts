/**
 * Broad light and shade of a land: drifts, hollows, the shapes larger than a repeat of any texture. One small texture
 * lies over all layers of the ground, so its shapes run on from layer to layer and hide where textures repeat.
 */
import { smoothstep } from "#shared/random/noise";
import type { MaterialSet } from "#world/scene/graphics-presets";
import type { Rgb } from "#world/scene/rgb";
import { noiseField } from "./value-noise";

/** Pixels a side; a power of two. */
export const SHADE_SIZE = 128;
const LATTICES = [4, 8, 16];

/** Metres that the texture covers before it repeats. */
export const SHADE_PERIOD = 46;

interface LandShade {
  /** Factors on the colour of the ground, at the bottom of a hollow and in full light. */
  hollow: Rgb;
  light: Rgb;
  /** 0 in a hollow, 1 in full light; tiles. */
  shape: () => Float32Array;
  /** Factors on its grass colour with either set of materials. The texture is green: dry grass needs much blue. */
  grass?: Record<MaterialSet, Rgb>;
}

const PLAIN: LandShade = {
  hollow: [0.74, 0.74, 0.74],
  light: [1, 1, 1],
  shape: () => noiseField(SHADE_SIZE, 7, LATTICES),
};

const MEADOW_GRASS = { pbr: [1, 1, 1], legacy: [1.12, 1.15, 1.12] } as const;
const AUTUMN_GRASS = { pbr: [1, 1, 1], legacy: [1.1, 1.22, 3.2] } as const;
const DUSK_GRASS = { pbr: [2, 2.5, 14], legacy: [1.65, 2.2, 8.5] } as const;
const STRAW = { pbr: [2.1, 1.75, 7], legacy: [1.45, 1.15, 4] } as const;

const LAND_SHADES: ReadonlyMap<string, LandShade> = new Map([
  ["ova", { hollow: [0.71, 0.79, 0.74], light: [1, 0.98, 0.88], shape: hollows, grass: MEADOW_GRASS }],
  ["sonbahar", { hollow: [0.74, 0.76, 0.76], light: [1, 0.96, 0.86], shape: hollows, grass: AUTUMN_GRASS }],
  ["vadi", { hollow: [0.66, 0.77, 0.77], light: [0.98, 0.99, 0.87], shape: hollows, grass: DUSK_GRASS }],
  ["col", { hollow: [0.81, 0.73, 0.74], light: [0.98, 0.97, 0.93], shape: drifts, grass: STRAW }],
  ["buz", { hollow: [0.71, 0.79, 0.91], light: [0.93, 0.93, 0.92], shape: drifts }],
  ["ates", { hollow: [0.77, 0.75, 0.79], light: [0.92, 0.89, 0.88], shape: hollows }],
  ["tapinak", { hollow: [0.78, 0.75, 0.8], light: [1, 0.98, 0.93], shape: hollows }],
]);

const made = new Map<LandShade, Uint8Array>();

/** Factors on the colour of grass, so that it belongs to the ground on which it stands. */
export function grassShade(land: string, x: number, z: number, materials: MaterialSet): Rgb {
  const [r, g, b] = LAND_SHADES.get(land)?.grass?.[materials] ?? [1, 1, 1];
  const pixels = landShadePixels(land);
  const at = (metres: number): number => Math.floor((metres / SHADE_PERIOD) * SHADE_SIZE) & (SHADE_SIZE - 1);
  const pixel = 4 * (at(z) * SHADE_SIZE + at(x));
  return [(pixels[pixel]! / 255) * r, (pixels[pixel + 1]! / 255) * g, (pixels[pixel + 2]! / 255) * b];
}

/** Red, green, blue, opaque. */
export function landShadePixels(land: string): Uint8Array {
  const shade = LAND_SHADES.get(land) ?? PLAIN;
  let pixels = made.get(shade);
  if (!pixels) {
    pixels = paint(shade);
    made.set(shade, pixels);
  }
  return pixels;
}

function paint({ hollow, light, shape }: LandShade): Uint8Array {
  const levels = shape();
  const hue = noiseField(SHADE_SIZE, 11, LATTICES);
  const pixels = new Uint8Array(levels.length * 4).fill(255);
  levels.forEach((level, i) => {
    const warmth = (hue[i]! - 0.5) * 0.08;
    [1 + warmth, 1, 1 - warmth].forEach((factor, k) => {
      const part = (hollow[k]! + (light[k]! - hollow[k]!) * level) * factor;
      pixels[i * 4 + k] = 255 * Math.min(1, part);
    });
  });
  return pixels;
}

/** Pools of dusk with a clear shore, and calm ground between them. */
function hollows(): Float32Array {
  const aside = [43, 47].map((seed) => noiseField(SHADE_SIZE, seed, [5, 10]));
  const height = noiseField(SHADE_SIZE, 41, [4, 8]);
  return height.map((_, i) => {
    const [x, y] = aside.map((field) => Math.round((field[i]! - 0.5) * 60)) as [number, number];
    const column = (i + x) & (SHADE_SIZE - 1);
    const row = (Math.floor(i / SHADE_SIZE) + y) & (SHADE_SIZE - 1);
    return smoothstep(0.3, 0.66, height[row * SHADE_SIZE + column]!);
  });
}

/**
 * Ridges across the wind that wander, part and run out. The sun stands behind them: bright slopes fall off slowly, and
 * before each crest lies its own blue shade.
 */
function drifts(): Float32Array {
  const [across, down] = [3, 4]; // ridges within the texture: some 9 metres from one to the next
  const bend = noiseField(SHADE_SIZE, 31, [3, 6, 12]);
  const reach = noiseField(SHADE_SIZE, 37, [4, 8]);
  return bend.map((aside, i) => {
    const [x, y] = [(i % SHADE_SIZE) / SHADE_SIZE, Math.floor(i / SHADE_SIZE) / SHADE_SIZE];
    const place = x * across + y * down + aside * 2.2;
    const along = place - Math.floor(place);
    const shade = smoothstep(0.3, 0.9, along) * smoothstep(1, 0.95, along);
    return 1 - shade * smoothstep(0.38, 0.62, reach[i]!);
  });
}
