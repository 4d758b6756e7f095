/**
 * Prefetches a map's files while the player signs in and the network is idle. A file that is missing from this list
 * only loads later.
 */
import { paddockTextures } from "#entities/horses/paddock";
import { CLIP_FILES, modelPath } from "#entities/models/model-catalogue";
import { resolvePropPath } from "#entities/models/prop-paths";
import { runeStonePath } from "#entities/models/rune-stones";
import { monsterLook } from "#entities/monsters/monster-looks";
import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import type { Quality } from "#shared/protocol/words";
import { coverTextures } from "#world/ground/cover/cover-atlas";
import { groundCoverSet } from "#world/ground/cover/ground-cover-sets";
import { grassCardTexture } from "#world/ground/grass-cards";
import { layerFolder } from "#world/materials/texture-sets";
import { townTextures } from "#world/materials/town-materials";
import { gateFiles } from "#world/objects/map-gates";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { themeVariant } from "#world/scene/map-themes";
import { type ModelSources, modelKeys, PLAYER_BODIES } from "./load-models";

/** The map of new players, used until the player's own map is known. */
export const HOME: ModelSources = { theme: { props: "ova" }, monsters: {}, spawns: [] };

let isOver = false;

/** Cancels the prefetching of an earlier call. */
export function prefetchMap(map: ModelSources, quality: Quality): void {
  if (!isOver) void fileTask("fetchAhead", mapFiles(map, quality).map(assetUrl));
}

/** Called when the player enters: from then on the world itself requests its files. */
export function stopPrefetching(): void {
  isOver = true;
  void fileTask("fetchAhead", []);
}

/** In the order in which the world needs them. */
export function mapFiles(map: ModelSources, quality: Quality): string[] {
  const low = quality === "low";
  const { bodies, props } = modelKeys(map, quality);
  const bodyFiles = (keys: readonly string[]) => keys.flatMap((key) => [modelPath(key, low), CLIP_FILES.get(key)]);
  const models = [
    ...bodyFiles(bodies.filter((key) => !PLAYER_BODIES.includes(key))),
    ...props.map((key) => resolvePropPath(key, low)),
    ...runeStones(map, low),
  ];
  const files = assetFiles(models);
  if (!map.dungeon) {
    const cover = groundCoverSet(map.theme.props)?.sprites ?? [];
    files.push(...landTextures(map.theme.props, quality), ...coverTextures(cover));
    files.push(...gateFiles(low), ...paddockTextures(low));
  }
  return [...new Set([...files, ...assetFiles(bodyFiles(PLAYER_BODIES))])];
}

function assetFiles(paths: readonly (string | null | undefined)[]): string[] {
  return paths.filter((path) => path !== undefined && path !== null).map((path) => `/assets/${path}`);
}

function runeStones({ monsters, spawns }: ModelSources, low: boolean): string[] {
  const runes = new Set(spawns.map(({ monsterId }) => monsterLook(monsters[monsterId]?.model ?? "").rune));
  return [...runes].flatMap((rune) =>
    rune ? ([1, 2, 3] as const).map((variant) => runeStonePath(rune, variant, low)) : [],
  );
}

function landTextures(biome: string, quality: Quality): string[] {
  const { materials, groundNormals } = graphicsPreset(quality).world;
  const isStandard = materials === "legacy";
  const { ground, field, road, town, real } = themeVariant(biome, isStandard);
  const layers = [ground, field, road, town, real.boss, ...real.patches.map(({ layer }) => layer)];
  return [
    ...layers.flatMap((layer) =>
      [layer.color, layer.emission, groundNormals ? layer.normal : undefined]
        .filter((file) => file !== undefined)
        .map((file) => layerFolder(layer) + file),
    ),
    grassCardTexture(quality),
    quality === "low" ? real.domeLow : real.dome,
    ...townTextures(),
  ];
}
