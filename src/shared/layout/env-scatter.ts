/**
 * The large pieces of a biome: landmarks on high ground, groups of rocks, dead and leafy trees. They keep away from
 * everything that was laid out before them. The order of the random draws is fixed.
 */

import type { ColliderGap } from "#shared/collision/collider-gap";
import type { Collider } from "#shared/collision/collider-grid";
import { type Circle, envModelColliders, envModelRadius, type PlacedModel } from "#shared/collision/model-shapes";
import type { MapInfo, TerrainParams } from "#shared/protocol/catalogue/map-info";
import { namedRng } from "#shared/random/rng";
import type { Steps } from "#shared/steps";
import { terrainGridSteps } from "#shared/terrain/terrain-grid";
import { spawnCamps } from "#shared/terrain/terrain-input";
import { sampleTerrainGrid, type TerrainGrid } from "#shared/terrain/terrain-sample";
import { ROAD_WIDTH, segmentDistance, townRoads } from "#shared/terrain/town-roads";
import type { EnvSet } from "./biome-themes";
import { coordinate, pick, turn } from "./layout-scatter";
import { distance, npcSpots } from "./map-places";
import { rectCentre, rectDistance } from "./zones";

const ENV_SEED = 20261130;
const LANDMARK_TRIES = 160;
/** Metres between two landmarks on a small map. */
const LANDMARK_GAP = 45;

/** Metres. */
const ENV_MODEL_HEIGHTS: Record<string, number> = {
  "env/arch": 14,
  "env/crag_a": 16,
  "env/crag_b": 16,
  "env/crag_c": 14,
  "env/spire_a": 12,
  "env/spire_b": 9,
  "env/carved_col": 10,
  "env/pillar": 5,
  "env/rock_tall": 4,
  "env/layered_a": 5,
  "env/layered_b": 7,
  "env/layered_c": 8,
  "env/pillar_rock": 8,
  "env/redrock_s": 2,
  "env/lichen": 3,
  "env/rubble": 1.2,
  "env/redrock": 4,
  "env/helmet": 5,
  "env/dead_a": 10,
  "env/dead_b": 9,
  "env/dead_c": 8,
  "env/dead_d": 7,
  "env/deadfall": 1.6,
  "env/leafy_a": 8.3,
  "env/leafy_b": 9.4,
};

export interface ScatterOptions {
  info: MapInfo;
  terrain: TerrainParams;
  set: EnvSet;
  /** The biome that the set belongs to. */
  setId: string;
  /** Grows with every piece. */
  colliders: Collider[];
  /** Ground that will be levelled. */
  pads: Circle[];
  /** To the nearest of `colliders`. */
  gap: ColliderGap;
}

