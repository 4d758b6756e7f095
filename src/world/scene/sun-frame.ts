/** Where the sun stands to light the player's surroundings, and how the sky is turned to it. */
import { normalize } from "#world/props/kits/vectors";
import type { Rgb } from "./rgb";

type Vector = Rgb;

/** Three directions at right angles; `dir` is the way the light travels. */
export interface SunFrame {
  dir: Vector;
  right: Vector;
  up: Vector;
}

export function sunFrame(direction: Vector): SunFrame {
  const dir = normalize(direction);
  const flat = Math.hypot(dir[0], dir[2]);
  const right: Vector = flat < 1e-6 ? [1, 0, 0] : [dir[2] / flat, 0, -dir[0] / flat];
  const up: Vector = [
    dir[1] * right[2] - dir[2] * right[1],
    dir[2] * right[0] - dir[0] * right[2],
    dir[0] * right[1] - dir[1] * right[0],
  ];
  return { dir, right, up };
}

/**
 * Fills `out` with the sun's place: `back` metres from the ground towards the light. It moves by whole texels of the
 * shadow map, so that the edges of shadows stand still while the player walks. `texel` is 0 for cascades, which do this
 * themselves.
 */
export function snapSunPosition(
  { dir, right, up }: SunFrame,
  x: number,
  z: number,
  texel: number,
  back: number,
  groundHeight: number,
  out: { x: number; y: number; z: number },
): void {
  let across = x * right[0] + groundHeight * right[1] + z * right[2];
  let along = x * up[0] + groundHeight * up[1] + z * up[2];
  if (texel > 0) {
    across = Math.round(across / texel) * texel;
    along = Math.round(along / texel) * texel;
  }
  const depth = x * dir[0] + groundHeight * dir[1] + z * dir[2] - back;
  out.x = right[0] * across + up[0] * along + dir[0] * depth;
  out.y = right[1] * across + up[1] * along + dir[1] * depth;
  out.z = right[2] * across + up[2] * along + dir[2] * depth;
}

/** Radians by which sky image and sky light are turned, so that their sun shines along the direction. */
export function skyTurn(sunU: number, [x, , z]: Vector): { dome: number; env: number } {
  const difference = Math.atan2(-z, -x) - (0.5 - sunU) * Math.PI * 2;
  return { dome: wrapped(difference), env: wrapped(difference - Math.PI / 2) };
}

function wrapped(angle: number): number {
  return Math.atan2(Math.sin(angle), Math.cos(angle));
}
