/** What a piece is made of: how light each place of its surface is, on which ramp. */
import { type Ramp, ramp } from "../paint/palette";
import { clamp, smoothstep } from "../vector";

/** A place on a piece. Lengths in metres; `v` runs along beams and up turned pieces. */
export interface Spot {
  u: number;
  v: number;
  inside: number;
  x: number;
  y: number;
  z: number;
  /** Height as a share of the model, and how far the surface looks up. */
  rise: number;
  up: number;
  seed: number;
}

/** The record is reused: a substance sets the first two fields; the others start as dull, no metal and no glow. */
export interface Coat {
  ramp: Ramp;
  light: number;
  roughness: number;
  metal: number;
  /** Share of the colour that shines by itself. */
  glow: number;
}

export type Substance = (spot: Spot, coat: Coat) => void;

/** Smooth noise without end, -1..1. */
export function patches(x: number, y: number, seed: number): number {
  const column = Math.floor(x);
  const row = Math.floor(y);
  const fx = x - column;
  const fy = y - row;
  const ex = fx * fx * (3 - 2 * fx);
  const ey = fy * fy * (3 - 2 * fy);
  const upper = hash(column, row, seed) * (1 - ex) + hash(column + 1, row, seed) * ex;
  const lower = hash(column, row + 1, seed) * (1 - ex) + hash(column + 1, row + 1, seed) * ex;
  return (upper * (1 - ey) + lower * ey) * 2 - 1;
}

/** The same through space: for stones, whose sides must match where they meet. */
export function lumps(x: number, y: number, z: number, seed: number): number {
  const layer = Math.floor(z);
  const fz = z - layer;
  const ease = fz * fz * (3 - 2 * fz);
  return patches(x, y, seed + layer * 57) * (1 - ease) + patches(x, y, seed + (layer + 1) * 57) * ease;
}

export function hash(x: number, y: number, seed: number): number {
  let h = Math.imul(x, 374761393) ^ Math.imul(y, 668265263) ^ Math.imul(seed + 1, 2246822519);
  h = Math.imul(h ^ (h >>> 13), 1274126177);
  return ((h ^ (h >>> 16)) >>> 0) / 4294967296;
}

export const worn = (inside: number, width: number): number => smoothstep(width, width * 0.15, inside);

const WALNUT = ramp("2e1d18 553526 83583a b08556 dab987");
const PALE_WOOD = ramp("4a3428 7b5a40 a98659 cfae7c ecd5a8");
const IRON = ramp("1f1a1d 3a3131 5c4f4a 8c7a6b cbb694");
const ROCK = ramp("37323a 5c564f 8a8070 b5a88d ddd0b1");
export const MOSS = ramp("2c331c 4d5a27 7b8537 aeb053");
const ROPE = ramp("54402c 85694a b2946b dcc298");
const COAL = ramp("17121a 2a2226 453a3a 6e5f58");
export const FIRE = ramp("5a1508 b93a0c f58a22 ffd98a");

const grainy =
  (colours: Ramp, base: number): Substance =>
  (spot, coat) => {
    const bow = patches(spot.v * 1.7, spot.u * 3, spot.seed) * 0.035;
    const rings =
      patches((spot.u + bow) * 42, spot.v * 1.6, spot.seed) * 0.5 +
      patches((spot.u + bow) * 95, spot.v * 3, spot.seed + 7) * 0.35;
    const crack = smoothstep(0.62, 0.8, patches((spot.u + bow) * 30, spot.v * 0.9, spot.seed + 3));
    coat.ramp = colours;
    coat.light =
      base + (hash(spot.seed, 1, 1) - 0.5) * 0.14 + rings * 0.13 - crack * 0.22 + worn(spot.inside, 0.02) * 0.2;
  };

export const walnut = grainy(WALNUT, 0.46);
export const paleWood = grainy(PALE_WOOD, 0.5);

/** The sawn end of a log: rings round a heart that is never quite in the middle. */
export const cutWood: Substance = (spot, coat) => {
  const rings = Math.sin(
    Math.hypot(spot.u + 0.01, spot.v - 0.008) * 260 + patches(spot.u * 30, spot.v * 30, spot.seed) * 2,
  );
  coat.ramp = PALE_WOOD;
  coat.light = 0.62 + rings * 0.09 - worn(spot.inside, 0.015) * 0.3;
};

export const bark = (stops: string): Substance => {
  const colours = ramp(stops);
  return (spot, coat) => {
    const ridge = Math.abs(
      patches(spot.u * 11 + patches(spot.u * 4, spot.v * 3, spot.seed) * 0.8, spot.v * 2.4, spot.seed),
    );
    coat.ramp = colours;
    coat.light = 0.3 + smoothstep(0.02, 0.4, ridge) * 0.34 + patches(spot.u * 5, spot.v * 4, spot.seed + 5) * 0.1;
  };
};

export const iron: Substance = (spot, coat) => {
  coat.ramp = IRON;
  coat.light = 0.38 + patches(spot.u * 25, spot.v * 25, spot.seed) * 0.1 + worn(spot.inside, 0.008) * 0.4;
  coat.roughness = 0.55;
  coat.metal = 0.5;
};

export const rope: Substance = (spot, coat) => {
  coat.ramp = ROPE;
  coat.light = 0.5 + Math.sin(spot.v * 170 + spot.u * 90) * 0.22;
};

