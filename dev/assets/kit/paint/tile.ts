/**
 * A square piece of ground or wall that tiles: what colour it has, how far it stands out, how rough it is. Painters
 * lay strokes and stones on it; `finish` then adds what ties them together (dark folds, light edges) and takes out
 * what would betray the repeat from afar.
 */

import { clamp } from "../vector";
import { type Colour, toGamma, toLinear } from "./palette";
import { blurred, type Field } from "./tiling-noise";

export interface Finish {
  /** How dark the folds get; 1 is plenty. */
  folds: number;
  /** How much light the raised edges catch. */
  edges: number;
  /** Share of the broad light and dark patches that is removed: 1 for ground that is seen 40 m away. */
  even: number;
  /** How much stronger than painted its colours get: the sky's reflection pales whatever lies on the ground. */
  vivid?: number;
  /** Colour factors with which the game draws this picture. They are divided out here, so paint what you want to see. */
  drawnWith: Colour;
}

export interface TilePictures {
  size: number;
  colour: Uint8Array;
  normal: Uint8Array;
  /** Red occlusion, green roughness, blue metal. */
  arm: Uint8Array;
  glow?: Uint8Array;
}

export class Tile {
  /** Red, green, blue, 0..1, as the eye sees them. */
  readonly colour: Float32Array;
  /** Metres. */
  readonly height: Field;
  readonly roughness: Field;
  /** What shines by itself, in the colours of `colour`; black elsewhere. Only fire needs it. */
  glow?: Float32Array;
  /** 1 for a tile of bare metal. */
  metal = 0;
  readonly texelsPerMetre: number;

  constructor(
    readonly size: number,
    readonly metres: number,
  ) {
    this.colour = new Float32Array(size * size * 3);
    this.height = new Float32Array(size * size);
    this.roughness = new Float32Array(size * size).fill(0.9);
    this.texelsPerMetre = size / metres;
  }

  /** Calls `paint` for every texel with its place in metres. */
  each(paint: (index: number, x: number, y: number) => void): void {
    for (let y = 0, index = 0; y < this.size; y++) {
      for (let x = 0; x < this.size; x++, index++) paint(index, x / this.texelsPerMetre, y / this.texelsPerMetre);
    }
  }

  finish({ folds, edges, even, drawnWith, vivid = 1 }: Finish): TilePictures {
    const { size, height, colour, roughness } = this;
    const fold = this.folds();
    const broad = even > 0 ? this.broadLight() : undefined;
    const pictures: TilePictures = {
      size,
      colour: new Uint8Array(size * size * 3),
      normal: new Uint8Array(size * size * 3),
      arm: new Uint8Array(size * size * 3),
      ...(this.glow && { glow: Uint8Array.from(this.glow, (light) => Math.round(clamp(light) * 255)) }),
    };
    for (let y = 0, i = 0; y < size; y++) {
      for (let x = 0; x < size; x++, i++) {
        const depth = fold[i] as number;
        const shade = depth > 0 ? 1 - Math.min(0.75, depth * folds) : 1 - depth * edges;
        const level = broad ? 1 + ((broad[i] as number) - 1) * even : 1;
        // shadows keep their blue and lights their red: the cheapest way to a painted look
        const warmth = (shade - 1) * 0.16;
        const [red, green, blue] = colour.subarray(i * 3, i * 3 + 3) as unknown as [number, number, number];
        const grey = red * 0.3 + green * 0.6 + blue * 0.1;
        for (let channel = 0; channel < 3; channel++) {
          const strong = grey + ((colour[i * 3 + channel] as number) - grey) * vivid;
          const seen = clamp(strong * shade * level * (1 + warmth * (1 - channel)));
          pictures.colour[i * 3 + channel] = Math.round(
            clamp(toGamma(toLinear(seen) / (drawnWith[channel] as number))) * 255,
          );
        }
        const right = height[y * size + ((x + 1) % size)] as number;
        const left = height[y * size + ((x + size - 1) % size)] as number;
        const above = height[((y + size - 1) % size) * size + x] as number;
        const below = height[((y + 1) % size) * size + x] as number;
        const dx = ((left - right) * this.texelsPerMetre) / 2;
        const dy = ((below - above) * this.texelsPerMetre) / 2;
        const length = Math.hypot(dx, dy, 1);
        pictures.normal[i * 3] = Math.round((dx / length) * 127 + 128);
        pictures.normal[i * 3 + 1] = Math.round((dy / length) * 127 + 128);
        pictures.normal[i * 3 + 2] = Math.round((1 / length) * 127 + 128);
        pictures.arm[i * 3] = Math.round(clamp(1 - Math.max(0, depth) * 0.8) * 255);
        pictures.arm[i * 3 + 1] = Math.round(clamp(roughness[i] as number) * 255);
        pictures.arm[i * 3 + 2] = this.metal * 255;
      }
    }
    return pictures;
  }

  /** Above 0 in folds, below 0 on edges: how the height differs from its surroundings, near and a little farther. */
  private folds(): Field {
    const { size, height, texelsPerMetre } = this;
    const near = blurred(height, size, 0.012 * texelsPerMetre);
    const far = blurred(height, size, 0.05 * texelsPerMetre);
    return height.map((h, i) => ((near[i] as number) - h) * 45 + ((far[i] as number) - h) * 14);
  }

  /** The factor that brings each broad patch back to the average light. */
  private broadLight(): Field {
    const { size, colour } = this;
    const light = new Float32Array(size * size);
    let sum = 0;
    for (let i = 0; i < light.length; i++) {
      light[i] =
        (colour[i * 3] as number) * 0.3 + (colour[i * 3 + 1] as number) * 0.6 + (colour[i * 3 + 2] as number) * 0.1;
      sum += light[i] as number;
    }
    const mean = sum / light.length;
    return blurred(light, size, size / 9).map((level) => mean / Math.max(0.02, level));
  }
}
