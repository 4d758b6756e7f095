/** The dungeon of a map, built once when the player enters it. */
import type { Engine } from "@babylonjs/core/Engines/engine";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { CreateGround } from "@babylonjs/core/Meshes/Builders/groundBuilder";
import { CreatePlane } from "@babylonjs/core/Meshes/Builders/planeBuilder";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { Scene } from "@babylonjs/core/scene";
import type { SettingsStore } from "#platform/settings/settings-store";
import { DUNGEON_SIZE, dungeonLayout } from "#shared/layout/dungeon-layout";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import type { Point, Quality } from "#shared/protocol/words";
import { finish } from "#shared/steps";
import { snowCoverMeshes } from "#world/materials/attach-plugins";
import { mixFogInGammaSpace } from "#world/materials/gamma-fog";
import { surfaceTexture } from "#world/materials/surface-texture";
import { legacyMaterialFrom } from "#world/materials/world-materials";
import { fireFlicker } from "#world/particles/campfires";
import type { ParticleTextures } from "#world/particles/particle-textures";
import type { ModelSource } from "#world/props/model-source";
import { type PlacedProps, PropPlacer } from "#world/props/prop-placer";
import { graphicsPreset } from "#world/scene/graphics-presets";
import { cacheReadiness } from "#world/scene/readiness-cache";
import { castInFullDetail, lightFollower, shadowInfo, singleShadowMap } from "#world/scene/sun-shadows";
import { SMITH_HEIGHT, type WorldHandle } from "#world/scene/world-scene";
import { DungeonDecor } from "./dungeon-decor";
import { type DungeonDressing, layoutDungeon } from "./dungeon-dressing";
import { DungeonGates } from "./dungeon-gates";
import { DUNGEON_LIGHTS, type DungeonLight, type DungeonTheme, dungeonTheme, GREAT_DOOR_SIZE } from "./dungeon-themes";
import { DungeonTorches } from "./dungeon-torches";
import { OuterSides } from "./outer-sides";

export interface DungeonHandle extends WorldHandle {
  /** `doorsOpen` of every `dungeon` message. */
  setDoors(open: number): void;
  /** @frame Seconds, and where the player is. */
  update(dt: number, position: Readonly<Point>): void;
  info(): DungeonInfo;
}

/** What the dungeon is made of. */
export interface DungeonInfo {
  pieces: number;
  instances: number;
  torches: number;
  /** Lights that follow the player from torch to torch. */
  lights: number;
  doorsOpen: number;
}

/** Hemispheric light, moon, torches and braziers. */
const MOST_LIGHTS = 8;
/** Metres around the player that have the moon's shadows, and the depth in which these fall. */
const MOON = { range: 50, near: 1, far: 120 };
/** Place of the smith, far outside: he isn't in the dungeon. */
const NOWHERE = { x: 0, z: -10_000, height: SMITH_HEIGHT };
/** Flat or glowing materials, whose shadows would not be visible. */
const SHADOWLESS = /^kit_(cryptFloor|cryptBorder|iceFloor|lairFloor|lava|snow|voidShade)\|/;
const DOOR_FOLDER = "/assets/vip-door/";

