/**
 * The ground of an open map, built anew by every client and by the server. Both must get the same heights: every
 * layer holds 32-bit numbers, and a value is rounded whenever a step stores it. So steps may not be joined or moved.
 */

import type { Circle } from "#shared/collision/model-shapes";
import { rectDistance } from "#shared/layout/zones";
import type { Rect } from "#shared/protocol/words";
import { type FbmOptions, fbmRaster, smoothstep } from "#shared/random/noise";
import { mulberry32, type Rng } from "#shared/random/rng";
import { finish, type Steps } from "#shared/steps";
import type { TerrainInput } from "./terrain-input";
import { sampleTerrainGrid, type TerrainGrid } from "./terrain-sample";
import { type TerrainStyle, terrainStyle } from "./terrain-styles";
import { type RoadSegment, segmentDistance } from "./town-roads";

/** Metres between two samples. */
const STEP = 2;
/** How far the ground goes on beyond the edge of the map, metres. */
const APRON = 80;
/** Steepest rise from one sample to the next: 30°. */
const MAX_RISE = STEP * Math.tan(Math.PI / 6);
const RELAX_PASSES = 24;
const ROWS_A_STEP = 64;
/** How far beyond the edge slopes are still softened. */
const RELAX_APRON = 12;

/** Level ground around each kind of zone, and the way over which it gets there, metres. */
const FLAT_ZONES = {
  town: { margin: 6, feather: 24 },
  arena: { margin: 5, feather: 20 },
  boss: { margin: 1, feather: 18 },
  field: null,
};
const FLAT_SPOT = { margin: 3, feather: 8 };

/**
 * Cache of the last land that was built. The layout of a map needs its ground to find the high places, and the world
 * then needs it again with other houses on it. The land below them is the same, and takes longest.
 */
let lastLand: { key: string; heights: Float32Array } | null = null;

export function buildTerrainGrid(input: TerrainInput): TerrainGrid {
  return finish(terrainGridSteps(input));
}

export function* terrainGridSteps(input: TerrainInput): Steps<TerrainGrid> {
  const samples = new Samples(input.size);
  const key = JSON.stringify([input.size, terrainStyle(input.props), input.params, input.roads, input.camps]);
  if (lastLand?.key !== key) lastLand = { key, heights: yield* landHeights(input, samples) };
  const h = lastLand.heights.slice();
  const grid: TerrainGrid = { x0: samples.x0, z0: samples.x0, step: STEP, n: samples.n, h };
  yield;
  levelPads(grid, input.pads, samples);
  yield;
  const flat = flatMask(input, samples);
  for (let i = 0; i < h.length; i++) h[i]! *= 1 - flat[i]!;
  yield* relaxSlopes(h, flat, input.size / 2, samples);
  return grid;
}

/** Where the samples of a map stand; x and z have the same numbers. */
class Samples {
  /** Cells a side. */
  readonly n: number;
  readonly x0: number;
  readonly count: number;

  constructor(size: number) {
    this.n = Math.ceil((2 * (size / 2 + APRON)) / STEP);
    this.x0 = (-this.n * STEP) / 2;
    this.count = (this.n + 1) ** 2;
  }

  layer(): Float32Array {
    return new Float32Array(this.count);
  }

  /** Visits the samples of a rectangle grown by `reach`. What lies beyond is not touched, even if it would change. */
  within(rect: Rect, reach: number, visit: (index: number, x: number, z: number) => void): void {
    const { n, x0 } = this;
    const firstCol = Math.max(0, Math.floor((rect.x1 - reach - x0) / STEP));
    const lastCol = Math.min(n, Math.ceil((rect.x2 + reach - x0) / STEP));
    const firstRow = Math.max(0, Math.floor((rect.z1 - reach - x0) / STEP));
    const lastRow = Math.min(n, Math.ceil((rect.z2 + reach - x0) / STEP));
    for (let row = firstRow; row <= lastRow; row++) {
      for (let col = firstCol; col <= lastCol; col++) visit(row * (n + 1) + col, x0 + col * STEP, x0 + row * STEP);
    }
  }

  around(x: number, z: number, reach: number, visit: (index: number, x: number, z: number) => void): void {
    this.within({ x1: x, z1: z, x2: x, z2: z }, reach, visit);
  }
}

