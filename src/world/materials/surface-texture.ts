/**
 * Tiling surface textures. The engine draws a surface black whose colour texture fails to load, and not at all where
 * the normal map does: a failed texture is taken off its material, and not requested again.
 */
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";

const failed = new Set<string>();

/**
 * `kind`: colours are stored in gamma space, normals and roughness are plain numbers. `takeOff` removes a failed
 * texture; it may run twice.
 */
export function surfaceTexture(scene: Scene, url: string, kind: "color" | "data", takeOff: () => void): Texture | null {
  if (failed.has(url)) {
    takeOff();
    return null;
  }
  const texture = new Texture(url, scene, false, true, Texture.TRILINEAR_SAMPLINGMODE, null, () => {
    failed.add(url);
    takeOff();
    texture.dispose();
  });
  texture.gammaSpace = kind === "color";
  texture.anisotropicFilteringLevel = 4;
  return texture;
}
