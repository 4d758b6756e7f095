import { mulberry32 } from "#shared/random/rng";

/** A square of numbers, row by row, that tiles: each edge continues at the opposite one. */
export type Field = Float32Array;

/**
 * Gradient noise in about -1..1 that tiles. `cells` is how many hills fit along one side; each octave halves them.
 * `stretch` gives more cells down than across: grain, straw and brush marks run across the picture.
 */
export function tilingNoise(size: number, cells: number, seed: number, octaves = 3, stretch = 1): Field {
  const field = new Float32Array(size * size);
  let weight = 1;
  let total = 0;
  for (let octave = 0; octave < octaves; octave++) {
    addOctave(
      field,
      size,
      cells << octave,
      Math.max(1, Math.round(cells * stretch)) << octave,
      seed + octave * 101,
      weight,
    );
    total += weight;
    weight *= 0.5;
  }
  for (let i = 0; i < field.length; i++) field[i] = ((field[i] as number) / total) * 1.6;
  return field;
}

function addOctave(field: Field, size: number, across: number, down: number, seed: number, weight: number): void {
  const random = mulberry32(seed);
  const slopes = Float32Array.from({ length: across * down * 2 }, () => random() * 2 - 1);
  for (let y = 0; y < size; y++) {
    const v = (y / size) * down;
    const row = Math.floor(v);
    const fv = v - row;
    const easeV = fv * fv * fv * (fv * (fv * 6 - 15) + 10);
    const top = (row % down) * across;
    const bottom = ((row + 1) % down) * across;
    for (let x = 0; x < size; x++) {
      const u = (x / size) * across;
      const column = Math.floor(u);
      const fu = u - column;
      const easeU = fu * fu * fu * (fu * (fu * 6 - 15) + 10);
      const left = column % across;
      const right = (column + 1) % across;
      const a = slope(slopes, top + left, fu, fv);
      const b = slope(slopes, top + right, fu - 1, fv);
      const c = slope(slopes, bottom + left, fu, fv - 1);
      const d = slope(slopes, bottom + right, fu - 1, fv - 1);
      const upper = a + (b - a) * easeU;
      const lower = c + (d - c) * easeU;
      (field[y * size + x] as number) += (upper + (lower - upper) * easeV) * weight;
    }
  }
}

const slope = (slopes: Float32Array, at: number, x: number, y: number): number =>
  (slopes[at * 2] as number) * x + (slopes[at * 2 + 1] as number) * y;

/** Three box blurs one after the other: close to a soft round brush, at a cost that the radius does not change. */
export function blurred(field: Field, size: number, radius: number): Field {
  const reach = Math.max(1, Math.round(radius / 1.7));
  let from = field;
  for (let pass = 0; pass < 3; pass++) from = boxBlur(boxBlur(from, size, reach, 1, size), size, reach, size, 1);
  return from;
}

function boxBlur(from: Field, size: number, reach: number, step: number, lineStep: number): Field {
  const to = new Float32Array(from.length);
  const share = 1 / (reach * 2 + 1);
  for (let line = 0; line < size; line++) {
    const start = line * lineStep;
    const at = (i: number): number => from[start + (((i % size) + size) % size) * step] as number;
    let sum = 0;
    for (let i = -reach; i <= reach; i++) sum += at(i);
    for (let i = 0; i < size; i++) {
      to[start + i * step] = sum * share;
      sum += at(i + reach + 1) - at(i - reach);
    }
  }
  return to;
}

/** The value between four texels; `x` and `y` in texels, any sign. */
export function sampleField(field: Field, size: number, x: number, y: number): number {
  const column = Math.floor(x);
  const row = Math.floor(y);
  const fx = x - column;
  const fy = y - row;
  const left = ((column % size) + size) % size;
  const right = (left + 1) % size;
  const top = (((row % size) + size) % size) * size;
  const bottom = (top + size) % (size * size);
  const upper = (field[top + left] as number) * (1 - fx) + (field[top + right] as number) * fx;
  const lower = (field[bottom + left] as number) * (1 - fx) + (field[bottom + right] as number) * fx;
  return upper * (1 - fy) + lower * fy;
}
