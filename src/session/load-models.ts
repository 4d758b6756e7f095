/** Loads the models that a map needs before its first frame. */
import type { Scene } from "@babylonjs/core/scene";
import { CLASS_AVATARS } from "#entities/avatar/avatar-options";
import { ModelCache } from "#entities/models/model-cache";
import { PRELOAD_MODELS } from "#entities/models/model-catalogue";
import { mapMonsterModels } from "#entities/monsters/monster-looks";
import type { TimeSlices } from "#platform/page/time-slices";
import { themeForBiome, themeModelKeys } from "#shared/layout/biome-themes";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BiomeId, Quality } from "#shared/protocol/words";
import { dungeonModelKeys } from "#world/dungeon/dungeon-themes";
import { RIM_LIGHT } from "#world/materials/material-state";
import { realPropModelKeys, realPropSet } from "#world/props/prop-sets";
import { createGearEnvironment, gearEnvironmentIntensity } from "#world/scene/environment-light";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { themeOf } from "#world/scene/map-themes";

/** The land is built without these models; they are loaded when it is known which classes are there. */
export const PLAYER_BODIES: readonly string[] = Object.values(CLASS_AVATARS).map(({ model }) => model);

export async function loadModels(
  scene: Scene,
  map: MapInfo,
  quality: Quality,
  progress: (done: number, total: number) => void,
  /** Keys of models that aren't loaded now. */
  absent: readonly string[] = [],
  slices?: TimeSlices,
): Promise<ModelCache> {
  const biome = map.theme.props;
  const look = themeOf(biome);
  const preset = graphicsPreset(quality).world;
  const models = new ModelCache(scene);
  models.gearEnvironment = { texture: createGearEnvironment(scene), intensity: gearEnvironmentIntensity(look) };
  const { color, strength } = look.rim;
  RIM_LIGHT.on = preset.rim && strength > 0;
  RIM_LIGHT.r = color[0] * strength;
  RIM_LIGHT.g = color[1] * strength;
  RIM_LIGHT.b = color[2] * strength;
  models.bodyLook = { receiveShadows: preset.shadows.onCharacters, rim: RIM_LIGHT.on };
  models.lowDetail = quality === "low";

  const { bodies, props } = modelKeys(map, quality);
  const needed = bodies.filter((key) => !absent.includes(key));
  await models.loadAll(needed, props, progress, slices && ((load) => slices.follow(load)));
  return models;
}

/** The fields of a map that decide which models it needs. */
export type ModelSources = Pick<MapInfo, "monsters" | "dungeon"> & {
  theme: Pick<MapInfo["theme"], "props">;
  spawns: readonly { monsterId: string }[];
};

export function modelKeys(map: ModelSources, quality: Quality): { bodies: string[]; props: readonly string[] } {
  const { monsters, dungeon, spawns, theme } = map;
  const source = { monsters, spawns: dungeon ? dungeon.monsters.map((monsterId) => ({ monsterId })) : spawns };
  return {
    bodies: [...PRELOAD_MODELS, "horse", ...mapMonsterModels(source)],
    props: dungeon ? dungeonModelKeys(theme.props) : propKeys(theme.props, quality !== "low"),
  };
}

function propKeys(biome: BiomeId, fine: boolean): readonly string[] {
  const keys = themeModelKeys(themeForBiome(biome), { fine });
  const set = realPropSet(biome);
  return set ? realPropModelKeys(keys, set, fine) : keys;
}
