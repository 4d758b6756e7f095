/** All by which two materials with the same shader and in the same light differ. */
import type { Effect } from "@babylonjs/core/Materials/effect";
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";

const SHARED = {
  ambientSampler: "ambientTexture",
  bumpSampler: "bumpTexture",
  emissiveSampler: "emissiveTexture",
  lightmapSampler: "lightmapTexture",
  opacitySampler: "opacityTexture",
} as const;
const PHYSICAL = { albedoSampler: "albedoTexture", reflectivitySampler: "metallicTexture", ...SHARED } as const;
const PLAIN = { diffuseSampler: "diffuseTexture", ...SHARED } as const;
const PHYSICAL_SAMPLERS = Object.keys(PHYSICAL) as (keyof typeof PHYSICAL)[];
const PLAIN_SAMPLERS = Object.keys(PLAIN) as (keyof typeof PLAIN)[];

export type Textured = PBRMaterial | StandardMaterial;

/** The engine keeps these for its own kinds of materials. */
interface Plugins {
  readonly _eventInfo: { subMesh: SubMesh };
  _callbackPluginEventBindForSubMesh(info: { subMesh: SubMesh }): void;
}

/** @frame The material's own uniforms have to be in sync. */
export function bindAgain(material: Textured, part: SubMesh, effect: Effect): void {
  const { _uniformBuffer: uniforms } = material;
  const plugins = material as unknown as Plugins;
  uniforms.bindToEffect(effect, "Material");
  if (material instanceof StandardMaterial) {
    for (let i = 0; i < PLAIN_SAMPLERS.length; i++) {
      const texture = material[PLAIN[PLAIN_SAMPLERS[i]!]];
      if (texture) effect.setTexture(PLAIN_SAMPLERS[i]!, texture);
    }
  } else {
    for (let i = 0; i < PHYSICAL_SAMPLERS.length; i++) {
      const texture = material[PHYSICAL[PHYSICAL_SAMPLERS[i]!]];
      if (texture) effect.setTexture(PHYSICAL_SAMPLERS[i]!, texture);
    }
    const around = material.reflectionTexture ?? material.getScene().environmentTexture;
    if (around) effect.setTexture("reflectionSampler", around);
  }
  plugins._eventInfo.subMesh = part;
  plugins._callbackPluginEventBindForSubMesh(plugins._eventInfo);
  uniforms.update();
}
