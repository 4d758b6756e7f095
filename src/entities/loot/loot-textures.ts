/** Generates the textures of drops: light beams, rings, stars, and the relief of the coins. */

import { DynamicTexture } from "@babylonjs/core/Materials/Textures/dynamicTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import { smoothstep } from "#shared/random/noise";

/** A light beam: a soft core in a wider halo, brighter towards the ground. */
export function beamTexture(scene: Scene): DynamicTexture {
  return alphaTexture(scene, "lootBeamTex", 64, 256, (x, y) => {
    const down = y / 255;
    const strength = down ** 1.6 * (0.75 + 0.25 * down ** 6) * Math.min(1, 12 * (1 - down) + 0.6);
    const side = Math.abs((x + 0.5) / 32 - 1);
    return (Math.exp(-22 * side ** 2) + 0.45 * Math.exp(-4 * side ** 2)) * strength;
  });
}

/** A star with four points around a round core. */
export function starTexture(scene: Scene): DynamicTexture {
  return alphaTexture(scene, "lootStarTex", 64, 64, (px, py) => {
    const x = (px + 0.5) / 32 - 1;
    const y = (py + 0.5) / 32 - 1;
    const rays =
      Math.exp(-26 * Math.abs(x)) * Math.max(0, 1 - Math.abs(y)) +
      Math.exp(-26 * Math.abs(y)) * Math.max(0, 1 - Math.abs(x));
    return 0.9 * rays + Math.exp(-30 * (x ** 2 + y ** 2));
  });
}

/** A bright rim around a faint disc. */
export function ringTexture(scene: Scene): DynamicTexture {
  const stops = [
    [0, 0.16],
    [0.55, 0.1],
    [0.8, 0.8],
    [0.88, 0.3],
    [1, 0],
  ] as const;
  return alphaTexture(scene, "lootRingTex", 128, 128, (x, y) => {
    const radius = Math.hypot(x - 63.5, y - 63.5) / 64;
    const next = stops.findIndex(([at]) => at > radius);
    if (next < 1) return 0;
    const [from, alpha] = stops[next - 1]!;
    const [to, toAlpha] = stops[next]!;
    return alpha + ((toAlpha - alpha) * (radius - from)) / (to - from);
  });
}

function alphaTexture(
  scene: Scene,
  name: string,
  width: number,
  height: number,
  alpha: (x: number, y: number) => number,
): DynamicTexture {
  const texture = drawnTexture(scene, name, width, height, (pixels, at, x, y) => {
    pixels[at] = pixels[at + 1] = pixels[at + 2] = 255;
    pixels[at + 3] = Math.round(Math.min(1, alpha(x, y)) * 255);
  });
  texture.hasAlpha = true;
  return texture;
}

const COIN_SIZE = 128;
const COIN_DEPTH = 3.2;

/** Normal map of a coin with a raised rim, a ring of beads and a star. */
export function coinRelief(scene: Scene): DynamicTexture {
  const heights = new Float32Array(COIN_SIZE * COIN_SIZE);
  for (let y = 0; y < COIN_SIZE; y++) for (let x = 0; x < COIN_SIZE; x++) heights[y * COIN_SIZE + x] = stamp(x, y);
  const last = COIN_SIZE - 1;
  const height = (x: number, y: number): number =>
    heights[Math.min(last, Math.max(0, y)) * COIN_SIZE + Math.min(last, Math.max(0, x))]!;

  return drawnTexture(scene, "lootCoinRelief", COIN_SIZE, COIN_SIZE, (pixels, at, x, y) => {
    const nx = -(height(x + 1, y) - height(x - 1, y)) * COIN_DEPTH;
    const ny = (height(x, y + 1) - height(x, y - 1)) * COIN_DEPTH;
    const length = Math.hypot(nx, ny, 1);
    pixels[at] = (nx / length / 2 + 0.5) * 255;
    pixels[at + 1] = (ny / length / 2 + 0.5) * 255;
    pixels[at + 2] = (1 / length / 2 + 0.5) * 255;
    pixels[at + 3] = 255;
  });
}

function stamp(px: number, py: number): number {
  const x = (px + 0.5) / (COIN_SIZE / 2) - 1;
  const y = (py + 0.5) / (COIN_SIZE / 2) - 1;
  const radius = Math.hypot(x, y);
  if (radius > 0.98) return 0;
  const angle = Math.atan2(y, x);
  const rim = smoothstep(0.8, 0.86, radius);
  const beads = smoothstep(0.05, 0, Math.abs(radius - 0.72)) * smoothstep(0.6, 0.95, Math.cos(18 * angle));
  const starEdge = 0.2 + 0.26 * (0.5 + 0.5 * Math.cos(5 * angle)) ** 2.2;
  return rim + 0.6 * beads + 0.7 * smoothstep(starEdge + 0.03, starEdge - 0.03, radius);
}

function drawnTexture(
  scene: Scene,
  name: string,
  width: number,
  height: number,
  draw: (pixels: Uint8ClampedArray, at: number, x: number, y: number) => void,
): DynamicTexture {
  const texture = new DynamicTexture(name, { width, height }, scene, true);
  const context = texture.getContext() as CanvasRenderingContext2D;
  const image = context.createImageData(width, height);
  for (let y = 0; y < height; y++) for (let x = 0; x < width; x++) draw(image.data, 4 * (y * width + x), x, y);
  context.putImageData(image, 0, 0);
  texture.wrapU = texture.wrapV = Texture.CLAMP_ADDRESSMODE;
  texture.update();
  return texture;
}
