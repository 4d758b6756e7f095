/** The tiling picture of clouds whose shadows wander over the land. */
import { RawTexture } from "@babylonjs/core/Materials/Textures/rawTexture";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";
import { mulberry32 } from "../../shared/random/rng";

const SIZE = 256;
const textures = new WeakMap<Scene, Texture>();

/** One for each scene. */
export function cloudShadeTexture(scene: Scene): Texture {
  let texture = textures.get(scene);
  if (!texture) {
    const bytes = new Uint8Array(SIZE * SIZE * 4);
    cloudField(SIZE, 41).forEach((value, i) => {
      bytes.fill(Math.round(value * 255), i * 4, i * 4 + 3);
      bytes[i * 4 + 3] = 255;
    });
    texture = RawTexture.CreateRGBATexture(bytes, SIZE, SIZE, scene, true, false, Texture.TRILINEAR_SAMPLINGMODE);
    texture.name = "cloudShade";
    texture.wrapU = texture.wrapV = Texture.WRAP_ADDRESSMODE;
    texture.gammaSpace = false;
    textures.set(scene, texture);
  }
  return texture;
}

/** 0 is open sky, 1 the middle of a cloud; about the share `coverage` lies under clouds. */
function cloudField(size: number, seed: number, coverage = 0.45): Float32Array {
  const random = mulberry32(seed);
  const field = new Float32Array(size * size);
  let amplitude = 1;
  let sum = 0;
  for (const cells of [4, 8, 16, 32]) {
    const lattice = Float32Array.from({ length: cells * cells }, random);
    const at = (row: number, column: number): number => lattice[(row % cells) * cells + (column % cells)]!;
    for (let row = 0; row < size; row++) {
      const gy = (row / size) * cells;
      const iy = Math.floor(gy);
      const wy = ease(gy - iy);
      for (let column = 0; column < size; column++) {
        const gx = (column / size) * cells;
        const ix = Math.floor(gx);
        const wx = ease(gx - ix);
        const near = at(iy, ix) * (1 - wx) + at(iy, ix + 1) * wx;
        const far = at(iy + 1, ix) * (1 - wx) + at(iy + 1, ix + 1) * wx;
        field[row * size + column]! += amplitude * (near * (1 - wy) + far * wy);
      }
    }
    sum += amplitude;
    amplitude /= 2;
  }
  const sorted = Float32Array.from(field).sort();
  const edge = sorted[Math.min(sorted.length - 1, Math.floor((1 - coverage) * sorted.length))]! / sum;
  return field.map((value) => ease(Math.min(Math.max((value / sum - (edge - 0.11)) / 0.22, 0), 1)));
}

function ease(t: number): number {
  return t * t * (3 - 2 * t);
}
