/** Market stands, carts and benches along the edge of a town. */

import type { ColliderGap } from "#shared/collision/collider-gap";
import { modelRadiusFactor } from "#shared/collision/model-shapes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Rect } from "#shared/protocol/words";
import type { Rng } from "#shared/random/rng";
import type { MapLayout } from "./map-layout";
import { distance, isClear } from "./map-places";
import { normRect, rectCentre } from "./zones";

const TOWN_EXTRA_HEIGHTS: Record<string, number> = {
  "ov/Well": 2.2,
  "ov/MarketStand_1": 2.6,
  "ov/MarketStand_2": 2.6,
  "ov/Cart": 1.6,
  "ov/Bench_1": 0.9,
  "ov/Bench_2": 0.9,
  "ov/Hay": 1.1,
  "ov/Barrel": 1,
  "ov/Crate": 0.9,
  "ov/Bags": 0.9,
  "ov/Bonfire": 0.8,
  "ov/Bonfire_Lit": 0.8,
};

/** Where people stand and meet, from the middle of the town. */
const TOWN_EXTRA_SPOTS = [
  [0, 8],
  [-8, 0],
  [-4, -10],
  [6, -12],
  [8, 0],
] as const;

const TRIES = 400;
const WANTED = 12;
/** Half the width of the way to a gate, in metres. It stays free. */
const LANE = 8;

export interface TownExtrasOptions {
  map: MapInfo;
  town: Rect;
  /** Used in turn. */
  models: readonly string[];
  gap: ColliderGap;
}

export function scatterTownExtras(options: TownExtrasOptions, random: Rng, { props, colliders }: MapLayout): void {
  const { map, models, gap } = options;
  if (models.length === 0) return;
  const { x1, z1, x2, z2 } = normRect(options.town);
  const { x: cx, z: cz } = rectCentre(options.town);
  const meetingPlaces = [map.npc, ...TOWN_EXTRA_SPOTS.map(([ox, oz]) => ({ x: cx + ox, z: cz + oz }))];

  let placed = 0;
  for (let tries = TRIES; tries > 0 && placed < WANTED; tries--) {
    const side = Math.floor(4 * random());
    const t = random();
    const inset = 1.5 + 2.5 * random();
    const jitter = 0.8 * random() - 0.4;
    const model = models[placed % models.length]!;
    let x: number;
    let z: number;
    if (side < 2) {
      x = x1 + 2 + t * (x2 - x1 - 4);
      z = side === 0 ? z2 - inset : z1 + inset;
      if (Math.abs(x - cx) < LANE) continue;
    } else {
      z = z1 + 2 + t * (z2 - z1 - 4);
      x = side === 2 ? x2 - inset : x1 + inset;
      if (Math.abs(z - cz) < LANE) continue;
    }
    if (meetingPlaces.some((place) => distance(place, x, z) < 5) || !isClear(map, x, z)) continue;
    const height = TOWN_EXTRA_HEIGHTS[model] ?? 1;
    const r = modelRadiusFactor(model) * height;
    if (gap.within(x, z, r + 0.8) < r + 0.8) continue;
    placed++;
    props.push({ model, x, z, height, yaw: Math.atan2(cx - x, cz - z) + jitter, kind: "deco" });
    colliders.push({ kind: "circle", x, z, r });
  }
}
