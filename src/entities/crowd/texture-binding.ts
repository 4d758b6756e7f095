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
 * What figures in the same light differ in. The engine would bind the uniforms of light, fog and camera with it, for each
 * of them. False where it has to: the material's own uniforms are not all there yet.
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
