/** The last touch of a land, after everything stands. */
import { PointLight } from "@babylonjs/core/Lights/pointLight";
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import { Vector3 } from "@babylonjs/core/Maths/math.vector";
import type { Scene } from "@babylonjs/core/scene";
import type { Quality } from "#shared/protocol/words";
import { terrainHeight } from "#world/ground/ground-height";
import { applySnowCover } from "#world/materials/attach-plugins";
import { type KitMaterial, kitMaterial } from "#world/materials/kit-materials";
import { PBR_MULTIPLIERS } from "#world/scene/map-themes";
import { MeshKit } from "./kits/mesh-kit";
import { templeAltar } from "./kits/stone-pieces";

export interface FinishOptions {
  scene: Scene;
  pbr: boolean;
  quality: Quality;
  /** Size of the map in metres. */
  size: number;
}

interface Finish {
  obelisk: KitMaterial;
  finish?: (options: FinishOptions) => void;
}

const REAL_DRESSING: ReadonlyMap<string, Finish> = new Map<string, Finish>([
  ["sonbahar", { obelisk: "basalt" }],
  ["vadi", { obelisk: "basalt" }],
  ["col", { obelisk: "basalt" }],
  ["buz", { obelisk: "basalt", finish: ({ scene }) => applySnowCover(scene) }],
  ["ates", { obelisk: "basalt" }],
  ["tapinak", { obelisk: "darkStone", finish: raiseAltar }],
]);

export function finishTheme(biome: string, options: FinishOptions): void {
  const land = REAL_DRESSING.get(biome);
  if (!land) return;
  const { scene, pbr, quality } = options;
  const obelisks = scene.meshes.filter(({ name }) => name === "obelisk");
  if (obelisks.length > 0) {
    const material = kitMaterial(scene, land.obelisk, pbr, quality !== "low");
    for (const texture of material.getActiveTextures()) {
      if (!(texture instanceof Texture)) continue;
      texture.uScale = 1.6;
      texture.vScale = 2.6;
    }
    for (const obelisk of obelisks) obelisk.material = material;
  }
  land.finish?.(options);
}

/** Behind the northern rim, where it is seen but never reached. */
function raiseAltar({ scene, pbr, quality, size }: FinishOptions): void {
  const kit = new MeshKit();
  templeAltar(kit, 0, size / 2 + 5.5);
  for (const mesh of kit.build(scene, pbr, quality !== "low").meshes) {
    mesh.isPickable = false;
    mesh.receiveShadows = true;
    mesh.freezeWorldMatrix();
  }
  const z = size / 2 + 4;
  const light = new PointLight("altarGlow", new Vector3(0, terrainHeight(0, z) + 3.2, z), scene);
  light.diffuse = new Color3(0.75, 0.42, 1);
  light.range = 22;
  light.intensity = pbr ? 0.9 * PBR_MULTIPLIERS.bossLight : 1.1;
}
