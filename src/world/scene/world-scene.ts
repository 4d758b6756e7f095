/** The open world of a map, built once when the player enters it. */
import type { Engine } from "@babylonjs/core/Engines/engine";
import type { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Scene } from "@babylonjs/core/scene";
import { TimeSlices } from "#platform/page/time-slices";
import { coarsePointer } from "#platform/settings/device-profile";
import type { SettingsStore } from "#platform/settings/settings-store";
import type { MapLayout } from "#shared/layout/map-layout";
import type { MapInfo, MapTheme } from "#shared/protocol/catalogue/map-info";
import type { Point, Quality } from "#shared/protocol/words";
import type { Steps } from "#shared/steps";
import { type GroundCoverHandle, streamGroundCover } from "#world/ground/cover/ground-cover";
import { groundCoverSet } from "#world/ground/cover/ground-cover-sets";
import { FOOTPATH_MASK } from "#world/ground/footpaths";
import { buildThemeGrass } from "#world/ground/grass-cards";
import { buildGround } from "#world/ground/ground";
import { buildGroundWear } from "#world/ground/ground-wear";
import type { LandShape } from "#world/ground/land-shape";
import { worldMaterial } from "#world/materials/world-materials";
import type { ModelSource } from "#world/props/model-source";
import { mergeProps } from "#world/props/prop-merge";
import {
  buildArenaPlatform,
  buildArenaRing,
  buildBossPlace,
  buildGates,
  buildTeleporter,
} from "#world/props/set-pieces";
import { finishTheme } from "#world/props/theme-finish";
import { placeProps } from "#world/props/themed-props";
import { buildTownWalls } from "#world/props/town-walls";
import { buildAir, buildSkyLight, letWindBlow } from "./atmosphere";
import { graphicsPreset, type WorldPreset } from "./graphics-presets";
import { type ThemeLook, themeVariant } from "./map-themes";
import { buildSkyDome, type SkyDome } from "./sky-dome";
import { skyTurn } from "./sun-frame";
import { buildSun, type ShadowInfo, shadowInfo } from "./sun-shadows";
import { WorldBuild } from "./world-build";

/** Metres. */
export const SMITH_HEIGHT = 1.9;

export interface WorldHandle {
  readonly engine: Engine;
  readonly scene: Scene;
  readonly settings: SettingsStore;
  /** The preset with which the world was built. */
  readonly tier: WorldPreset;
  readonly sun: DirectionalLight;
  /** Characters are added to it, too. */
  readonly shadows: ShadowGenerator;
  /** @frame Keeps the shadows around the player. */
  follow(x: number, z: number): void;
  /** Where the smith stands. */
  readonly npc: Point & { height: number };
  /** Null in dungeons. */
  readonly sky: SkyDome | null;
  applyQuality(quality: Quality): void;
  /** Absent without instanced props, and in dungeons. */
  setLodScale?(factor: number): void;
  /** Metres. */
  readonly shadowReach: number;
  shadowInfo(): ShadowInfo;
  /** Pebbles and flowers; null where none grow. */
  readonly cover: GroundCoverHandle | null;
}

/** After `setGroundHeightSource` and `loadAll` of the models. */
export function buildWorldScene(
  map: MapInfo,
  shape: LandShape,
  models: ModelSource,
  scene: Scene,
  engine: Engine,
  settings: SettingsStore,
  slices = new TimeSlices(),
): Promise<WorldHandle> {
  return slices.run(worldSteps(map, shape, models, scene, engine, settings));
}

function* worldSteps(
  map: MapInfo,
  { layout, ground: shapes, grass }: LandShape,
  models: ModelSource,
  scene: Scene,
  engine: Engine,
  settings: SettingsStore,
): Steps<WorldHandle> {
  const { quality } = settings.state;
  const tier = graphicsPreset(quality).world;
  const { materials, environment, wind } = tier;
  const pbr = materials === "pbr";
  const look = themeVariant(map.theme.props, !pbr);
  const wild = !map.dungeon && !map.arena;

  buildAir(scene, map, look, pbr);
  yield;
  if (environment) buildSkyLight(scene, look);
  const sun = buildSun(scene, look, tier);

  FOOTPATH_MASK.on = pbr;
  yield;
  const ground = yield* buildGround(scene, map, look, quality, shapes);
  yield;
  if (pbr && wild) buildGroundWear(scene, map, layout);
  yield* buildThemeGrass(scene, map, quality, pbr, look.real.grass?.tint ?? [1, 1, 1], grass);
  yield;
  const coverSet = wild ? groundCoverSet(map.theme.props) : null;
  const cover =
    coverSet &&
    streamGroundCover(scene, map, layout.colliders, coverSet, {
      quality,
      pbr,
      wind,
      touch: coarsePointer(),
    });
  yield;
  const sky = buildSky(scene, map.theme, look, quality);
  yield;

  const build = new WorldBuild(scene, map, quality, models, sun.shadows);
  const sways = yield* furnish(build, layout);
  yield;
  scene.skipPointerMovePicking = true;
  if (wind && (sways || cover?.sways)) letWindBlow(scene);
  finishTheme(map.theme.props, { scene, pbr, quality, size: map.size });

  return {
    engine,
    scene,
    settings,
    tier,
    sun: sun.sun,
    shadows: sun.shadows,
    shadowReach: sun.reach,
    shadowInfo: () => shadowInfo(sun.shadows),
    follow: sun.follow,
    npc: { x: map.npc.x, z: map.npc.z, height: SMITH_HEIGHT },
    sky,
    cover,
    applyQuality: ground.applyQuality,
    setLodScale: (factor) => build.placer?.setLodScale(factor),
  };
}

/** Everything that stands on the ground. True when some of it sways. */
function* furnish(build: WorldBuild, layout: MapLayout): Steps<boolean> {
  const { scene, map, pbr, arena } = build;
  const stone = worldMaterial(scene, pbr, "stone", [0.62, 0.6, 0.56]);
  if (stone instanceof StandardMaterial) stone.ambientColor = Color3.White();
  const boss = map.zones.find(({ kind }) => kind === "boss");
  yield* buildTownWalls(build, layout.walls, stone);
  yield;
  if (arena) yield* buildArenaRing(build, arena);
  yield;
  if (boss) yield* buildBossPlace(build, boss);
  yield;
  yield* placeProps(build, layout.props);
  buildTeleporter(build);
  yield;
  const { postMaterial, sways } = yield* mergeProps(build);
  yield;
  buildGates(build, layout.gatePosts, postMaterial ?? stone);
  yield;
  if (arena) buildArenaPlatform(build, arena, postMaterial ?? stone);
  build.castSolid();
  return sways;
}

function buildSky(scene: Scene, theme: MapTheme, { real, sun, fog }: ThemeLook, quality: Quality): SkyDome | null {
  return buildSkyDome(scene, null, theme, fog.mute, {
    url: quality === "low" ? real.domeLow : real.dome,
    tint: real.tint,
    fog: real.fog,
    turn: skyTurn(real.sunU, sun.dir).dome,
    haze: real.skyHaze,
  });
}