export function* scatterEnvironment(options: ScatterOptions, props: PlacedModel[]): Steps<void> {
  const { info, set, colliders, gap } = options;
  const half = info.size / 2;
  const scale = Math.max(1, info.size / 280);
  const random = namedRng(ENV_SEED, `env:${options.setId}`);
  const roads = townRoads(info);
  const people = npcSpots(info);
  const town = info.zones.find((zone) => zone.kind === "town");
  const townCentre = town && rectCentre(town);
  const placed: Circle[] = [];

  const drawHeight = (model: string) => (ENV_MODEL_HEIGHTS[model] ?? 4) * (0.75 + 0.4 * random());

  const isFree = (x: number, z: number, r: number) => {
    const reach = half - 2 - 0.35 * r;
    return (
      Math.abs(x) <= reach &&
      Math.abs(z) <= reach &&
      info.zones.every((zone) => zone.kind === "field" || rectDistance(zone, x, z) >= r + 6) &&
      info.spawns.every((spawn) => distance(spawn, x, z) >= 0.7 * spawn.radius + r + 3) &&
      info.points.every((point) => distance(point, x, z) >= r + 7) &&
      people.every((person) => distance(person, x, z) >= r + 10) &&
      roads.every(({ ax, az, bx, bz }) => segmentDistance(x, z, ax, az, bx, bz) >= ROAD_WIDTH / 2 + r + 2.5) &&
      !(townCentre && distance(townCentre, x, z) < r + 30) &&
      placed.every((piece) => distance(piece, x, z) >= r + piece.r + 1.5) &&
      gap.within(x, z, 0.6 * r + 1) > 0.6 * r + 1
    );
  };

  const place = (piece: PlacedModel) => {
    props.push(piece);
    colliders.push(...envModelColliders(piece));
    placed.push({ x: piece.x, z: piece.z, r: envModelRadius(piece.model, piece.height) });
  };

  const placeLandmarks = function* (count: number): Steps<void> {
    const ground = yield* scoringGround(options);
    for (let i = 0; i < count; i++) {
      yield;
      const model = set.landmarks[i % set.landmarks.length]!;
      const height = drawHeight(model);
      const r = envModelRadius(model, height);
      const yaw = turn(random);
      let best: PlacedModel | null = null;
      let bestScore = 0;
      for (let tries = LANDMARK_TRIES; tries > 0; tries--) {
        const x = coordinate(half - 4, random);
        const z = coordinate(half - 4, random);
        if (placed.some((piece) => distance(piece, x, z) < LANDMARK_GAP * scale) || !isFree(x, z, r)) continue;
        const score = sampleTerrainGrid(ground, x, z) + 2 * random();
        if (best && score <= bestScore) continue;
        best = { model, x, z, height, yaw, kind: "rock" };
        bestScore = score;
      }
      if (best) place(best);
    }
  };

  const placeRocks = (clusters: number) => {
    let missing = clusters;
    for (let tries = 40 * clusters; tries > 0 && missing > 0; tries--) {
      const cx = coordinate(half - 6, random);
      const cz = coordinate(half - 6, random);
      if (!isFree(cx, cz, 6)) continue;
      missing--;
      const members = 3 + Math.floor(3 * random());
      for (let member = 0; member < members; member++) {
        const model = pick(set.rocks, random);
        const fullHeight = drawHeight(model);
        const height = member === 0 ? fullHeight : fullHeight * (0.55 + 0.4 * random());
        const angle = turn(random);
        const offset = member === 0 ? 0 : 2.5 + 4 * random();
        const x = cx + offset * Math.cos(angle);
        const z = cz + offset * Math.sin(angle);
        if (!isFree(x, z, Math.min(envModelRadius(model, height), 3))) continue;
        place({ model, x, z, height, yaw: turn(random), kind: "rock" });
      }
    }
  };

  const placeTrees = (count: number) => {
    let missing = count;
    for (let tries = 30 * count; tries > 0 && missing > 0; tries--) {
      const x = coordinate(half - 4, random);
      const z = coordinate(half - 4, random);
      const model = pick(set.trees, random);
      const height = drawHeight(model);
      if (!isFree(x, z, 1.5)) continue;
      missing--;
      place({ model, x, z, height, yaw: turn(random), kind: model === "env/deadfall" ? "rock" : "tree" });
    }
  };

  const landmarks = Math.round(set.landmarkCount * scale);
  if (landmarks > 0 && set.landmarks.length > 0) yield* placeLandmarks(landmarks);
  yield;
  if (set.rocks.length > 0) placeRocks(Math.round(set.rockClusters * scale ** 2));
  yield;
  if (set.trees.length > 0) placeTrees(Math.round(set.treeCount * scale ** 2));
}

/**
 * The ground that tells high places from low ones. It is not quite the ground that players walk on: fewer people
 * flatten it and more pads level it.
 */
function scoringGround({ info, terrain, setId, pads }: ScatterOptions): Steps<TerrainGrid> {
  return terrainGridSteps({
    size: info.size,
    props: setId,
    params: terrain,
    zones: info.zones,
    roads: townRoads(info),
    spots: npcSpots(info),
    pads,
    camps: spawnCamps(info),
  });
}
