/**
 * Figures of a crowd wear different textures in the same light. The engine would bind the uniforms of light, fog and
 * camera for each of them; here those that share a shader come one after the other, and bind only their textures.
 */
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { Scene } from "@babylonjs/core/scene";

const TEXTURES = {
  albedoSampler: "albedoTexture",
  ambientSampler: "ambientTexture",
  bumpSampler: "bumpTexture",
  emissiveSampler: "emissiveTexture",
  reflectivitySampler: "metallicTexture",
} as const;
const SAMPLERS = Object.keys(TEXTURES) as (keyof typeof TEXTURES)[];

const alike = new WeakSet<object>();

export function sortByShader(scene: Scene): void {
  scene.setRenderingOrder(0, (a, b) => shaderOf(a) - shaderOf(b) || materialOf(a) - materialOf(b));
}

/** For frozen ones, whose meshes all stand in the same place. */
export function bindOnlyTextures(material: PBRMaterial): void {
  const scene = material.getScene();
  const { _uniformBuffer: uniforms } = material;
  const bindWhole = material.bindForSubMesh.bind(material);
  alike.add(material);

  material.bindForSubMesh = (world, mesh, part) => {
    const { effect } = part;
    const { _cachedMaterial: last, _cachedEffect: lastEffect, _cachedVisibility: visibility } = scene;
    const known = last && alike.has(last) && effect === lastEffect && mesh.visibility === visibility;
    if (!effect || !known || !uniforms.isSync || part._drawWrapper._forceRebindOnNextCall) {
      bindWhole(world, mesh, part);
      return;
    }
    for (let i = 0; i < SAMPLERS.length; i++) {
      const texture = material[TEXTURES[SAMPLERS[i]!]];
      if (texture) effect.setTexture(SAMPLERS[i]!, texture);
    }
    const around = material.reflectionTexture ?? scene.environmentTexture;
    if (around) effect.setTexture("reflectionSampler", around);
    uniforms.bindToEffect(effect, "Material");
    uniforms.update();
    scene._cachedMaterial = material;
  };
}

function shaderOf(part: SubMesh): number {
  return part.effect?.uniqueId ?? 0;
}

function materialOf(part: SubMesh): number {
  return part.getMaterial()?.uniqueId ?? 0;
}
