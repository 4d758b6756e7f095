import type { Effect } from "@babylonjs/core/Materials/effect";
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";

const TEXTURES = {
  albedoSampler: "albedoTexture",
  ambientSampler: "ambientTexture",
  bumpSampler: "bumpTexture",
  emissiveSampler: "emissiveTexture",
  reflectivitySampler: "metallicTexture",
} as const;
const SAMPLERS = Object.keys(TEXTURES) as (keyof typeof TEXTURES)[];

/**
 * Binds only the textures of a material. The engine would also bind light, fog and camera again, which are the same for
 * all bodies. Returns false if the engine has to do it, because the material's own uniforms aren't complete yet.
 */
export function bindTextures(material: PBRMaterial, effect: Effect): boolean {
  const { _uniformBuffer: uniforms } = material;
  if (!uniforms.isSync) return false;
  for (let i = 0; i < SAMPLERS.length; i++) {
    const texture = material[TEXTURES[SAMPLERS[i]!]];
    if (texture) effect.setTexture(SAMPLERS[i]!, texture);
  }
  const around = material.reflectionTexture ?? material.getScene().environmentTexture;
  if (around) effect.setTexture("reflectionSampler", around);
  uniforms.bindToEffect(effect, "Material");
  uniforms.update();
  return true;
}
