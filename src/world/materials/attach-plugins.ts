/** Puts the game's own effects on materials: each at most once, and a failure only costs the effect. */
import { ArcRotateCamera } from "@babylonjs/core/Cameras/arcRotateCamera";
import type { Material } from "@babylonjs/core/Materials/material";
import { MultiMaterial } from "@babylonjs/core/Materials/multiMaterial";
import { PBRBaseMaterial } from "@babylonjs/core/Materials/PBR/pbrBaseMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { Scene } from "@babylonjs/core/scene";
import { SIGHT } from "./material-state";
import { CloudShadePlugin } from "./plugins/cloud-shade-plugin";
import { GiveWayPlugin } from "./plugins/give-way-plugin";
import { RimPlugin } from "./plugins/rim-plugin";
import { SightPlugin } from "./plugins/sight-plugin";
import { SnowPlugin } from "./plugins/snow-plugin";
import { WIND_REACH, WindPlugin } from "./plugins/wind-plugin";

/** Physically based materials only. True when the effect is on the material. */
function attacher(failure: string, Plugin: new (material: Material) => object): (material: Material | null) => boolean {
  const attached = new WeakSet<Material>();
  return (material) => {
    if (!(material instanceof PBRBaseMaterial)) return false;
    if (attached.has(material)) return true;
    attached.add(material);
    try {
      new Plugin(material);
      return true;
    } catch (error) {
      console.warn(failure, material.name, error);
      return false;
    }
  };
}

/** While `RIM_LIGHT.on`, for every material of a character. */
export const attachRimLight = attacher("Kenar ışığı eklenemedi:", RimPlugin);
export const attachWind = attacher("Rüzgâr eklenemedi:", WindPlugin);
/** For the ground and what grows on it. */
export const attachCloudShade = attacher("Bulut gölgesi eklenemedi:", CloudShadePlugin);

/** Alpha of a vertex colour: the foot of a plant stands still, its top sways. Wants `hasVertexAlpha` of the mesh off. */
export function swayWeight(heightAboveBase: number, propHeight: number): number {
  const height = Math.max(0.05, propHeight);
  const rise = Math.min(Math.max((heightAboveBase / height - 0.15) / 0.85, 0), 1);
  return 1 - (rise * rise * Math.min(0.14, 0.02 + 0.02 * height)) / WIND_REACH;
}

/** Snow on props and on everything that is built, but not on ice. Cloth and straw are kept clear: rugs would vanish. */
export function applySnowCover(scene: Scene): void {
  snowCoverMeshes(scene, (name) => /^(real_|kit_(?!ice|canvas|thatch))/.test(name));
}

export function snowCoverMeshes(scene: Scene, filter: (name: string) => boolean): void {
  for (const material of solidMaterials(scene, filter)) new SnowPlugin(material);
}

/** Lets the player be seen behind what wears the material. */
export function attachSight(material: Material): void {
  const { pluginManager } = material;
  if (!pluginManager?.getPlugin("Sight") && !pluginManager?.getPlugin("GiveWay")) new SightPlugin(material);
}

/** The same for plants, which go as a whole. */
export function attachGiveWay(material: Material): void {
  if (!material.pluginManager?.getPlugin("GiveWay")) new GiveWayPlugin(material);
}

/** Whatever may hide somebody: no ground, no grass, no floor. */
const UPRIGHT = /^(real_|town_|props$|gatepost|obelisk$|kit_(?!.*Floor|.*Border|lava|snow|ember))/;

/** Lets the player be seen behind everything that has been put up so far. */
export function keepSightClear(scene: Scene): void {
  for (const material of solidMaterials(scene, (name) => UPRIGHT.test(name))) attachSight(material);
  scene.onBeforeRenderObservable.add(() => {
    const camera = scene.activeCamera;
    if (!(camera instanceof ArcRotateCamera)) return;
    const height = scene.getEngine().getRenderHeight();
    SIGHT.pixel = 1 / height;
    SIGHT.middle = scene.getEngine().getRenderWidth() / height / 2;
    SIGHT.depth = camera.radius;
    SIGHT.floor = camera.target.y - 0.6;
    SIGHT.from.copyFrom(camera.globalPosition);
    SIGHT.to.copyFrom(camera.target);
    const x = Math.cos(camera.alpha);
    const z = Math.sin(camera.alpha);
    SIGHT.side.set(x, z, x * camera.target.x + z * camera.target.z);
  });
}

/** Each once, of the meshes whose names pass. */
export function solidMaterials(scene: Scene, filter: (name: string) => boolean): Set<Material> {
  const found = new Set<Material>();
  for (const { name, material } of scene.meshes) {
    if (!material || !filter(name)) continue;
    for (const part of material instanceof MultiMaterial ? material.subMaterials : [material]) {
      if (!part || part.alpha < 1) continue;
      if (part instanceof PBRBaseMaterial || part instanceof StandardMaterial) found.add(part);
    }
  }
  return found;
}
