/** Light without a lamp: what effects are painted with. It hides nothing, and has neither fog nor outlines. */
import { Constants } from "@babylonjs/core/Engines/constants";
import { Material } from "@babylonjs/core/Materials/material";
import { StandardMaterial } from "@babylonjs/core/Materials/standardMaterial";
import type { BaseTexture } from "@babylonjs/core/Materials/Textures/baseTexture";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Scene } from "@babylonjs/core/scene";
import type { Rgb } from "#world/scene/rgb";

/** Added to what is drawn behind, or laid over it. */
export type FxBlend = "add" | "mix";

export function effectMaterial(
  scene: Scene,
  name: string,
  [r, g, b]: Rgb,
  blend: FxBlend,
  texture: BaseTexture | null = null,
): StandardMaterial {
  const material = new StandardMaterial(name, scene);
  material.diffuseColor = material.specularColor = material.ambientColor = Color3.Black();
  material.emissiveColor = new Color3(r, g, b);
  material.diffuseTexture = texture;
  material.useAlphaFromDiffuseTexture = texture !== null;
  material.disableLighting = true;
  material.backFaceCulling = false;
  material.fogEnabled = false;
  material.disableDepthWrite = true;
  material.transparencyMode = Material.MATERIAL_ALPHABLEND;
  material.alphaMode = blend === "add" ? Constants.ALPHA_ADD : Constants.ALPHA_COMBINE;
  return material;
}
