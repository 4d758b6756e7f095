/**
 * Builds a map's land in the background while the player still chooses a character, in steps too short to block the
 * page. Which players and monsters are there is known only after the join, so `load-map.ts` and `enter-world.ts` add
 * them.
 */
import type { Engine } from "@babylonjs/core/Engines/engine";
import type { Scene } from "@babylonjs/core/scene";
import { createFollowCamera, type FollowCamera } from "#control/camera/follow-camera";
import { FIRST_WEAPONS } from "#entities/gear/looks/weapon-looks";
import type { ModelCache } from "#entities/models/model-cache";
import { setGraphicsInfo } from "#platform/page/error-reports";
import { gameCanvas, localStoreOrNull } from "#platform/page/page";
import { TimeSlices } from "#platform/page/time-slices";
import { worldPresence } from "#platform/server/room-link";
import { ServerApi } from "#platform/server/server-api";
import { deviceBudget, deviceProfile } from "#platform/settings/device-profile";
import { SettingsStore } from "#platform/settings/settings-store";
import { type Collider, ColliderGrid } from "#shared/collision/collider-grid";
import { DynamicColliders } from "#shared/collision/dynamic-colliders";
import { arenaGroundHeight, arenaReach } from "#shared/layout/arena-platform";
import { dungeonDoorBox, dungeonLayout } from "#shared/layout/dungeon-layout";
import type { MapLayout } from "#shared/layout/map-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { BootStage } from "#shared/protocol/http";
import type { Steps } from "#shared/steps";
import { buildDungeonScene, type DungeonHandle } from "#world/dungeon/dungeon-scene";
import { groundHeight, setGroundHeightSource, terrainGrid } from "#world/ground/ground-height";
import type { LandShape } from "#world/ground/land-shape";
import { requestLandShape } from "#world/ground/request-land-shape";
import { GATEPOST_SIZE } from "#world/objects/gate-posts";
import { AmbientParticles } from "#world/particles/ambient-particles";
import { CampfireEffects, campfireSpots, gatePostFireSpots } from "#world/particles/campfires";
import { ParticleTextures } from "#world/particles/particle-textures";
import { createEngine, createScene } from "#world/scene/engine";
import { freeCpuGeometry } from "#world/scene/free-cpu-geometry";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { PBR_MULTIPLIERS, themeOf, themeVariant } from "#world/scene/map-themes";
import { PostProcessing } from "#world/scene/post-processing";
import { compileShaders } from "#world/scene/precompile-shaders";
import { buildWorldScene, type WorldHandle } from "#world/scene/world-scene";
import { addTownsfolk, type Townsfolk } from "./add-townsfolk";
import { loadModels, PLAYER_BODIES } from "./load-models";
import { HOME, prefetchMap } from "./prefetch";

/** In the order in which the build creates them. */
export interface Land extends Townsfolk {
  engine: Engine;
  scene: Scene;
  settings: SettingsStore;
  map: MapInfo;
  models: ModelCache;
  /** The layout of a dungeon has no props, walls, posts and guards. */
  layout: MapLayout;
  grid: ColliderGrid;
  /** The closed doors, in the order of the layout. The same objects are in `grid`. */
  doors: Collider[];
  obstacles: DynamicColliders;
  textures: ParticleTextures;
  handle: WorldHandle;
  /** The same object as `handle` if the map is a dungeon, else null. */
  dungeon: DungeonHandle | null;
  camera: FollowCamera;
  ambient: AmbientParticles;
  fires: CampfireEffects;
  post: PostProcessing;
}

export interface LandWatcher {
  onStage(stage: BootStage): void;
  onModels(done: number, total: number): void;
}

/** Pause before shaders are compiled again whose textures were still loading. */
const LATE_TEXTURE_MS = 200;
/** A prepared land older than this is built again: the server may have changed the map since. */
const LASTS_MS = 600_000;

interface Graphics extends Pick<Land, "engine" | "settings"> {
  /** The scene that is created with the engine. Only the first land uses it; later ones create their own. */
  scene?: Scene;
}

/** One engine for the whole page: a canvas has only one WebGL context. */
let graphics: Graphics | null = null;
let areLost = false;
let prepared: LandBuild | null = null;