/** After `loadAll` of `dungeonModelKeys`. */
export function buildDungeonScene(
  map: MapInfo,
  models: ModelSource,
  scene: Scene,
  engine: Engine,
  settings: SettingsStore,
  textures: ParticleTextures,
): DungeonHandle {
  const { quality } = settings.state;
  const tier = graphicsPreset(quality).world;
  const pbr = tier.materials === "pbr";
  const theme = dungeonTheme(map.theme.props);
  const light = DUNGEON_LIGHTS[theme];
  const id = map.dungeon?.id ?? map.id;

  addFog(scene, light, pbr);
  const { moon, shadows, follow } = raiseMoon(scene, light, quality);
  const dressing = layoutDungeon(id, theme);
  const solids = buildKit(scene, dressing, shadows, pbr, quality);
  const outerSides = new OuterSides(scene, dressing.outerSides, pbr, quality !== "low");
  if (dressing.greatDoor) hangGreatDoor(scene, dressing.greatDoor, pbr, quality);
  layUnderFloor(scene, light, pbr);
  const props = placeModels(scene, models, dressing, shadows, theme, pbr, quality);
  if (theme === "buz") snowCoverMeshes(scene, (name) => name.startsWith("real_"));

  const torches = new DungeonTorches({
    scene,
    textures,
    pbr,
    quality,
    color: light.torch,
    flames: dressing.flames,
    braziers: dressing.lights,
  });
  const decor = pbr ? new DungeonDecor(scene, id, theme, light.torch, dressing.glows) : null;
  const gates = new DungeonGates(scene, shadows, pbr);
  scene.skipPointerMovePicking = true;

  let time = 0;
  return {
    engine,
    scene,
    settings,
    tier,
    sun: moon,
    shadows,
    shadowReach: MOON.range * Math.SQRT1_2,
    shadowInfo: () => shadowInfo(shadows),
    follow,
    npc: NOWHERE,
    sky: null,
    cover: null,
    applyQuality: (changed) => torches.setQuality(changed),
    setDoors(open) {
      gates.open = open;
    },
    update(dt, position) {
      time += dt;
      torches.update(dt, position);
      outerSides.update(position);
      decor?.update(fireFlicker(1.3 * time, 3), time);
      gates.update(dt);
    },
    info: () => ({
      pieces: solids.length + props.sources.length,
      instances: dressing.kit.parts + props.instances,
      torches: dungeonLayout().torches.length,
      lights: torches.lights,
      doorsOpen: gates.open,
    }),
  };
}

function addFog(scene: Scene, light: DungeonLight, pbr: boolean): void {
  const fog = new Color3(...light.fog);
  scene.clearColor = Color4.FromColor3(fog.scale(0.6));
  scene.ambientColor = pbr ? new Color3(0.12, 0.12, 0.12) : new Color3(0.2, 0.2, 0.21);
  scene.fogMode = Scene.FOGMODE_EXP2;
  scene.fogColor = fog;
  scene.fogDensity = light.fogDensity;
  if (!pbr) mixFogInGammaSpace();

  const allowLights = (material: Material): void => {
    if (material instanceof PBRMaterial || material instanceof StandardMaterial) {
      material.maxSimultaneousLights = MOST_LIGHTS;
    }
  };
  for (const material of scene.materials) allowLights(material);
  scene.onNewMaterialAddedObservable.add(allowLights);

  const fill = new HemisphericLight("hemi", Vector3.Up(), scene);
  fill.intensity = light.hemiIntensity * (pbr ? 1 : light.legacyHemi);
  fill.diffuse = new Color3(...light.hemi);
  fill.groundColor = new Color3(...light.hemiGround);
  fill.specular = Color3.Black();
}

/** Dim light from above: only it throws shadows. */
function raiseMoon(
  scene: Scene,
  light: DungeonLight,
  quality: Quality,
): { moon: DirectionalLight; shadows: ShadowGenerator; follow(x: number, z: number): void } {
  const moon = new DirectionalLight("sun", new Vector3(-0.15, -1, 0.1).normalize(), scene);
  moon.intensity = light.moon;
  moon.diffuse = new Color3(...light.hemi);
  moon.shadowFrustumSize = MOON.range;
  moon.shadowMinZ = MOON.near;
  moon.shadowMaxZ = MOON.far;
  const low = quality === "low";
  const shadows = singleShadowMap(moon, low ? 1024 : 2048);
  shadows.usePercentageCloserFiltering = true;
  shadows.filteringQuality = low ? ShadowGenerator.QUALITY_LOW : ShadowGenerator.QUALITY_MEDIUM;
  shadows.bias = 0.002;
  shadows.normalBias = 0.02;
  shadows.setDarkness(0.5);

  shadows.isReady = cacheReadiness(shadows.isReady.bind(shadows));
  castInFullDetail(shadows, scene);

  const follow = lightFollower(moon, MOON.range / shadows.getShadowMap()!.getRenderWidth(), () => 0);
  follow(0, dungeonLayout().entrances[0]!.z);
  return { moon, shadows, follow };
}

