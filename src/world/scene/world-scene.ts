/** The open world of a map, built once when the player enters it. */
import type { Engine } from "@babylonjs/core/Engines/engine";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Scene } from "@babylonjs/core/scene";
import { coarsePointer } from "../../session/settings/device-profile";
import type { SettingsStore } from "../../session/settings/settings-store";
import type { MapLayout } from "../../shared/layout/map-layout";
import type { MapInfo, MapTheme } from "../../shared/protocol/catalogue/map-info";
import type { Point, Quality } from "../../shared/protocol/words";
import { streamGroundCover } from "../ground/cover/ground-cover";
import { groundCoverSet } from "../ground/cover/ground-cover-sets";
import { FOOTPATH_MASK } from "../ground/footpaths";
import { buildThemeGrass } from "../ground/grass-cards";
import { buildGround } from "../ground/ground";
import { buildGroundWear } from "../ground/ground-wear";
import type { ModelSource } from "../props/model-source";
import { buildAir, buildSkyLight, letWindBlow } from "./atmosphere";
import { GRAPHICS_PRESETS } from "./graphics-presets";
import { type ThemeLook, themeVariant } from "./map-themes";
import { buildSkyDome, type SkyDome } from "./sky-dome";
import { skyTurn } from "./sun-frame";
import { buildSun } from "./sun-shadows";

export interface WorldHandle {
  /** Takes the characters, too. */
  readonly shadows: ShadowGenerator;
  /** Keeps the shadows around the player; every frame. */
  follow(x: number, z: number): void;
  /** Where the smith stands. */
  readonly npc: Point;
  /** Null in dungeons. */
  readonly sky: SkyDome | null;
  applyQuality(quality: Quality): void;
  /** Absent without instanced props, and in dungeons. */
  setLodScale?(factor: number): void;
  /** Metres; absent in dungeons. */
  readonly shadowReach?: number;
}

/** After `setGroundHeightSource` and `loadAll` of the models. */
export function buildWorldScene(
  map: MapInfo,
  layout: MapLayout,
  _models: ModelSource,
  scene: Scene,
  _engine: Engine,
  settings: SettingsStore,
): WorldHandle {
  const { quality } = settings.state;
  const tier = GRAPHICS_PRESETS[quality].world;
  const pbr = tier.materials === "pbr";
  const look = themeVariant(map.theme.props, !pbr);
  const wild = !map.dungeon && !map.arena;

  buildAir(scene, map, look, pbr);
  if (tier.environment) buildSkyLight(scene, look);
  const sun = buildSun(scene, look, tier);

  FOOTPATH_MASK.on = pbr;
  const ground = buildGround(scene, map, look, quality);
  if (pbr && wild) buildGroundWear(scene, map, layout);
  buildThemeGrass(scene, map, quality, pbr, look.real.grass);
  const coverSet = wild ? groundCoverSet(map.theme.props) : null;
  const cover =
    coverSet &&
    streamGroundCover(scene, map, layout.colliders, coverSet, {
      quality,
      pbr,
      wind: tier.wind,
      touch: coarsePointer(),
    });
  const sky = buildSky(scene, map.theme, look, quality);

  scene.skipPointerMovePicking = true;
  if (tier.wind && cover?.sways) letWindBlow(scene);

  return {
    shadows: sun.shadows,
    shadowReach: sun.reach,
    follow: sun.follow,
    npc: map.npc,
    sky,
    applyQuality: ground.applyQuality,
  };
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
