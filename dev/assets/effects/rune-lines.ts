/** Ornament round a centre, out of a few kinds of line. Every line says how far a place is from it. */
import { clamp } from "../kit/vector";
import { stroke, vignette } from "./sprite";

export type Line = (radius: number, angle: number) => number;

export interface Stroke {
  line: Line;
  width: number;
  light?: number;
}

export const strokes = (all: readonly Stroke[], x: number, y: number): number => {
  const [radius, angle] = [Math.hypot(x, y), Math.atan2(x, y)];
  const lights = all.map(({ line, width, light = 1 }) => light * stroke(line(radius, angle), width));
  return Math.max(...lights) * vignette(radius, 0.97, 1);
};

const FAR = 9;
/** The angle within one of `count` equal slices, -0.5..0.5 of a slice; `turn` in slices. */
const slice = (angle: number, count: number, turn: number): number => {
  const place = (angle / (Math.PI * 2)) * count - turn;
  return place - Math.round(place);
};

export const ring =
  (at: number): Line =>
  (radius) =>
    radius - at;

/** Joins each of `count` corners with the one `skip` further on: 8 and 3 give the Seljuk star, 8 and 2 two squares. */
export const chords = (count: number, skip: number, reach: number, turn = 0): Line => {
  const apart = reach * Math.cos((Math.PI * skip) / count);
  return (radius, angle) => {
    if (radius > reach) return FAR;
    let nearest = FAR;
    for (let k = 0; k < count; k++) {
      const away = radius * Math.cos(angle - ((k + skip / 2 + turn) / count) * Math.PI * 2) - apart;
      if (Math.abs(away) < Math.abs(nearest)) nearest = away;
    }
    return nearest;
  };
};

/** Petals, tongues or thorns: a ring that swings out `count` times. `point` below 1 rounds them, above 1 sharpens. */
export const petals = (count: number, low: number, high: number, point: number, turn = 0): Line => {
  const swing = high - low;
  return (radius, angle) => {
    const aside = Math.abs(slice(angle, count, turn)) * 2;
    const edge = low + swing * (1 - aside) ** point;
    const steep = Math.hypot(1, (swing * point * count) / Math.PI / Math.max(0.2, radius) / 1.6);
    return (radius - edge) / steep;
  };
};

export const dots =
  (count: number, at: number, size: number, turn = 0): Line =>
  (radius, angle) => {
    const aside = (slice(angle, count, turn) / count) * Math.PI * 2;
    return Math.max(0, Math.hypot(radius * Math.cos(aside) - at, radius * Math.sin(aside)) - size);
  };

/** Short strokes that point outwards. `lean`: by how many slices their outer ends are turned further. */
export const rays =
  (count: number, from: number, to: number, turn = 0, lean = 0): Line =>
  (radius, angle) => {
    const along = clamp((radius - from) / (to - from));
    const aside = (slice(angle, count, turn + lean * along) / count) * Math.PI * 2 * radius;
    const steep = Math.hypot(1, ((lean / count) * Math.PI * 2 * radius) / (to - from));
    return Math.hypot(aside / steep, radius - Math.min(to, Math.max(from, radius)));
  };

/** Twigs on both sides of such rays, as on a snow crystal. */
export const twigs =
  (count: number, at: number, length: number, turn = 0): Line =>
  (radius, angle) => {
    const aside = (slice(angle, count, turn) / count) * Math.PI * 2;
    const [out, side] = [radius * Math.cos(aside) - at, Math.abs(radius * Math.sin(aside))];
    const along = Math.min(length, Math.max(0, (out + side * 1.2) / 1.562));
    return Math.hypot(out - along * 0.64, side - along * 0.768);
  };