/** Hills, rim and road beds: the land before anybody built on it. */
function* landHeights(input: TerrainInput, samples: Samples): Steps<Float32Array> {
  const { hill, edge, seed, rough } = input.params;
  const { n, x0 } = samples;
  const style = terrainStyle(input.props);
  const half = input.size / 2;
  /** Noise whose widest waves are `width` metres long; `shift` moves it along x. */
  const noise = (width: number, options: FbmOptions, shift = 0) => {
    const places = Float64Array.from({ length: n + 1 }, (_, i) => (x0 + i * STEP) / width);
    return fbmRaster(shift === 0 ? places : places.map((x) => x + shift), places, options);
  };
  const swells = yield* noise(120, { seed: seed * 7 + 1, octaves: 2, gain: 0.45 });
  const detailGain = 0.32 + 0.3 * Math.min(Math.max(rough, 0), 1);
  const details = yield* noise(36, { seed: seed * 7 + 2, octaves: 4, gain: detailGain, ridged: style.ridged });
  const rimCrests = yield* noise(55, { seed: seed * 7 + 3, octaves: 3, gain: 0.5, ridged: true });
  const duneOptions = { seed: seed * 7 + 4, octaves: 1, gain: 1 };
  const duneBends = style.dunes && (yield* noise(60, duneOptions));
  const duneHeights = style.dunes && (yield* noise(90, duneOptions, 5));
  const features = yield* featureHeights(input, style, samples);
  const camps = campMask(input.camps, samples);
  const base = samples.layer();
  const rim = samples.layer();
  const height = samples.layer();

  for (let row = 0, i = 0; row <= n; row++) {
    if (row % ROWS_A_STEP === 0) yield;
    const z = x0 + row * STEP;
    for (let col = 0; col <= n; col++, i++) {
      const x = x0 + col * STEP;
      base[i] = hill * style.swell * swells[i]!;
      if (style.valley) base[i]! += hill * style.valley * (smoothstep(0.12, 0.95, Math.abs(x) / half) - 0.25);
      rim[i] = edge * rimRise(half - Math.max(Math.abs(x), Math.abs(z))) * (0.62 + 0.38 * rimCrests[i]!);
      const wave = style.ridged ? 0.8 * details[i]! + 0.15 : details[i]!;
      let detail = Math.fround(hill * style.detail * wave);
      if (duneBends && duneHeights) {
        const crest = duneCrest((0.8 * x + 0.6 * z) / 24 + 1.1 * duneBends[i]!);
        detail = Math.fround(detail + hill * 1.25 * (crest - 0.45) * (0.55 + 0.45 * duneHeights[i]!));
      }
      const h = base[i]! + (detail + features[i]!) * (1 - 0.6 * camps[i]!);
      height[i] = (style.terraces ? terraced(h, style.terraces) : h) + rim[i]!;
    }
  }

  // Road beds follow the smooth ground; where the rim rises they run in a wider cutting.
  const reach = 12.6 + 4 * edge;
  for (const road of input.roads) {
    yield;
    samples.within(boundsOf(road), reach, (i, x, z) => {
      const distance = segmentDistance(x, z, road.ax, road.az, road.bx, road.bz);
      const weight = 1 - smoothstep(3.6, 12.6 + 2.2 * rim[i]!, distance);
      if (weight > 0) height[i]! += (0.7 * base[i]! + 0.4 * rim[i]! - height[i]!) * weight;
    });
  }
  return height;
}

/** Share of the rim's height, by the way that is left to the edge of the map; negative beyond it. */
function rimRise(inside: number): number {
  const rise = smoothstep(0, 1, (50 - inside) / 50);
  return rise * rise + Math.min(Math.max(-inside / 70, 0), 1) * 0.75;
}

/** Slow rise and steep fall of a dune, over and over. */
function duneCrest(phase: number): number {
  const t = phase - Math.floor(phase);
  return t < 0.7 ? smoothstep(0, 0.7, t) : 1 - smoothstep(0.7, 1, t);
}

function terraced(h: number, terrace: number): number {
  const level = Math.floor(h / terrace);
  return (level + smoothstep(0.3, 0.7, h / terrace - level)) * terrace;
}

/** Mounds, gullies and craters, always in this order: they share one random stream. */
function* featureHeights({ size, params }: TerrainInput, style: TerrainStyle, samples: Samples): Steps<Float32Array> {
  const { hill, seed } = params;
  const random = mulberry32(seed * 7 + 5);
  const area = (size / 100) ** 2;
  const features = samples.layer();
  const coordinate = () => (random() * 2 - 1) * (size / 2 - 10);

  for (let left = Math.round(area * style.mounds); left > 0; left--) {
    if (left % 8 === 0) yield;
    const cx = coordinate();
    const cz = coordinate();
    const radius = 9 + 13 * random();
    const height = hill * (0.7 + 1.1 * random());
    samples.around(cx, cz, 2 * radius, (i, x, z) => {
      features[i]! += height * Math.exp(-((x - cx) ** 2 + (z - cz) ** 2) / radius ** 2);
    });
  }

  const gullies = samples.layer();
  for (let left = Math.round(area * style.gullies); left > 0; left--) {
    yield;
    digGully(gullies, coordinate, hill, random, samples);
  }
  for (let i = 0; i < features.length; i++) features[i]! += gullies[i]!;

  for (let left = Math.round(area * style.craters); left > 0; left--) {
    const cx = coordinate();
    const cz = coordinate();
    const radius = 6 + 8 * random();
    const depth = hill * (0.7 + 0.5 * random());
    const wall = hill * (0.35 + 0.25 * random());
    samples.around(cx, cz, 2 * radius, (i, x, z) => {
      const c = Math.sqrt((x - cx) ** 2 + (z - cz) ** 2) / radius;
      features[i]! += c < 1 ? -depth * (1 - c * c) + wall * c ** 4 : wall * Math.exp(-(((c - 1) / 0.35) ** 2));
    });
  }
  return features;
}