function buildKit(
  scene: Scene,
  { kit }: DungeonDressing,
  shadows: ShadowGenerator,
  pbr: boolean,
  quality: Quality,
): Mesh[] {
  const { meshes, casters } = kit.build(scene, pbr, quality !== "low");
  for (const mesh of meshes) {
    mesh.isPickable = false;
    mesh.receiveShadows = true;
    mesh.freezeWorldMatrix();
  }
  for (const mesh of casters) if (!SHADOWLESS.test(mesh.name)) shadows.addShadowCaster(mesh);
  return meshes;
}

function hangGreatDoor(scene: Scene, { x, z }: Point, pbr: boolean, quality: Quality): void {
  const { width, height } = GREAT_DOOR_SIZE;
  const low = quality === "low";
  const door = CreatePlane("dzGreatDoor", { width, height }, scene);
  door.position.set(x, height / 2, z);
  const color = `${DOOR_FOLDER}mordor_door${low ? "_low" : ""}.jpg`;
  if (pbr) {
    const material = new PBRMaterial("dzGreatDoorMat", scene);
    material.albedoColor = new Color3(0.95, 0.82, 0.76);
    material.albedoTexture = surfaceTexture(scene, color, "color", () => {
      material.albedoTexture = null;
    });
    if (!low) {
      material.bumpTexture = surfaceTexture(scene, `${DOOR_FOLDER}mordor_door_normal.jpg`, "data", () => {
        material.bumpTexture = null;
      });
    }
    material.metallic = 0.45;
    material.roughness = 0.62;
    door.material = material;
  } else {
    const material = new StandardMaterial("dzGreatDoorMat", scene);
    material.diffuseColor = new Color3(0.95, 0.82, 0.76);
    material.diffuseTexture = surfaceTexture(scene, color, "color", () => {
      material.diffuseTexture = null;
    });
    material.specularColor = new Color3(0.12, 0.12, 0.12);
    door.material = material;
  }
  door.isPickable = false;
  door.receiveShadows = true;
  door.freezeWorldMatrix();
}

/** The dark ground outside the rooms, which no torch lights up. */
function layUnderFloor(scene: Scene, light: DungeonLight, pbr: boolean): void {
  const ground = CreateGround("dzUnder", { width: DUNGEON_SIZE, height: DUNGEON_SIZE }, scene);
  ground.position.y = -0.05;
  ground.isPickable = false;
  const material = new StandardMaterial("dzUnderMat", scene);
  const color = new Color3(...light.fog).scale(0.5);
  material.disableLighting = true;
  material.diffuseColor = material.specularColor = Color3.Black();
  material.emissiveColor = pbr ? color.toGammaSpace() : color;
  material.fogEnabled = false;
  ground.material = material;
}

function placeModels(
  scene: Scene,
  models: ModelSource,
  dressing: DungeonDressing,
  shadows: ShadowGenerator,
  theme: DungeonTheme,
  pbr: boolean,
  quality: Quality,
): PlacedProps {
  const placer = new PropPlacer(models, {
    quality,
    pbr,
    wind: false,
    material(material) {
      if (!(material instanceof PBRMaterial)) return material;
      if (/flame/i.test(material.name)) return pbr ? glowing(material) : glowMaterialOf(scene, material);
      // the dungeon's models are loaded for it alone, so its rocks can be blackened for good
      if (theme === "ates" && /moon/i.test(material.name)) material.albedoColor.set(0.32, 0.27, 0.25);
      return pbr ? material : legacyMaterialFrom(scene, material);
    },
    caster: (mesh) => shadows.addShadowCaster(mesh, false),
  });
  for (const { key, x, z, height, yaw, y } of dressing.models) placer.place(key, x, z, height, yaw, { y });
  return finish(placer.build());
}

function glowing(material: PBRMaterial): PBRMaterial {
  material.emissiveColor = new Color3(1.6, 0.95, 0.45);
  material.emissiveTexture = material.albedoTexture;
  return material;
}

/** Candle flames that shine without any light. */
function glowMaterialOf(scene: Scene, source: PBRMaterial): StandardMaterial {
  const material = new StandardMaterial(`${source.name}_glow`, scene);
  material.disableLighting = true;
  material.diffuseTexture = source.albedoTexture;
  material.emissiveColor = new Color3(1, 0.8, 0.5);
  return material;
}
