import { Engine } from "@babylonjs/core/Engines/engine";
import { Effect } from "@babylonjs/core/Materials/effect";
import { Scene } from "@babylonjs/core/scene";
import { tryPictures } from "#platform/files/file-thread";
import { GRAPHICS, openGraphics } from "#platform/page/open-graphics";
import type { RenderProfile } from "#platform/settings/device-profile";
import "./engine-features";
import { limitShaderCompiles } from "./limit-shader-compiles";
import { useParticleGroup } from "./particle-group";
import { precompileShaders } from "./precompile-shaders";
import { releaseDisposedMeshes, releaseDisposedRenderers } from "./release-disposed-meshes";
import { resizeWhenDrawn } from "./resize-when-drawn";
import { canBeTexture, decodeTexturesAsync } from "./texture-decoding";

/** The engine also follows the size of the window. */
export function createEngine(canvas: HTMLCanvasElement, profile: RenderProfile): { engine: Engine; scene: Scene } {
  const { textureCap, maxPixelRatio } = profile;
  openGraphics(canvas, profile);
  const limits = maxPixelRatio === null ? {} : { limitDeviceRatio: maxPixelRatio };
  const engine = new Engine(canvas, GRAPHICS.antialias, { ...GRAPHICS, ...limits }, true);
  engine.doNotHandleContextLost = true; // the page reloads instead, so that no texture is kept to restore it
  Effect.AutomaticallyClearCodeCache = true; // frees the source of shaders, 100 to 300 kB each
  if (textureCap !== null) {
    const caps = engine.getCaps();
    caps.maxTextureSize = Math.min(caps.maxTextureSize, textureCap);
    caps.maxCubemapTextureSize = Math.min(caps.maxCubemapTextureSize, textureCap);
  }
  decodeTexturesAsync(engine);
  tryPictures((pixel) => canBeTexture(engine._gl, pixel));
  limitShaderCompiles(engine);
  releaseDisposedRenderers(engine);
  resizeWhenDrawn(engine);
  const scene = createScene(engine);
  window.addEventListener("resize", () => engine.resize());
  return { engine, scene };
}

export function createScene(engine: Engine): Scene {
  // The map would leak: each material keeps a reference to every mesh that ever used it.
  const scene = new Scene(engine, { useMaterialMeshMap: false });
  // Else each press and release focuses the canvas, also while the player is typing. `key-focus.ts` decides about that.
  scene.preventDefaultOnPointerDown = scene.preventDefaultOnPointerUp = false;
  useParticleGroup(scene);
  precompileShaders(scene);
  releaseDisposedMeshes(scene);
  return scene;
}
