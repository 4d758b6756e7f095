/** Everything that takes time, while the loading screen shows: graphics, map, models, the scene itself. */
import type { Engine } from "@babylonjs/core/Engines/engine";
import type { Scene } from "@babylonjs/core/scene";
import { setBootStage, setGraphicsInfo } from "../../boot/page/error-reports";
import { readShellInfo } from "../../boot/page/native-bridge";
import { gameCanvas, localStoreOrNull } from "../../boot/page/page";
import { ServerApi } from "../../boot/page/server-api";
import { ModelCache } from "../../entities/models/model-cache";
import { PRELOAD_MODELS } from "../../entities/models/model-catalogue";
import { mapMonsterModels } from "../../entities/monsters/monster-looks";
import { type Collider, ColliderGrid } from "../../shared/collision/collider-grid";
import { DynamicColliders } from "../../shared/collision/dynamic-colliders";
import { arenaGroundHeight } from "../../shared/layout/arena-platform";
import { themeForBiome, themeModelKeys } from "../../shared/layout/biome-themes";
import { dungeonDoorBox, dungeonLayout } from "../../shared/layout/dungeon-layout";
import { layoutMap, type MapLayout } from "../../shared/layout/map-layout";
import type { MapInfo } from "../../shared/protocol/catalogue/map-info";
import type { Quality } from "../../shared/protocol/words";
import { buildTerrainGrid } from "../../shared/terrain/terrain-grid";
import { buildTerrainInput } from "../../shared/terrain/terrain-input";
import { downsampleTerrainGrid } from "../../shared/terrain/terrain-sample";
import { groundHeight, setGroundHeightSource, terrainGrid } from "../../world/ground/ground-height";
import { RIM_LIGHT } from "../../world/materials/material-state";
import { AmbientParticles } from "../../world/particles/ambient-particles";
import { ParticleTextures } from "../../world/particles/particle-textures";
import { createEngine } from "../../world/scene/engine";
import { createGearEnvironment, gearEnvironmentIntensity } from "../../world/scene/environment-light";
import { GRAPHICS_PRESETS } from "../../world/scene/graphics-presets";
import { themeOf, themeVariant } from "../../world/scene/map-themes";
import { PostProcessing } from "../../world/scene/post-processing";
import { buildWorldScene, type WorldHandle } from "../../world/scene/world-scene";
import { createFollowCamera, type FollowCamera } from "../camera/follow-camera";
import { MonsterDeathWatcher } from "../camera/monster-death-watcher";
import { InputState } from "../input/input-state";
import { MoveSendLimiter } from "../movement/move-send-limiter";
import { deviceProfile } from "../settings/device-profile";
import { SettingsStore } from "../settings/settings-store";
import { LoadingOverlay } from "./loading-overlay";
import type { WorldSession } from "./session-state";

/** In the order of building. */
export interface LoadedWorld {
  engine: Engine;
  scene: Scene;
  settings: SettingsStore;
  map: MapInfo;
  models: ModelCache;
  /** A dungeon has no props, walls, posts and guards. */
  layout: MapLayout;
  grid: ColliderGrid;
  /** Still closed, in the order of the layout: the same records as in the grid. */
  doors: Collider[];
  obstacles: DynamicColliders;
  textures: ParticleTextures;
  handle: WorldHandle;
  camera: FollowCamera;
  deaths: MonsterDeathWatcher;
  ambient: AmbientParticles;
  post: PostProcessing;
  input: InputState;
  moves: MoveSendLimiter;
}

/** Null when the session ended meanwhile. */
export async function loadWorld(session: WorldSession): Promise<LoadedWorld | null> {
  const overlay = new LoadingOverlay();
  try {
    const { engine, scene, settings } = startGraphics();
    const { quality } = settings.state;

    setBootStage("harita");
    const map = await ServerApi.map(session.mapId);
    overlay.startTips(map.tips ?? []);

    setBootStage("modeller");
    const models = await loadModels(scene, map, quality, (done, total) => overlay.showProgress(done, total));
    const ground = layOutGround(map, quality);

    setBootStage("dünya");
    const textures = new ParticleTextures(scene);
    if (deviceProfile().mobile && quality === "low") scene.shadowsEnabled = false;
    const handle = buildWorldScene(map, ground.layout, models, scene, engine, settings);
    const view = buildView(scene, map, settings, textures);
    const input = new InputState(window, gameCanvas);
    const moves = new MoveSendLimiter();

    if (session.ended) return null;
    setBootStage("oyun");
    return { engine, scene, settings, map, models, ...ground, textures, handle, ...view, input, moves };
  } finally {
    overlay.stop();
  }
}

