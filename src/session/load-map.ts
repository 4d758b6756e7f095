/** Everything that takes time, while the loading screen shows: graphics, map, models, the scene itself. */
import type { Engine } from "@babylonjs/core/Engines/engine";
import type { Scene } from "@babylonjs/core/scene";
import { AMBIENCE_CONFIG, MUSIC_CONFIG } from "#audio/music-tracks";
import { SoundPlayer } from "#audio/sound-player";
import { TrackFader } from "#audio/track-fader";
import { createFollowCamera, type FollowCamera } from "#control/camera/follow-camera";
import { MonsterDeathWatcher } from "#control/camera/monster-death-watcher";
import { InputState } from "#control/input/input-state";
import { MoveSendLimiter } from "#control/movement/move-send-limiter";
import { CLASS_AVATARS } from "#entities/avatar/avatar-options";
import type { ModelCache } from "#entities/models/model-cache";
import { readShellInfo } from "#platform/native-bridge";
import { setAudioUnlockCallback } from "#platform/page/audio-unlock";
import { setBootStage, setGraphicsInfo } from "#platform/page/error-reports";
import { gameCanvas, localStoreOrNull } from "#platform/page/page";
import { yieldToBrowser } from "#platform/page/yield-to-browser";
import { ServerApi } from "#platform/server/server-api";
import { deviceProfile } from "#platform/settings/device-profile";
import { SettingsStore } from "#platform/settings/settings-store";
import { classOf } from "#shared/character/classes";
import { type Collider, ColliderGrid } from "#shared/collision/collider-grid";
import { DynamicColliders } from "#shared/collision/dynamic-colliders";
import { arenaGroundHeight, arenaReach } from "#shared/layout/arena-platform";
import { dungeonDoorBox, dungeonLayout } from "#shared/layout/dungeon-layout";
import { layoutMap, type MapLayout } from "#shared/layout/map-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { RoomState } from "#shared/protocol/room-state";
import type { Quality } from "#shared/protocol/words";
import { buildTerrainGrid } from "#shared/terrain/terrain-grid";
import { buildTerrainInput } from "#shared/terrain/terrain-input";
import { downsampleTerrainGrid } from "#shared/terrain/terrain-sample";
import { setPortraitItems } from "#ui/hud/portraits";
import { installGameMode } from "#windows/menu/game-mode";
import { buildDungeonScene, type DungeonHandle } from "#world/dungeon/dungeon-scene";
import { groundHeight, setGroundHeightSource, terrainGrid } from "#world/ground/ground-height";
import { GATEPOST_SIZE } from "#world/objects/gate-posts";
import { AmbientParticles } from "#world/particles/ambient-particles";
import { CampfireEffects, campfireSpots, gatePostFireSpots } from "#world/particles/campfires";
import { ParticleTextures } from "#world/particles/particle-textures";
import { createEngine } from "#world/scene/engine";
import { freeCpuGeometry } from "#world/scene/free-cpu-geometry";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { PBR_MULTIPLIERS, themeOf, themeVariant } from "#world/scene/map-themes";
import { PostProcessing } from "#world/scene/post-processing";
import { buildWorldScene, type WorldHandle } from "#world/scene/world-scene";
import { loadModels } from "./load-models";
import { LoadingOverlay } from "./loading-overlay";
import type { WorldSession } from "./session-state";

/** In the order of building. */
export interface LoadedWorld {
  engine: Engine;
  scene: Scene;
  settings: SettingsStore;
  sound: SoundPlayer;
  music: TrackFader;
  ambience: TrackFader;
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
  /** The same as `handle`, inside a dungeon. */
  dungeon: DungeonHandle | null;
  camera: FollowCamera;
  deaths: MonsterDeathWatcher;
  ambient: AmbientParticles;
  fires: CampfireEffects;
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
    const sounds = startSounds(session, settings);

    setBootStage("harita");
    const map = await ServerApi.map(session.mapId);
    overlay.startTips(map.tips ?? []);
    if (session.teleported) sounds.sound.preload(["teleportIn", "teleport.portal"]);
    if (map.dungeon) sounds.sound.preload(["enter.dungeon"]);

    setBootStage("modeller");
    const absent = absentBodies(session.room.state);
    const progress = (done: number, total: number) => overlay.showProgress(done, total);
    const models = await loadModels(scene, map, quality, progress, absent);
    session.afterFirstFrame.push(...absent.map((body) => () => void models.ensureCharacter(body)));
    scene.blockMaterialDirtyMechanism = true; // each new light would go through all materials, until the first frame
    await yieldToBrowser();
    const ground = layOutGround(map, quality);

