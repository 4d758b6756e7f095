/**
 * Trees, rocks and undergrowth at random places. Which random numbers a try draws, and in which order, is fixed; only
 * checks that draw none may be reordered. The check against all colliders comes last, because it is the slowest.
 */

import type { ColliderGap } from "#shared/collision/collider-gap";
import { modelColliders, type PlacedModel, placeOffset, trunkOffsets } from "#shared/collision/model-shapes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point, Rect } from "#shared/protocol/words";
import type { Rng } from "#shared/random/rng";
import type { BiomeTheme } from "./biome-themes";
import type { MapLayout } from "./map-layout";
import { areaScale, distance, isClear, isClearOfGates, isInSpecialZone } from "./map-places";

const TREE_RADIUS = 0.6;

export function pick(models: readonly string[], random: Rng): string {
  return models[Math.floor(random() * models.length)]!;
}

/** A coordinate at random, up to `reach` from the middle of the map. */
export function coordinate(reach: number, random: Rng): number {
  return (random() * 2 - 1) * reach;
}

export function turn(random: Rng): number {
  return 2 * Math.PI * random();
}

export function scatterTreesAndRocks(
  map: MapInfo,
  theme: BiomeTheme,
  townCentre: Point,
  random: Rng,
  { props, colliders }: MapLayout,
): void {
  const reach = map.size / 2 - 4;
  const wanted = Math.round(140 * areaScale(map.size));
  let used = 0;
  for (let tries = Math.round(2000 * areaScale(map.size)); tries > 0 && used < wanted; tries--) {
    const x = coordinate(reach, random);
    const z = coordinate(reach, random);
    if (isInSpecialZone(map, x, z, 4) || !isClear(map, x, z) || isInLane(townCentre, x, z, 8)) continue;
    used++;
    if (random() < 0.72) {
      const model = pick(theme.trees, random);
      const tree: PlacedModel = { model, x, z, height: 4 + 3 * random(), yaw: turn(random), kind: "tree" };
      props.push(tree);
      for (const [ox, oz] of trunkOffsets(model)) {
        colliders.push({ kind: "circle", ...placeOffset(tree, ox, oz), r: TREE_RADIUS });
      }
    } else {
      const model = pick(theme.rocks, random);
      const rock: PlacedModel = { model, x, z, height: 0.6 + 1.2 * random(), yaw: turn(random), kind: "rock" };
      props.push(rock);
      colliders.push(...modelColliders(rock));
    }
  }
}

/** A hedge of tall trees just outside the map. */
export function growBorder(size: number, model: string, random: Rng, props: PlacedModel[]): void {
  const edge = size / 2 + 4;
  const last = size / 2 + 6;
  for (let along = -last; along <= last; along += 7) {
    for (const [x, z] of [
      [along, edge],
      [along, -edge],
      [edge, along],
      [-edge, along],
    ] as const) {
      props.push({
        model,
        x: x + (random() - 0.5) * 3,
        z: z + (random() - 0.5) * 3,
        height: 9 + 3 * random(),
        yaw: turn(random),
        kind: "border",
      });
    }
  }
}

export interface ExtraTreeOptions {
  map: MapInfo;
  theme: BiomeTheme;
  town: Rect | undefined;
  townCentre: Point;
  gap: ColliderGap;
}

export function scatterExtraTrees(options: ExtraTreeOptions, random: Rng, { props, colliders }: MapLayout): void {
  const { map, theme, town, townCentre, gap } = options;
  if (theme.extraTrees.length === 0) return;
  const reach = map.size / 2 - 6;
  let missing = Math.round(36 * areaScale(map.size));
  for (let tries = Math.round(1500 * areaScale(map.size)); tries > 0 && missing > 0; tries--) {
    const x = coordinate(reach, random);
    const z = coordinate(reach, random);
    const model = pick(theme.extraTrees, random);
    const height = (model.startsWith("on/Cactus") ? 2.5 : 4) + 3 * random();
    const yaw = turn(random);
    if (isInSpecialZone(map, x, z, 4) || !isClear(map, x, z) || isInLane(townCentre, x, z, 5)) continue;
    if (town && distance(townCentre, x, z) < 24) continue;
    if (gap.within(x, z, 3.1) < 3.1) continue;
    missing--;
    props.push({ model, x, z, height, yaw, kind: "tree" });
    colliders.push({ kind: "circle", x, z, r: TREE_RADIUS });
  }
}

/** Undergrowth that nobody bumps into. */
export function scatterDressing(
  map: MapInfo,
  theme: BiomeTheme,
  townCentre: Point,
  random: Rng,
  props: PlacedModel[],
): void {
  if (theme.dressing.length === 0) return;
  const reach = map.size / 2 - 3;
  let missing = Math.round(200 * areaScale(map.size));
  for (let tries = Math.round(1600 * areaScale(map.size)); tries > 0 && missing > 0; tries--) {
    const x = coordinate(reach, random);
    const z = coordinate(reach, random);
    const model = pick(theme.dressing, random);
    const height = 0.6 + 0.6 * random();
    const yaw = turn(random);
    if (isInSpecialZone(map, x, z, 2) || isInLane(townCentre, x, z, 4) || !isClearOfGates(map, x, z)) continue;
    missing--;
    props.push({ model, x, z, height, yaw, kind: "dressing" });
  }
}

/** Mountains and hills in the distance, none nearer than 30 m beyond the edge. */
export function scatterBackdrop(size: number, models: readonly string[], random: Rng, props: PlacedModel[]): void {
  if (models.length === 0) return;
  const count = Math.round((18 + Math.floor(7 * random())) * Math.sqrt(areaScale(size)));
  const nearest = size / 2 + 30;
  for (let k = 0; k < count; k++) {
    const angle = ((k + (random() - 0.5) * 0.7) / count) * 2 * Math.PI;
    const far = nearest + 40 * random();
    let x = far * Math.cos(angle);
    let z = far * Math.sin(angle);
    const reached = Math.max(Math.abs(x), Math.abs(z));
    if (reached < nearest) {
      x *= nearest / reached;
      z *= nearest / reached;
    }
    const model = pick(models, random);
    const height = model.startsWith("hx/hill") ? 12 + 10 * random() : 25 + 20 * random();
    props.push({ model, x, z, height, yaw: turn(random), kind: "backdrop" });
  }
}

/** The two lanes that cross in the town stay open from edge to edge. */
function isInLane(townCentre: Point, x: number, z: number, half: number): boolean {
  return Math.abs(x - townCentre.x) < half || Math.abs(z - townCentre.z) < half;
}