function startGraphics(): Pick<LoadedWorld, "engine" | "scene" | "settings"> {
  setBootStage("grafik");
  const { engine, scene } = createEngine(gameCanvas, deviceProfile());
  const { renderer } = engine.getGlInfo();
  const settings = new SettingsStore(renderer, location.search, localStoreOrNull());
  setGraphicsInfo(`WebGL${engine.version}`, renderer, settings.state.quality);
  if (readShellInfo()?.debug) Object.assign(globalThis, { __zevraDbg: { engine, scene, settings } });
  return { engine, scene, settings };
}

async function loadModels(
  scene: Scene,
  map: MapInfo,
  quality: Quality,
  progress: (done: number, total: number) => void,
): Promise<ModelCache> {
  const biome = map.theme.props;
  const look = themeOf(biome);
  const preset = GRAPHICS_PRESETS[quality].world;
  const models = new ModelCache(scene);
  models.gearEnvironment = { texture: createGearEnvironment(scene), intensity: gearEnvironmentIntensity(look) };
  const { color, strength } = look.rim;
  RIM_LIGHT.on = preset.rim && strength > 0;
  RIM_LIGHT.r = color[0] * strength;
  RIM_LIGHT.g = color[1] * strength;
  RIM_LIGHT.b = color[2] * strength;
  models.bodyLook = { receiveShadows: preset.shadows.onCharacters, rim: RIM_LIGHT.on };
  models.lowDetail = quality === "low";

  const source = map.dungeon
    ? { spawns: map.dungeon.monsters.map((monsterId) => ({ monsterId })), monsters: map.monsters }
    : map;
  const bodies = [...PRELOAD_MODELS, "horse", ...mapMonsterModels(source)];
  const props = map.dungeon ? [] : themeModelKeys(themeForBiome(biome), { fine: quality !== "low" });
  await models.loadAll(bodies, props, progress);
  return models;
}

function layOutGround(map: MapInfo, quality: Quality): Pick<LoadedWorld, "layout" | "grid" | "doors" | "obstacles"> {
  const layout = map.dungeon ? dungeonAsMap() : layoutOpenMap(map);
  const grid = new ColliderGrid(layout.colliders, map.size / 2);
  const doors = map.dungeon ? dungeonLayout().doors.map((_, index) => dungeonDoorBox(index)) : [];
  for (const door of doors) grid.add(door);

  const terrain = map.dungeon ? null : buildTerrainInput(map, layout.props);
  const heights = terrain && downsampleTerrainGrid(buildTerrainGrid(terrain), quality === "low" ? 2 : 1);
  setGroundHeightSource(arenaGroundHeight(map.zones), heights);
  return { layout, grid, doors, obstacles: new DynamicColliders(grid) };
}

function layoutOpenMap(map: MapInfo): MapLayout {
  const isFlat = map.arena !== undefined || map.guildWar !== undefined;
  return layoutMap({ ...map, props: map.theme.props, terrain: isFlat ? undefined : map.theme.terrain });
}

function dungeonAsMap(): MapLayout {
  return { props: [], walls: [], gatePosts: [], guards: [], colliders: dungeonLayout().colliders };
}

function buildView(
  scene: Scene,
  map: MapInfo,
  settings: SettingsStore,
  textures: ParticleTextures,
): Pick<LoadedWorld, "camera" | "deaths" | "ambient" | "post"> {
  const biome = map.theme.props;
  const { quality, shake } = settings.state;
  const { materials } = GRAPHICS_PRESETS[quality].world;
  const camera = createFollowCamera(scene, gameCanvas, {
    height: groundHeight,
    hasTerrain: () => terrainGrid() !== null,
  });
  camera.shake.setEnabled(shake);
  const indoors = biome === "ates" ? "ashEmbers" : "motes";
  const ambient = new AmbientParticles(scene, textures, map.dungeon ? indoors : themeOf(biome).ambient, quality);
  const look = themeVariant(biome, materials === "legacy");
  const post = new PostProcessing(scene, camera.camera, look, quality, materials);
  settings.onChange((state, changed) => {
    if (changed.includes("shake")) camera.shake.setEnabled(state.shake);
    if (changed.includes("quality")) ambient.setQuality(state.quality);
  });
  return { camera, deaths: new MonsterDeathWatcher(), ambient, post };
}
