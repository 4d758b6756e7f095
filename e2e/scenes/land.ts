/**
 * A map as a player sees it, without server or interface: `?map=buz&q=ultra&x=10&z=40&alpha=0.8&beta=1.2&far=14`.
 * `window.__land` is set when everything that can be seen has been drawn.
 */
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { deviceProfile } from "#platform/settings/device-profile";
import { SettingsStore } from "#platform/settings/settings-store";
import { loadModels } from "#session/load-models";
import { arenaGroundHeight } from "#shared/layout/arena-platform";
import { themeForBiome } from "#shared/layout/biome-themes";
import { finish } from "#shared/steps";
import { installMeshCulling } from "#world/culling/mesh-culling";
import { cullShadowCasters } from "#world/culling/shadow-caster-culling";
import { ViewDistanceController } from "#world/culling/view-distance";
import { groundHeight, setGroundHeightSource } from "#world/ground/ground-height";
import { landShapeSteps } from "#world/ground/land-shape";
import { BuffAuras } from "#world/objects/buff-auras";
import { GATEPOST_SIZE } from "#world/objects/gate-posts";
import { HiddenSpot } from "#world/objects/hidden-spot";
import { MapGates } from "#world/objects/map-gates";
import { OreVeins } from "#world/objects/ore-veins";
import { TownGuards } from "#world/objects/town-guards";
import { AmbientParticles } from "#world/particles/ambient-particles";
import { CampfireEffects, campfireSpots, gatePostFireSpots } from "#world/particles/campfires";
import { DeathEffects } from "#world/particles/death-effects";
import { ParticleTextures } from "#world/particles/particle-textures";
import { StoneMists } from "#world/particles/stone-mists";
import { realPropSet } from "#world/props/prop-sets";
import { createEngine } from "#world/scene/engine";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { PBR_MULTIPLIERS, themeOf, themeVariant } from "#world/scene/map-themes";
import { PostProcessing } from "#world/scene/post-processing";
import { loadTexturesInWorker } from "#world/scene/texture-decoding";
import { buildWorldScene } from "#world/scene/world-scene";
import { mapInfo } from "../../dev/server/content/map-info";
import { inhabit } from "./inhabitants";

const query = new URLSearchParams(location.search);
const asked = (name: string, otherwise: number): number => Number(query.get(name) ?? otherwise);

const map = mapInfo(query.get("map") ?? "ova");
const settings = new SettingsStore("", `?q=${query.get("q") ?? "high"}`, null);
const { quality } = settings.state;
const canvas = document.getElementById("game") as HTMLCanvasElement;
loadTexturesInWorker(); // as the game does
const { engine, scene } = createEngine(canvas, deviceProfile());

const { materials } = graphicsPreset(quality).world;
const theme = themeVariant(map.theme.props, materials === "legacy");
const shape = finish(landShapeSteps({ map, look: theme, quality }));
const { layout } = shape;
setGroundHeightSource(arenaGroundHeight(map.zones), shape.heights);

const models = await loadModels(scene, map, quality, () => {});
const world = await buildWorldScene(map, shape, models, scene, engine, settings);
const [x, z] = [asked("x", 0), asked("z", 40)];
const target = new Vector3(x, groundHeight(x, z) + 1.5, z);
const camera = new ArcRotateCamera("eye", asked("alpha", 0.8), asked("beta", 1.25), asked("far", 14), target, scene);
camera.fov = 0.9;
camera.minZ = 0.1;
new ViewDistanceController({
  scene,
  camera,
  engine,
  baseFog: scene.fogDensity,
  skyDome: world.sky?.dome.mesh ?? null,
  setEntityRange: () => {},
  setLodScale: (factor) => world.setLodScale?.(factor),
}).apply("max");