/** The browser has taken the WebGL context away and not restored it yet, so nothing can be built. */
export function areGraphicsLost(): boolean {
  return areLost;
}

/** Begins to build the map that the player will probably enter, and drops any other that was prepared. */
export function prepareLand(mapId: string): LandBuild {
  if (prepared?.serves(mapId)) return prepared;
  dropLand();
  prepared = new LandBuild(mapId);
  return prepared;
}

/** Drops the prepared land, because the player no longer chooses a character. */
export function dropLand(): void {
  prepared?.abandon();
  prepared = null;
}

export class LandBuild {
  readonly settings: SettingsStore;
  readonly map: Promise<MapInfo>;
  readonly land: Promise<Land>;
  private readonly work: Promise<void>;
  private readonly engine: Engine;
  private readonly scene: Scene;
  private readonly slices = new TimeSlices();
  private readonly startedAt = performance.now();
  private hasFailed = false;
  private stage: BootStage = "harita";
  private models: [done: number, total: number] = [0, 0];
  private watcher: LandWatcher | null = null;

  constructor(private readonly mapId: string) {
    this.map = ServerApi.map(mapId); // requested first: the engine starts while the answer is on its way
    const { engine, settings, scene = createScene(engine) } = graphics ?? startGraphics();
    graphics = { engine, settings };
    this.engine = engine;
    this.settings = settings;
    this.scene = scene;
    const { quality } = settings.state;
    this.map.then(
      (map) => prefetchMap(map, quality),
      () => prefetchMap(HOME, quality),
    );
    this.land = this.build();
    this.land.catch(() => {
      this.hasFailed = true; // reported by the caller that awaits `land`
    });
    // An error here is ignored: what is missing is loaded and compiled during the first frames.
    this.work = this.land.then((land) => this.foresee(land)).catch(() => {});
  }

  serves(mapId: string): boolean {
    return mapId === this.mapId && !this.hasFailed && performance.now() - this.startedAt < LASTS_MS;
  }

  /** The player has chosen this map: builds as fast as possible from now on. */
  prioritise(): void {
    this.slices.prioritise();
  }

  watch(watcher: LandWatcher): void {
    this.watcher = watcher;
    watcher.onStage(this.stage);
    watcher.onModels(...this.models);
  }

  abandon(): void {
    this.slices.abandon();
    // Only after the build has stopped: it still adds models to the scene.
    void this.work.then(() => this.scene.dispose());
  }

  private async build(): Promise<Land> {
    const { engine, scene, settings, slices } = this;
    const { quality } = settings.state;
    const map = await this.map;
    await slices.pause();

    this.enter("modeller");
    const progress = (...models: [number, number]) => {
      this.models = models;
      this.watcher?.onModels(...models);
    };
    const loading = loadModels(scene, map, quality, progress, PLAYER_BODIES, slices);
    const ready = loading.catch(() => {}); // awaited even if the build fails: no model may be added to a disposed scene
    const look = themeVariant(map.theme.props, graphicsPreset(quality).world.materials === "legacy");
    const shaping = map.dungeon ? dungeonAsLand() : requestLandShape({ map, look, quality }, slices);
    const shape = await Promise.resolve(shaping).finally(() => ready);
    // If the land was abandoned, this throws. `standOn` sets the global ground, and would overwrite that of the next
    // land.
    await slices.pause();
    const ground = standOn(map, shape);
    const models = await loading;
    // Blocked until the first frame, else each new light would mark all materials as dirty.
    scene.blockMaterialDirtyMechanism = true;

    this.enter("dünya");
    const textures = new ParticleTextures(scene);
    if (quality === "low" && !deviceBudget().shadowsOnLow) scene.shadowsEnabled = false;
    const dungeon = map.dungeon ? buildDungeonScene(map, models, scene, engine, settings, textures) : null;
    const handle = dungeon ?? (await buildWorldScene(map, shape, models, scene, engine, settings, slices));
    freeCpuGeometry(scene);
    const view = await slices.run(buildView(scene, map, ground.layout, settings, textures));
    const land = { engine, scene, settings, map, models, ...ground, textures, handle, dungeon, ...view };
    return { ...land, ...(await slices.run(addTownsfolk(land))) };
  }

