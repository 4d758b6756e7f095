/**
 * Repeating pictures of surfaces. The engine draws a surface black whose colour picture fails, and not at all where
 * the normal map does: a failed picture is taken off its material, and not asked for again.
 */
import { Texture } from "@babylonjs/core/Materials/Textures/texture";
import type { Scene } from "@babylonjs/core/scene";

const failed = new Set<string>();

/** `kind`: colours are stored in gamma space, normals and roughness are plain numbers. `takeOff` may run twice. */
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
