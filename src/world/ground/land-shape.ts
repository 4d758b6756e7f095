/** All of an open land that is mere numbers: what stands where, how high the ground is, and its shapes. */
import { type MapLayout, mapLayoutSteps } from "#shared/layout/map-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Quality } from "#shared/protocol/words";
import type { Steps } from "#shared/steps";
import { terrainGridSteps } from "#shared/terrain/terrain-grid";
import { buildTerrainInput } from "#shared/terrain/terrain-input";
import { downsampleTerrainGrid, type TerrainGrid } from "#shared/terrain/terrain-sample";
import { graphicsPreset } from "#world/scene/graphics-presets";
import type { ThemeLook } from "#world/scene/map-themes";
import { FOOTPATH_MASK } from "./footpaths";
import { type GrassCell, grassCells } from "./grass-places";
import { type GroundShapes, groundShapes } from "./ground-shapes";

export interface LandShape {
  layout: MapLayout;
  /** Null for a flat map. */
  heights: TerrainGrid | null;
  ground: GroundShapes;
  /** Empty where none grows. */
  grass: GrassCell[];
}

/** What the shape of a land depends on. */
export interface LandPlan {
  map: MapInfo;
  look: ThemeLook;
  quality: Quality;
}

export function* landShapeSteps({ map, look, quality }: LandPlan): Steps<LandShape> {
  const isFlat = map.arena !== undefined || map.guildWar !== undefined;
  const terrain = isFlat ? undefined : map.theme.terrain;
  const layout = yield* mapLayoutSteps({ ...map, props: map.theme.props, terrain });
  const input = buildTerrainInput(map, layout.props);
  const heights = input && downsampleTerrainGrid(yield* terrainGridSteps(input), quality === "low" ? 2 : 1);
  FOOTPATH_MASK.on = graphicsPreset(quality).world.materials === "pbr";
  const ground = yield* groundShapes(map, look, heights, FOOTPATH_MASK.on);
  const { grass } = look.real;
  return { layout, heights, ground, grass: grass === null ? [] : yield* grassCells(map, quality, grass?.density ?? 1) };
}
