/**
 * Trodden paths from gates and hunting grounds to the next road, and the worn places at their ends. The same map
 * always has the same paths; grass and flowers stay off them.
 */
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point } from "#shared/protocol/words";
import { mulberry32 } from "#shared/random/rng";
import { type RoadSegment, segmentDistance, townRoads } from "#shared/terrain/town-roads";
import { inBuiltZone } from "./built-zones";
import { emptyMeshData, type FlatMeshData, fixWinding, pushFlatVertex } from "./decal-geometry";

export type Path = readonly (readonly [x: number, z: number])[];

/** Metres. */
const FOOTPATH_SHAPE = { width: 1.7, minLen: 7, maxLen: 120, step: 4, wobble: 2.4 };

/** Off when the paths are not drawn: then `onFootpath` answers false, and grass grows there. */
export const FOOTPATH_MASK = { on: true };

interface FootpathPlan {
  paths: Path[];
  /** Marked square metres, `side` a row, around the middle of the map. */
  mask: Uint8Array;
  side: number;
}

const plans = new WeakMap<MapInfo, FootpathPlan>();

/** Planned once for each `MapInfo` object: pass the map itself, never a copy. */
export function trailPaths(map: MapInfo): readonly Path[] {
  return planOf(map).paths;
}

export function onFootpath(map: MapInfo, x: number, z: number): boolean {
  if (!FOOTPATH_MASK.on) return false;
  const { mask, side } = planOf(map);
  const column = Math.floor(x + side / 2);
  const row = Math.floor(z + side / 2);
  return column >= 0 && row >= 0 && column < side && row < side && mask[row * side + column] === 1;
}

function planOf(map: MapInfo): FootpathPlan {
  let plan = plans.get(map);
  if (!plan) {
    const paths = planPaths(map);
    plan = { paths, ...trailMask(paths, Math.ceil(map.size) + 2) };
    plans.set(map, plan);
  }
  return plan;
}

function planPaths(map: MapInfo): Path[] {
  const segments: RoadSegment[] = townRoads(map);
  if (segments.length === 0) return [];
  const ends = pathEnds(map);
  const random = mulberry32(map.size * 31 + ends.length * 7 + 5);
  const paths: Path[] = [];
  while (ends.length > 0) {
    const { index, segment, distance } = nearestEnd(ends, segments);
    const end = ends.splice(index, 1)[0]!;
    const start = closestOnSegment(segment, end.x, end.z);
    const phases = [random() * 6.28, random() * 6.28] as const;
    random(); // unused, but without it all later paths would be different
    if (distance > FOOTPATH_SHAPE.maxLen) continue;
    if (distance >= FOOTPATH_SHAPE.minLen) {
      const path = wobblyPath(map, start, end, distance, phases);
      if (!path) continue;
      paths.push(path);
    }
    segments.push({ ax: start.x, az: start.z, bx: end.x, bz: end.z });
  }
  return paths;
}

/** Gates, the dungeon and hunting grounds, unless they lie at the rim, in a built place or beside another end. */
function pathEnds(map: MapInfo): Point[] {
  const ends: Point[] = [];
  const add = ({ x, z }: Point, pull: number): void => {
    const toMiddle = Math.hypot(x, z) || 1;
    const end = { x: x - (x / toMiddle) * pull, z: z - (z / toMiddle) * pull };
    if (Math.max(Math.abs(end.x), Math.abs(end.z)) > map.size / 2 - 3) return;
    if (inBuiltZone(map.zones, end.x, end.z, 2)) return;
    if (ends.some((other) => Math.hypot(other.x - end.x, other.z - end.z) < 9)) return;
    ends.push(end);
  };
  for (const gate of map.gates) add(gate, 4.5);
  if (map.dungeonGate) add(map.dungeonGate, 2.5);
  for (const spawn of map.spawns) if (!spawn.monsterId.startsWith("boss")) add(spawn, 0);
  return ends;
}

function nearestEnd(
  ends: readonly Point[],
  segments: readonly RoadSegment[],
): { index: number; segment: RoadSegment; distance: number } {
  let nearest = { index: 0, segment: segments[0]!, distance: Number.POSITIVE_INFINITY };
  ends.forEach(({ x, z }, index) => {
    for (const segment of segments) {
      const distance = segmentDistance(x, z, segment.ax, segment.az, segment.bx, segment.bz);
      if (distance < nearest.distance) nearest = { index, segment, distance };
    }
  });
  return nearest;
}

