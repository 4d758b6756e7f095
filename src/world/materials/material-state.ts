/**
 * What the material plugins read while they draw. The scene sets these records when a map is built and moves them
 * every frame, so that all materials change together. The `on` flags count only until a material is first drawn.
 */
import type { Point } from "#shared/protocol/words";

/** Light on the edges of characters. */
export const RIM_LIGHT = { on: false, r: 0, g: 0, b: 0, power: 3 };

/** Cloud shadows that travel over the land. `time` in seconds, `period` in metres, `speed` in metres a second. */
export const CLOUD_SHADE = { on: false, time: 0, strength: 0, period: 170, speed: [2.4, 1.1] as const };

/** `time` in seconds. */
export const WIND = { on: false, time: 0, strength: 1 };

/** Plants shrink to nothing between `start` and `end` metres from the point, which follows the camera target. */
export interface FadeState extends Point {
  start: number;
  end: number;
}

export const GRASS_FADE: FadeState = { x: 0, z: 0, start: 30, end: 46 };
export const COVER_FADE: FadeState = { x: 0, z: 0, start: 26, end: 40 };
