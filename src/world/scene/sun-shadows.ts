/** The sun and its shadows, which stay with the player. */
import { Camera } from "@babylonjs/core/Cameras/camera";
import { DirectionalLight } from "@babylonjs/core/Lights/directionalLight";
import { CascadedShadowGenerator } from "@babylonjs/core/Lights/Shadows/cascadedShadowGenerator";
import { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";
import { groundDistance } from "#shared/ground-distance";
import { terrainHeight } from "#world/ground/ground-height";
import { DepthShadows } from "./depth-shadows";
import type { WorldPreset } from "./graphics-presets";
import { PBR_MULTIPLIERS, type ThemeLook } from "./map-themes";
import { cacheReadiness } from "./readiness-cache";
import { snapSunPosition, sunFrame } from "./sun-frame";

/**
 * Metres. `step`: how far the player walks until the sun follows. `back`: from him to the sun. `near`, `far`: its
 * range.
 */
const SUN_SHADOW = { step: 1, back: 60, near: 2, far: 120, bias: 0.0007, cascadedBias: 0.004, normalBias: 0.03 };
/** Metres a side of a single map that stands in for cascades. */
const FALLBACK_RANGE = 70;
const LEGACY_DARKNESS = 0.35;

const FILTERS = {
  low: ShadowGenerator.QUALITY_LOW,
  medium: ShadowGenerator.QUALITY_MEDIUM,
  high: ShadowGenerator.QUALITY_HIGH,
};

export interface SunShadows {
  readonly sun: DirectionalLight;
  readonly shadows: ShadowGenerator;
  /** Metres around the player. */
  readonly reach: number;
  follow(x: number, z: number): void;
}

export interface ShadowInfo {
  kind: "single" | "cascaded";
  /** Pixels a side. */
  mapSize: number;
  cascades: number;
  casters: number;
}

export function buildSun(scene: Scene, { sun: look }: ThemeLook, tier: WorldPreset): SunShadows {
  const pbr = tier.materials === "pbr";
  const sun = new DirectionalLight("sun", new Vector3(...look.dir).normalize(), scene);
  sun.intensity = look.intensity * (pbr ? PBR_MULTIPLIERS.sun : 1);
  sun.diffuse = new Color3(...look.color);
  sun.shadowMinZ = SUN_SHADOW.near;
  sun.shadowMaxZ = SUN_SHADOW.far;

  const cascaded = buildCascades(scene, sun, tier.shadows);
  const shadows = cascaded ?? buildSingle(sun, tier.shadows);
  castInFullDetail(shadows, scene);
  shadows.usePercentageCloserFiltering = true;
  shadows.filteringQuality = FILTERS[tier.shadows.filter];
  shadows.bias = cascaded ? SUN_SHADOW.cascadedBias : SUN_SHADOW.bias;
  shadows.normalBias = SUN_SHADOW.normalBias;
  shadows.setDarkness(pbr ? 0 : LEGACY_DARKNESS);
  shadows.isReady = cacheReadiness(shadows.isReady.bind(shadows));

  const texel = cascaded ? 0 : sun.shadowFrustumSize / tier.shadows.mapSize;
  const reach = cascaded ? tier.shadows.range : sun.shadowFrustumSize * Math.SQRT1_2;
  const follow = lightFollower(sun, texel, terrainHeight);
  return { sun, shadows, reach, follow };
}

/**
 * Returns the function that keeps a light over the player. `texel`: metres that a pixel of its shadow map covers; 0 for
 * cascades, which place themselves.
 */
export function lightFollower(
  { direction, position }: DirectionalLight,
  texel: number,
  heightAt: (x: number, z: number) => number,
): (x: number, z: number) => void {
  const frame = sunFrame([direction.x, direction.y, direction.z]);
  const centre = { x: Number.POSITIVE_INFINITY, z: 0 };
  const follow = (x: number, z: number): void => {
    // Rarely: a single map has to redraw the shadows of all that stands still whenever the light moves.
    if (texel > 0 && groundDistance(x - centre.x, z - centre.z) < SUN_SHADOW.step) return;
    centre.x = x;
    centre.z = z;
    snapSunPosition(frame, x, z, texel, SUN_SHADOW.back, heightAt(x, z), position);
  };
  follow(0, 0);
  return follow;
}

export function shadowInfo(shadows: ShadowGenerator): ShadowInfo {
  const map = shadows.getShadowMap();
  const cascaded = shadows instanceof CascadedShadowGenerator;
  return {
    kind: cascaded ? "cascaded" : "single",
    mapSize: map?.getSize().width ?? 0,
    cascades: cascaded ? shadows.numCascades : 1,
    casters: map?.renderList?.length ?? 0,
  };
}

/** Null where the device has none. */
function buildCascades(
  scene: Scene,
  sun: DirectionalLight,
  { kind, mapSize, cascades, range }: WorldPreset["shadows"],
): CascadedShadowGenerator | null {
  if (kind !== "cascaded" || !scene.shadowsEnabled || !CascadedShadowGenerator.IsSupported) return null;
  let shadows: CascadedShadowGenerator | null = null;
  try {
    shadows = new CascadedShadowGenerator(mapSize, sun);
    shadows.numCascades = cascades;
    shadows.lambda = 0.6;
    shadows.stabilizeCascades = true;
    shadows.cascadeBlendPercentage = 0.06;
    shadows.depthClamp = true;
    shadows.autoCalcDepthBounds = false;
    splitWithCamera(scene, shadows, range);
    return shadows;
  } catch (error) {
    console.warn("Kademeli gölgeler kapalı (desteklenmiyor):", error);
    shadows?.dispose();
    return null;
  }
}

/** Divides the camera's view among the cascades, again whenever the view distance changes. */
function splitWithCamera(scene: Scene, shadows: CascadedShadowGenerator, range: number): void {
  let far = 0;
  scene.onBeforeRenderObservable.add(() => {
    const { maxZ } = scene.activeCamera!;
    if (maxZ === far) return;
    far = maxZ;
    shadows.shadowMaxZ = Math.min(range, maxZ); // cascades can't reach beyond the camera's far plane
    shadows.splitFrustum();
  });
}

function buildSingle(sun: DirectionalLight, { kind, mapSize, range }: WorldPreset["shadows"]): ShadowGenerator {
  sun.shadowFrustumSize = kind === "cascaded" ? FALLBACK_RANGE : range;
  return singleShadowMap(sun, mapSize);
}

/**
 * Draws shadows from detailed models only. Else a few trees near the rim would use coarse ones, with more draw calls,
 * and the coarse trees in the picture would be missing, because the engine has one list of instances for both.
 */
export function castInFullDetail(shadows: ShadowGenerator, scene: Scene): void {
  const near = new Camera("shadowDetail", Vector3.Zero(), scene, false);
  near.mode = Camera.ORTHOGRAPHIC_CAMERA; // so the engine takes every mesh for near, and chooses its finest model
  scene.removeCamera(near);
  shadows.getShadowMap()!.cameraForLOD = near;
}

export function singleShadowMap(light: DirectionalLight, size: number): ShadowGenerator {
  const scene = light.getScene();
  const Shadows = scene.getEngine().version >= 2 ? DepthShadows : ShadowGenerator;
  return new Shadows(scene.shadowsEnabled ? size : 1, light);
}
