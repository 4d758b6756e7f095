/** Textures of the ground that are painted here: what shows without photos, and what hides the repeats of photos. */
import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import { smoothstep } from "#shared/random/noise";
import { mulberry32 } from "#shared/random/rng";
import { noiseField } from "./value-noise";

/** Colour 0 to 255. */
export interface PaintedGround {
  name: string;
  color: readonly [number, number, number];
  /** How far single pixels stray from the colour. */
  grain: number;
  seed: number;
}

const PAINT_SIZE = 256;
/** Pixels a side of the textures that lie over all layers. */
const OVERLAY_SIZE = 128;
const LATTICES = [4, 8, 16];
/** `period` in metres. */
const GROUND_VARIATION = { period: 46, low: 0.74, high: 1, level: 1.12 };
const GROUND_GLOSS = { period: 17, low: 0.7, high: 1.3 };

export function noiseTexture(scene: Scene, { name, color, grain, seed }: PaintedGround): Texture {
  const texture = new DynamicTexture(name, PAINT_SIZE, scene, true);
  const context = texture.getContext() as CanvasRenderingContext2D;
  const random = mulberry32(seed);
  const pixels = context.createImageData(PAINT_SIZE, PAINT_SIZE);
  for (let i = 0; i < pixels.data.length; i += 4) {
    const stray = (random() - 0.5) * grain;
    pixels.data[i] = color[0] + stray;
    pixels.data[i + 1] = color[1] + stray;
    pixels.data[i + 2] = color[2] + 0.6 * stray;
    pixels.data[i + 3] = 255;
  }
  context.putImageData(pixels, 0, 0);
  for (let i = 0; i < 10; i++) paintBlotch(context, random);
  texture.wrapU = texture.wrapV = Texture.WRAP_ADDRESSMODE;
  texture.update();
  return texture;
}

/** Painted nine times, one tile apart, so that the texture still tiles. */
function paintBlotch(context: CanvasRenderingContext2D, random: () => number): void {
  const [x, y] = [random() * PAINT_SIZE, random() * PAINT_SIZE];
  const radius = PAINT_SIZE * (0.15 + random() * 0.2);
  const shade = random() < 0.5 ? "0, 0, 0" : "255, 255, 255";
  const strength = 0.03 + random() * 0.03;
  for (const dx of [-PAINT_SIZE, 0, PAINT_SIZE]) {
    for (const dy of [-PAINT_SIZE, 0, PAINT_SIZE]) {
      const gradient = context.createRadialGradient(x + dx, y + dy, 0, x + dx, y + dy, radius);
      gradient.addColorStop(0, `rgba(${shade}, ${strength})`);
      gradient.addColorStop(1, `rgba(${shade}, 0)`);
      context.fillStyle = gradient;
      context.fillRect(x + dx - radius, y + dy - radius, 2 * radius, 2 * radius);
    }
  }
}

/** Opaque in the middle of a decal, gone at its rims; reads the second texture coordinates. */
export function edgeFadeTexture(scene: Scene): Texture {
  const [width, height] = [64, 4];
  const bytes = new Uint8Array(width * height * 4).fill(255);
  for (let i = 0; i < width * height; i++) {
    const t = ((i % width) + 0.5) / width;
    bytes[i * 4 + 3] = Math.round(smoothstep(0, 0.38, Math.min(t, 1 - t)) * 255);
  }
  const texture = RawTexture.CreateRGBATexture(
    bytes,
    width,
    height,
    scene,
    false,
    false,
    Texture.BILINEAR_SAMPLINGMODE,
  );
  texture.name = "groundEdge";
  texture.hasAlpha = true;
  texture.coordinatesIndex = 1;
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  return texture;
}

let variation: Uint8Array | null = null;

/** Broad light and shade, for a layer that repeats every `tile` metres: hides its repeats. */
export function macroTexture(scene: Scene, tile: number): Texture {
  const { period, level } = GROUND_VARIATION;
  variation ??= variationPixels();
  const texture = mapTexture(scene, `groundMacro${tile}`, variation, tile / period);
  texture.level = level;
  return texture;
}

function variationPixels(): Uint8Array {
  const { low, high } = GROUND_VARIATION;
  const levels = noiseField(OVERLAY_SIZE, 7, LATTICES);
  const hues = noiseField(OVERLAY_SIZE, 11, LATTICES);
  const pixels = new Uint8Array(levels.length * 4);
  levels.forEach((value, i) => {
    const level = low + (high - low) * value;
    const warmth = (hues[i]! - 0.5) * 0.08;
    const parts = [level * (1 + warmth), level, level * (1 - warmth), 1];
    pixels.set(
      parts.map((part) => 255 * Math.min(1, part)),
      i * 4,
    );
  });
  return pixels;
}

/** Roughness in green as half its factor, so that a factor above 1 fits; no metal in blue. */
export function glossTexture(scene: Scene, tile: number): Texture {
  const bytes = new Uint8Array(OVERLAY_SIZE * OVERLAY_SIZE * 4);
  glossValues(OVERLAY_SIZE, 23).forEach((factor, i) => {
    bytes.set([255, Math.round(Math.min(1, factor / 2) * 255), 0, 255], i * 4);
  });
  const texture = mapTexture(scene, `groundGloss${tile}`, bytes, tile / GROUND_GLOSS.period);
  texture.gammaSpace = false;
  return texture;
}

/** Factors on the roughness. */
function glossValues(size: number, seed: number): Float32Array {
  const { low, high } = GROUND_GLOSS;
  return noiseField(size, seed, LATTICES).map((value) => low + (high - low) * smoothstep(0.3, 0.7, value));
}

function mapTexture(scene: Scene, name: string, bytes: Uint8Array, scale: number): Texture {
  const mode = Texture.TRILINEAR_SAMPLINGMODE;
  const texture = RawTexture.CreateRGBATexture(bytes, OVERLAY_SIZE, OVERLAY_SIZE, scene, true, false, mode);
  texture.name = name;
  texture.wrapU = texture.wrapV = Texture.WRAP_ADDRESSMODE;
  texture.uScale = texture.vScale = scale;
  return texture;
}