function closestOnSegment({ ax, az, bx, bz }: RoadSegment, x: number, z: number): Point {
  const [dx, dz] = [bx - ax, bz - az];
  const squared = dx * dx + dz * dz;
  if (squared === 0) return { x: ax, z: az };
  const t = Math.min(Math.max(((x - ax) * dx + (z - az) * dz) / squared, 0), 1);
  return { x: ax + dx * t, z: az + dz * t };
}

/** Null when it would run through a built place. */
function wobblyPath(
  map: MapInfo,
  start: Point,
  end: Point,
  length: number,
  [first, second]: readonly [number, number],
): Path | null {
  const steps = Math.max(2, Math.ceil(length / FOOTPATH_SHAPE.step));
  const [dx, dz] = [(end.x - start.x) / length, (end.z - start.z) / length];
  const wobble = Math.min(FOOTPATH_SHAPE.wobble, 0.1 * length);
  const path: [number, number][] = [];
  for (let i = 0; i <= steps; i++) {
    const t = i / steps;
    const along = t * length;
    const aside =
      Math.sin(Math.PI * t) * wobble * (0.62 * Math.sin(along / 9 + first) + 0.38 * Math.sin(along / 4.1 + second));
    const x = start.x + dx * along - dz * aside;
    const z = start.z + dz * along + dx * aside;
    if (along > 2.5 && inBuiltZone(map.zones, x, z, 1.2)) return null;
    path.push([x, z]);
  }
  return path;
}

function trailMask(paths: readonly Path[], side: number): Pick<FootpathPlan, "mask" | "side"> {
  const mask = new Uint8Array(side * side);
  const reach = FOOTPATH_SHAPE.width / 2 + 0.25;
  const cellOf = (value: number): number => Math.min(Math.max(Math.floor(value + side / 2), 0), side - 1);
  for (const path of paths) {
    for (let i = 1; i < path.length; i++) {
      const [[ax, az], [bx, bz]] = [path[i - 1]!, path[i]!];
      for (let row = cellOf(Math.min(az, bz) - reach); row <= cellOf(Math.max(az, bz) + reach); row++) {
        for (let column = cellOf(Math.min(ax, bx) - reach); column <= cellOf(Math.max(ax, bx) + reach); column++) {
          const [x, z] = [column + 0.5 - side / 2, row + 0.5 - side / 2];
          if (segmentDistance(x, z, ax, az, bx, bz) < reach) mask[row * side + column] = 1;
        }
      }
    }
  }
  return { mask, side };
}

/** A path as a strip that swells a little and grows thin at its end. */
export function trailRibbon(points: Path, y: number, tile: number, phase = 1): FlatMeshData {
  const mesh = emptyMeshData();
  const last = points.length - 1;
  points.forEach(([x, z], i) => {
    const [fromX, fromZ] = points[Math.max(0, i - 1)]!;
    const [toX, toZ] = points[Math.min(last, i + 1)]!;
    const length = Math.hypot(toX - fromX, toZ - fromZ) || 1;
    const done = i / Math.max(1, last);
    const taper = done > 0.85 ? 1 - (done - 0.85) * 2.2 : 1;
    const half = FOOTPATH_SHAPE.width * (0.85 + 0.3 * Math.sin(0.9 * i + phase)) * taper * 0.5;
    const [sideX, sideZ] = [(-(toZ - fromZ) / length) * half, ((toX - fromX) / length) * half];
    pushFlatVertex(mesh, x + sideX, y, z + sideZ, tile, 0);
    pushFlatVertex(mesh, x - sideX, y, z - sideZ, tile, 1);
    const before = 2 * (i - 1);
    if (i > 0) mesh.indices.push(before, before + 2, before + 1, before + 1, before + 2, before + 3);
  });
  return fixWinding(mesh);
}

/** Worn ground where monsters live. */
export function spawnClearings(map: MapInfo): (Point & { r: number; seed: number })[] {
  return map.spawns.flatMap((spawn, number) => {
    if (spawn.monsterId.startsWith("boss")) return [];
    const random = mulberry32(7700 + 131 * number);
    const count = random() < 0.5 ? 3 : 2;
    return Array.from({ length: count }, (_, i) => {
      const angle = random() * Math.PI * 2;
      const distance = i === 0 ? 0 : (0.2 + random() * 0.3) * spawn.radius;
      const r = Math.min(Math.max(spawn.radius * (0.16 + random() * 0.1), 2.2), 4.6);
      const seed = Math.floor(random() * 1e6);
      return { x: spawn.x + Math.cos(angle) * distance, z: spawn.z + Math.sin(angle) * distance, r, seed };
    }).filter(({ x, z, r }) => !inBuiltZone(map.zones, x, z, r + 1));
  });
}