    setBootStage("dünya");
    const textures = new ParticleTextures(scene);
    if (deviceProfile().mobile && quality === "low") scene.shadowsEnabled = false;
    const dungeon = map.dungeon ? buildDungeonScene(map, models, scene, engine, settings, textures) : null;
    const handle = dungeon ?? (await buildWorldScene(map, ground.layout, models, scene, engine, settings));
    freeCpuGeometry(scene);
    const view = buildView(scene, map, ground.layout, settings, textures);
    await yieldToBrowser();
    const input = new InputState(window, gameCanvas);
    const moves = new MoveSendLimiter();
    installGameMode({
      canvas: gameCanvas,
      settings,
      mobile: deviceProfile().mobile,
      isEnded: () => session.ended,
    });

    if (session.ended) return null;
    setBootStage("oyun");
    setPortraitItems(map.items);
    if (dungeon) sounds.sound.play("enter.dungeon");
    return {
      engine,
      scene,
      settings,
      ...sounds,
      map,
      models,
      ...ground,
      textures,
      handle,
      dungeon,
      ...view,
      input,
      moves,
    };
  } catch (failure) {
    if (session.ended) return null; // the player is told why already, or the page loads anew
    throw failure;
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

function startSounds(
  session: WorldSession,
  settings: SettingsStore,
): Pick<LoadedWorld, "sound" | "music" | "ambience"> {
  const sound = new SoundPlayer(settings);
  const music = new TrackFader(settings, MUSIC_CONFIG);
  const ambience = new TrackFader(settings, AMBIENCE_CONFIG);
  setAudioUnlockCallback(() => {
    sound.unlock();
    music.unlock();
    ambience.unlock();
  });
  session.fadeOut = (ms) => {
    music.fadeOut(ms);
    ambience.fadeOut(ms);
  };
  return { sound, music, ambience };
}

/** Of classes that nobody on the map has. */
function absentBodies({ players }: RoomState): string[] {
  const present = new Set<string>();
  players?.forEach(({ cls }) => {
    present.add(classOf(cls));
  });
  if (present.size === 0) return [];
  return Object.entries(CLASS_AVATARS).flatMap(([cls, { model }]) => (present.has(cls) ? [] : [model]));
}

function layOutGround(map: MapInfo, quality: Quality): Pick<LoadedWorld, "layout" | "grid" | "doors" | "obstacles"> {
  const layout = map.dungeon ? dungeonAsMap() : layoutOpenMap(map);
  const grid = new ColliderGrid(layout.colliders, map.size / 2);
  const doors = map.dungeon ? dungeonLayout().doors.map((_, index) => dungeonDoorBox(index)) : [];
  for (const door of doors) grid.add(door);

  const terrain = map.dungeon ? null : buildTerrainInput(map, layout.props);
  const heights = terrain && downsampleTerrainGrid(buildTerrainGrid(terrain), quality === "low" ? 2 : 1);
  setGroundHeightSource(arenaGroundHeight(map.zones), heights, arenaReach(map.zones));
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
  layout: MapLayout,
  settings: SettingsStore,
  textures: ParticleTextures,
): Pick<LoadedWorld, "camera" | "deaths" | "ambient" | "fires" | "post"> {
  const biome = map.theme.props;
  const { quality, shake } = settings.state;
  const { materials } = graphicsPreset(quality).world;
  const camera = createFollowCamera(scene, gameCanvas, {
    height: groundHeight,
    hasTerrain: () => terrainGrid() !== null,
  });
  camera.shake.setEnabled(shake);
  const indoors = biome === "ates" ? "ashEmbers" : "motes";
  const ambient = new AmbientParticles(scene, textures, map.dungeon ? indoors : themeOf(biome).ambient, quality);
  const posts = materials === "pbr" ? gatePostFireSpots(layout.gatePosts, GATEPOST_SIZE.apex) : [];
  const spots = [...campfireSpots(layout.props), ...posts];
  const fires = new CampfireEffects(scene, textures, spots, quality, materials === "pbr" ? PBR_MULTIPLIERS.fire : 1);
  const look = themeVariant(biome, materials === "legacy");
  const post = new PostProcessing(scene, camera.camera, look, quality, materials);
  settings.onChange((state, changed) => {
    if (changed.includes("shake")) camera.shake.setEnabled(state.shake);
    if (!changed.includes("quality")) return;
    ambient.setQuality(state.quality);
    fires.setQuality(state.quality);
  });
  return { camera, deaths: new MonsterDeathWatcher(), ambient, fires, post };
}