const post = new PostProcessing(scene, camera, theme, quality, materials);
world.applyQuality(quality);
installMeshCulling(
  scene,
  () => camera.maxZ,
  (mesh) => mesh.name.startsWith("real"),
);
const casters = cullShadowCasters(
  world.shadows,
  scene,
  () => camera.target,
  () => world.shadowReach + 23,
);
const textures = new ParticleTextures(scene);
const air = new AmbientParticles(scene, textures, themeOf(map.theme.props).ambient, quality);
const pbr = materials === "pbr";
const spots = [...campfireSpots(layout.props), ...(pbr ? gatePostFireSpots(layout.gatePosts, GATEPOST_SIZE.apex) : [])];
const fires = new CampfireEffects(scene, textures, spots, quality, pbr ? PBR_MULTIPLIERS.fire : 1);
const camp = themeForBiome(map.theme.props).town === "camp";
const town = map.zones.find(({ kind }) => kind === "town") ?? null;
if (!map.arena && !map.guildWar) new TownGuards(scene, models, layout.guards, camp ? town : null, 6);
const eye = (): Vector3 => camera.target;
new MapGates({
  scene,
  gates: map.gates,
  range: 4.5,
  labels: document.body,
  low: quality === "low",
  send: () => {},
  pos: eye,
  level: () => 1,
  notice: () => {},
  project: () => false,
  key: () => "E",
});
const props = realPropSet(map.theme.props);
const rocks = themeForBiome(map.theme.props).rocks.flatMap((key) => [...(props?.get(key)?.models ?? []), key]);
const veins = new OreVeins(scene, models, rocks);
const places = map.points?.map(({ x, z }, index) => ({ id: `vein${index}`, x, z, readyAt: 0 })) ?? [];
veins.set({ now: 0, list: places }, performance.now());
const hidden = new HiddenSpot(scene);
const mists = new StoneMists(scene, textures, quality === "low" ? "low" : "high");
const deaths = new DeathEffects(scene, textures, false, quality === "low");
const auras = new BuffAuras(scene, textures, "high");
/** Everything that a server would send, around one place. */
function show(px: number, pz: number): void {
  const now = performance.now();
  const at = (id: string, dx: number) => ({ id, x: px + dx, z: pz, readyAt: 0 });
  hidden.set({ now: 0, spot: at("spot", -1.5) }, now);
  const crier = {
    state: { dead: false, buffs: "warrior_warcry" },
    avatar: { ...at("", 1.5), root: { isEnabled: () => true } },
  };
  auras.update(now, new Map([["player", crier]]));
  const stone = { ...at("", 5), height: 2.6, color: [0.4, 0.9, 0.6] as const, dead: false, hitAt: 0, visible: true };
  mists.begin();
  mists.touch("stone", stone, 0, now);
  mists.end();
  const body = { x: px + 8, y: groundHeight(px + 8, pz), z: pz, height: 1.8, radius: 0.5, dissolveMs: 1150 };
  deaths.play({ ...body, style: "kor", boss: true }, now);
}

const life = inhabit(scene, models, world.shadows, map, quality !== "low");

let frames = 0;
function frame(): void {
  world.follow(camera.target.x, camera.target.z);
  air.update(camera.target);
  fires.update(1 / 60);
  veins.frame(performance.now());
  hidden.frame(performance.now());
  life.frame(camera);
  scene.render();
  frames++;
}
engine.runRenderLoop(frame);
if (query.has("walk")) camera.attachControl(canvas, true);

function look(x: number, z: number, alpha: number, beta: number, radius: number): void {
  camera.setTarget(new Vector3(x, groundHeight(x, z) + 1.5, z));
  Object.assign(camera, { alpha, beta, radius });
}
/** What the quality and the place cost. */
function info(): object {
  return {
    shadows: { ...world.shadowInfo(), drawn: casters.drawn },
    passes: post.passNames,
    ssao: post.hasSsao,
    air: { systems: air.activeSystems, particles: air.liveParticles },
    fires: fires.liveParticles,
    cover: world.cover?.info,
    veins: veins.info(performance.now()),
    auras: auras.info,
    mists: mists.info,
    deaths: deaths.info(performance.now()),
  };
}
Object.assign(window, {
  __land: { info, map, scene, camera, engine, look, frame, show, life, settled: () => scene.isReady() && frames > 3 },
});
