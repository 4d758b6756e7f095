/** Air and light of a land: fog, the light from above and from all of the sky, the shadows of clouds. */
import { HemisphericLight } from "@babylonjs/core/Lights/hemisphericLight";
import { HDRCubeTexture } from "@babylonjs/core/Materials/Textures/hdrCubeTexture";
import { Color3, Color4 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import { Scene } from "@babylonjs/core/scene";
import type { MapInfo } from "#shared/protocol/catalogue/map-info";
import { mixFogInGammaSpace } from "#world/materials/gamma-fog";
import { CLOUD_SHADE, WIND } from "#world/materials/material-state";
import { buildEnvironmentCube, environmentGroundColor } from "./environment-light";
import { PBR_MULTIPLIERS, type ThemeLook } from "./map-themes";
import { skyTurn } from "./sun-frame";

/** Ms between steps of the clouds. Each step uploads the uniforms of all the land, and their soft edges hide it. */
const CLOUD_STEP_MS = 50;
/** Pixels a side of the sky's light. */
const HDR_SIZE = 128;

export function buildAir(scene: Scene, map: MapInfo, look: ThemeLook, pbr: boolean): void {
  const { real, fog, hemi, clouds } = look;
  const color = new Color3(...real.fog);
  scene.clearColor = Color4.FromColor3(color);
  scene.ambientColor = new Color3(0.3, 0.3, 0.3);
  scene.fogMode = Scene.FOGMODE_EXP2;
  scene.fogColor = color;
  scene.fogDensity = map.theme.fogDensity * fog.density * (pbr ? PBR_MULTIPLIERS.fog : 1) * real.fogDensity;

  const fill = new HemisphericLight("hemi", new Vector3(0.2, 1, 0.1), scene);
  fill.intensity = hemi.intensity * (pbr ? PBR_MULTIPLIERS.hemi : 1);
  fill.groundColor = new Color3(...hemi.ground);
  if (!pbr) mixFogInGammaSpace();

  CLOUD_SHADE.strength = clouds;
  CLOUD_SHADE.on = pbr && clouds > 0 && !map.dungeon && !map.arena;
  if (CLOUD_SHADE.on) {
    scene.onBeforeRenderObservable.add(() => {
      CLOUD_SHADE.time = (Math.floor(performance.now() / CLOUD_STEP_MS) * (CLOUD_STEP_MS / 1000)) % 36_000;
    });
  }
}

/** Lights the land with a sky of three colours at once, and with the real sky when its file is loaded. */
export function buildSkyLight(scene: Scene, look: ThemeLook): void {
  const { env, sun, real } = look;
  const intensity = env.intensity * PBR_MULTIPLIERS.env;
  const strongSun = { ...sun, intensity: sun.intensity * PBR_MULTIPLIERS.sun };
  const cube = buildEnvironmentCube(scene, { ...env, ground: environmentGroundColor(env, strongSun, intensity) });
  scene.environmentTexture = cube;
  scene.environmentIntensity = intensity;

  const loaded = (): void => {
    sky.rotationY = skyTurn(real.sunU, sun.dir).env;
    scene.environmentTexture = sky;
    scene.environmentIntensity = real.envIntensity;
    cube.dispose();
  };
  const failed = (): void => sky.dispose();
  const sky = new HDRCubeTexture(real.hdr, scene, HDR_SIZE, false, true, false, true, loaded, failed);
}

/** Call it only when something sways. */
export function letWindBlow(scene: Scene): void {
  WIND.on = true;
  scene.onBeforeRenderObservable.add(() => {
    WIND.time = (performance.now() / 1000) % 3600;
  });
}