/** A winding ditch of short straight pieces. */
function digGully(gullies: Float32Array, coordinate: () => number, hill: number, random: Rng, samples: Samples): void {
  let ax = coordinate();
  let az = coordinate();
  let heading = random() * 2 * Math.PI;
  const depth = hill * (0.55 + 0.45 * random());
  const width = 3 + 2.5 * random();
  for (let left = Math.round(10 + 12 * random()); left > 0; left--) {
    heading += (random() - 0.5) * 0.7;
    const piece = { ax, az, bx: ax + 6 * Math.cos(heading), bz: az + 6 * Math.sin(heading) };
    samples.within(boundsOf(piece), 2 * width, (i, x, z) => {
      const distance = segmentDistance(x, z, piece.ax, piece.az, piece.bx, piece.bz);
      gullies[i] = Math.min(gullies[i]!, -depth * (1 - smoothstep(0, 1.6 * width, distance)));
    });
    ax = piece.bx;
    az = piece.bz;
  }
}

function campMask(camps: readonly Circle[], samples: Samples): Float32Array {
  const mask = samples.layer();
  for (const camp of camps) {
    const edge = camp.r + 4;
    samples.around(camp.x, camp.z, edge + 10, (i, x, z) => {
      const distance = Math.sqrt((x - camp.x) ** 2 + (z - camp.z) ** 2);
      mask[i] = Math.max(mask[i]!, 1 - smoothstep(edge, edge + 10, distance));
    });
  }
  return mask;
}

/** Levels the ground under each pad at the height that its middle had before any pad was there. */
function levelPads(grid: TerrainGrid, pads: readonly Circle[], samples: Samples): void {
  const { h } = grid;
  const targets = pads.map((pad) => sampleTerrainGrid(grid, pad.x, pad.z));
  pads.forEach((pad, index) => {
    const target = targets[index]!;
    const feather = 3 + 0.6 * pad.r;
    samples.around(pad.x, pad.z, pad.r + feather, (i, x, z) => {
      const distance = Math.sqrt((x - pad.x) ** 2 + (z - pad.z) ** 2);
      const weight = 1 - smoothstep(pad.r, pad.r + feather, distance);
      if (weight > 0) h[i]! += (target - h[i]!) * weight;
    });
  });
}

/** 1 where the ground must lie at height 0. */
function flatMask({ zones, spots }: TerrainInput, samples: Samples): Float32Array {
  const mask = samples.layer();
  const flatten = (rect: Rect, { margin, feather }: { margin: number; feather: number }) => {
    const level: Rect = {
      x1: Math.min(rect.x1, rect.x2) - margin,
      z1: Math.min(rect.z1, rect.z2) - margin,
      x2: Math.max(rect.x1, rect.x2) + margin,
      z2: Math.max(rect.z1, rect.z2) + margin,
    };
    samples.within(level, feather, (i, x, z) => {
      mask[i] = Math.max(mask[i]!, 1 - smoothstep(0, feather, rectDistance(level, x, z)));
    });
  };
  for (const zone of zones) {
    const flat = FLAT_ZONES[zone.kind];
    if (flat) flatten(zone, flat);
  }
  for (const { x, z } of spots) flatten({ x1: x, z1: z, x2: x, z2: z }, FLAT_SPOT);
  return mask;
}

/** Wears down what is too steep to walk, a little in each pass; flat ground stays where it is. */
function* relaxSlopes(h: Float32Array, flat: Float32Array, half: number, { n, x0 }: Samples): Steps<void> {
  const first = Math.ceil((-half - RELAX_APRON - x0) / STEP);
  const last = Math.floor((half + RELAX_APRON - x0) / STEP);
  for (let pass = 0; pass < RELAX_PASSES; pass++) {
    yield;
    let changed = false;
    for (let row = first; row <= last; row++) {
      if (relaxRow(h, flat, row * (n + 1) + first, row * (n + 1) + last, n + 1)) changed = true;
    }
    if (!changed) return;
  }
}

/** Compares each sample with the next one and the one in the next row. */
function relaxRow(h: Float32Array, flat: Float32Array, from: number, to: number, rowLength: number): boolean {
  let changed = false;
  for (let at = from; at <= to; at++) {
    if (Math.abs(h[at + 1]! - h[at]!) > MAX_RISE) {
      relaxPair(h, flat, at, at + 1);
      changed = true;
    }
    if (Math.abs(h[at + rowLength]! - h[at]!) > MAX_RISE) {
      relaxPair(h, flat, at, at + rowLength);
      changed = true;
    }
  }
  return changed;
}

function relaxPair(h: Float32Array, flat: Float32Array, at: number, next: number): void {
  const rise = h[next]! - h[at]!;
  const move = (Math.abs(rise) - MAX_RISE) * 0.5 * Math.sign(rise);
  h[at]! += move * (1 - flat[at]!);
  h[next]! -= move * (1 - flat[next]!);
}

function boundsOf({ ax, az, bx, bz }: RoadSegment): Rect {
  return { x1: Math.min(ax, bx), z1: Math.min(az, bz), x2: Math.max(ax, bx), z2: Math.max(az, bz) };
}