export const coal: Substance = (spot, coat) => {
  coat.ramp = COAL;
  coat.light = 0.35 + patches(spot.u * 22, spot.v * 16, spot.seed) * 0.3 + worn(spot.inside, 0.01) * 0.2;
};

/** Coal that still burns below its crust. */
export const ember: Substance = (spot, coat) => {
  coal(spot, coat);
  const crack = smoothstep(0.16, 0.02, Math.abs(patches(spot.u * 17, spot.v * 17, spot.seed + 4)));
  if (crack <= 0.1) return;
  coat.ramp = FIRE;
  coat.light = 0.25 + crack * 0.7;
  coat.glow = crack;
};

/** Worn, light edges; moss wherever rain stays, `green` from 0 (none) to 1. */
export const rock =
  (green: number, colours: Ramp = ROCK): Substance =>
  (spot, coat) => {
    const { x, y, z } = spot;
    const broad = lumps(x * 2.1, y * 2.1, z * 2.1, 3);
    const chips = lumps(x * 11, y * 11, z * 11, 5) * 0.6 + lumps(x * 26, y * 26, z * 26, 6) * 0.4;
    // layers of the old sea floor, tilted and broken
    const layers = lumps(x * 2.5, (y + x * 0.25) * 9, z * 2.5, 8);
    const growth = spot.up * 0.75 + broad * 0.45 + chips * 0.2 + green - 0.95;
    if (growth > 0) {
      coat.ramp = MOSS;
      coat.light = 0.38 + clamp(growth * 2.5) * 0.26 + chips * 0.16;
      return;
    }
    coat.ramp = colours;
    coat.light =
      0.43 +
      broad * 0.1 +
      chips * 0.08 +
      layers * 0.1 +
      worn(spot.inside, 0.034) * 0.17 -
      smoothstep(-0.09, 0, growth) * 0.12;
  };

/** Boards side by side, `width` metres each, running along v. */
export const planking =
  (width: number, wood: Substance = walnut): Substance =>
  (spot, coat) => {
    const board = Math.floor(spot.u / width);
    const edge = Math.min(spot.u - board * width, (board + 1) * width - spot.u);
    const seed = spot.seed;
    const inside = spot.inside;
    spot.seed = seed + board * 13;
    spot.inside = Math.min(inside, edge);
    wood(spot, coat);
    spot.seed = seed;
    spot.inside = inside;
    coat.light -= smoothstep(0.012, 0.003, edge) * 0.5;
  };

/** Blocks in courses; for shafts and walls that are one solid piece. */
export const masonry =
  (height: number, length: number, colours: Ramp = ROCK): Substance =>
  (spot, coat) => {
    const row = Math.floor(spot.v / height);
    const along = spot.u / length + (row % 2) * 0.5 + hash(row, 3, 5) * 0.2;
    const block = Math.floor(along);
    const edge = Math.min(
      spot.v - row * height,
      (row + 1) * height - spot.v,
      (along - block) * length,
      (block + 1 - along) * length,
    );
    const chips = patches(spot.u * 14, spot.v * 14, spot.seed);
    coat.ramp = colours;
    coat.light =
      0.4 +
      hash(row, block, spot.seed) * 0.2 +
      chips * 0.08 +
      smoothstep(0.05, 0.02, edge) * 0.1 +
      worn(spot.inside, 0.05) * 0.12 -
      smoothstep(0.02 + chips * 0.006, 0.006, edge) * 0.42;
  };

/** Fired glaze: deep colour, a crackle, and light pooled on the edges. */
export const glaze =
  (colours: Ramp): Substance =>
  (spot, coat) => {
    coat.ramp = colours;
    coat.light = 0.5 + patches(spot.u * 9, spot.v * 9, spot.seed) * 0.14 + worn(spot.inside, 0.02) * 0.3;
    coat.roughness = 0.28;
  };

/** Plain stuff in one colour: hide, felt, fruit. */
export const dyed =
  (colours: Ramp, weave = 0): Substance =>
  (spot, coat) => {
    coat.ramp = colours;
    coat.light =
      0.5 +
      patches(spot.u * 5, spot.v * 5, spot.seed) * 0.12 +
      Math.sin(spot.u * 420) * Math.sin(spot.v * 420) * weave +
      worn(spot.inside, 0.015) * 0.1;
  };

const KILIM = [
  ramp("571819 952b24 c04c37"),
  ramp("1a2d4d 2c5780 5089a8"),
  ramp("7f4f20 c08a36 e6bd6a"),
  ramp("998365 d6cba0 f4e9cf"),
] as const;

/** Bands of stepped diamonds; `knot` is the side of one step in metres. */
export const kilimCloth =
  (knot: number): Substance =>
  (spot, coat) => {
    const column = Math.floor(spot.u / knot);
    const row = Math.floor(spot.v / knot);
    const ring = Math.abs((((column % 12) + 12) % 12) - 6) + Math.abs((((row % 14) + 14) % 14) - 7);
    const band = ((row % 14) + 14) % 14 === 0;
    coat.ramp = KILIM[band ? 2 : ring < 2 ? 2 : ring < 4 ? 0 : ring < 5 ? 3 : ring < 7 ? 1 : 0] as Ramp;
    coat.light = 0.5 + Math.sin((spot.u / knot) * 12.56) * 0.08 + patches(spot.u * 4, spot.v * 4, spot.seed) * 0.1;
  };
