/** The room in which something sounds: many short echoes that soon can't be told apart. */

import { Filter } from "./filter";

export interface ReverbOptions {
  /** Until its echo is a thousand times weaker. */
  seconds: number;
  /** 1 is a hall, 0.3 a chamber. */
  size: number;
  /** Hz above which walls and cloth swallow the echo. */
  dull: number;
  /** The sound is a loop: the echo of its end reaches into its beginning. */
  loop?: boolean;
}

/** Delays in seconds, chosen so that their echoes don't coincide. */
const PATHS = [0.0297, 0.0371, 0.0411, 0.0437, 0.0533, 0.0597, 0.0671, 0.0729];
const SPREADERS = [0.0047, 0.0083, 0.0129];
const SPREAD = 0.6;

export function echoOf(
  dry: Float32Array,
  rate: number,
  options: ReverbOptions,
): [left: Float32Array, right: Float32Array] {
  const { seconds, size, dull, loop } = options;
  const lines = PATHS.map((path) => new Float32Array(Math.round(path * size * rate)));
  const gains = lines.map((line) => 10 ** ((-3 * line.length) / (rate * seconds)));
  const places = lines.map(() => 0);
  const softened = lines.map(() => 0);
  const softness = Math.exp((-2 * Math.PI * dull) / rate);
  const spreaders = SPREADERS.map((path) => ({ line: new Float32Array(Math.round(path * size * rate)), place: 0 }));
  const rumble = new Filter(rate, 110);
  const left = new Float32Array(dry.length);
  const right = new Float32Array(dry.length);
  for (let round = loop ? 0 : 1; round < 2; round++)
    for (let i = 0; i < dry.length; i++) {
      let input = rumble.run(dry[i]!).high;
      for (const spreader of spreaders) {
        const { line, place } = spreader;
        const late = line[place]!;
        const early = input - SPREAD * late;
        line[place] = early;
        input = late + SPREAD * early;
        spreader.place = place + 1 === line.length ? 0 : place + 1;
      }
      let sum = 0;
      for (let k = 0; k < 8; k++) {
        const echo = lines[k]![places[k]!]! * gains[k]!;
        softened[k] = echo + (softened[k]! - echo) * softness;
        sum += softened[k]!;
      }
      const shared = sum / 4;
      let toLeft = 0;
      let toRight = 0;
      for (let k = 0; k < 8; k++) {
        const echo = softened[k]!;
        const line = lines[k]!;
        const place = places[k]!;
        line[place] = input + echo - shared;
        places[k] = place + 1 === line.length ? 0 : place + 1;
        const signed = k & 2 ? -echo : echo;
        if (k & 1) toRight += signed;
        else toLeft += signed;
      }
      left[i] = toLeft * 0.5;
      right[i] = toRight * 0.5;
    }
  return [left, right];
}