  /** Prefetches what the first frames will need, until the player enters. */
  private async foresee(land: Land): Promise<void> {
    await Promise.allSettled([this.loadPlayers(land), this.compileShaders(land.scene)]);
  }

  private async loadPlayers({ models, entities }: Land): Promise<void> {
    for (const body of PLAYER_BODIES) {
      await this.slices.pause();
      if (this.slices.isPrioritised) return;
      await models.ensureCharacter(body);
    }
    for (const weapon of FIRST_WEAPONS) {
      await this.slices.pause();
      if (this.slices.isPrioritised) return;
      if (await models.loadGear(weapon)) entities.prepareGear(weapon);
    }
  }

  private async compileShaders(scene: Scene): Promise<void> {
    while (!(await this.slices.run(compileShaders(scene))) && !this.slices.isPrioritised) {
      // A material compiles its shader only when its textures have loaded.
      await new Promise((again) => setTimeout(again, LATE_TEXTURE_MS));
    }
  }

  private enter(stage: BootStage): void {
    this.stage = stage;
    this.watcher?.onStage(stage);
  }
}

/** Phones take the WebGL context from background pages. A prepared land is then dropped, and rebuilt when needed. */
gameCanvas.addEventListener("webglcontextlost", (event) => {
  if (worldPresence.inWorld) return;
  event.preventDefault(); // else the browser never restores the context
  areLost = true;
  dropLand();
  graphics?.engine.dispose();
  graphics = null;
});
gameCanvas.addEventListener("webglcontextrestored", () => {
  areLost = false;
});

function startGraphics(): Graphics {
  const { engine, scene } = createEngine(gameCanvas, deviceProfile());
  const { renderer } = engine.getGlInfo();
  const settings = new SettingsStore(renderer, location.search, localStoreOrNull());
  setGraphicsInfo(`WebGL${engine.version}`, renderer, settings.state.quality);
  return { engine, scene, settings };
}

function standOn(map: MapInfo, { layout, heights }: LandShape): Pick<Land, "layout" | "grid" | "doors" | "obstacles"> {
  const grid = new ColliderGrid(layout.colliders, map.size / 2);
  const doors = map.dungeon ? dungeonLayout().doors.map((_, index) => dungeonDoorBox(index)) : [];
  for (const door of doors) grid.add(door);
  setGroundHeightSource(arenaGroundHeight(map.zones), heights, arenaReach(map.zones));
  return { layout, grid, doors, obstacles: new DynamicColliders(grid) };
}

function dungeonAsLand(): LandShape {
  const { colliders } = dungeonLayout();
  const layout = { props: [], walls: [], gatePosts: [], guards: [], colliders };
  return { layout, heights: null, ground: { base: new Map(), layers: new Map() }, grass: [] };
}

function* buildView(
  scene: Scene,
  map: MapInfo,
  layout: MapLayout,
  settings: SettingsStore,
  textures: ParticleTextures,
): Steps<Pick<Land, "camera" | "ambient" | "fires" | "post">> {
  const biome = map.theme.props;
  const { quality, shake } = settings.state;
  const { materials } = graphicsPreset(quality).world;
  const camera = createFollowCamera(scene, gameCanvas, {
    height: groundHeight,
    hasTerrain: () => terrainGrid() !== null,
  });
  camera.shake.setEnabled(shake);
  yield;
  const indoors = biome === "ates" ? "ashEmbers" : "motes";
  const ambient = new AmbientParticles(scene, textures, map.dungeon ? indoors : themeOf(biome).ambient, quality);
  yield;
  const posts = materials === "pbr" ? gatePostFireSpots(layout.gatePosts, GATEPOST_SIZE.apex) : [];
  const spots = [...campfireSpots(layout.props), ...posts];
  const fires = new CampfireEffects(scene, textures, spots, quality, materials === "pbr" ? PBR_MULTIPLIERS.fire : 1);
  yield;
  const look = themeVariant(biome, materials === "legacy");
  const post = new PostProcessing(scene, camera.camera, look, quality, materials);
  return { camera, ambient, fires, post };
}
