import { Engine } from "@babylonjs/core/Engines/engine";
import { Scene } from "@babylonjs/core/scene";
import type { RenderProfile } from "#platform/settings/device-profile";
import "./engine-features";
import { compileShadersEarly } from "./early-shaders";
import { useParticleGroup } from "./particle-group";
import { releaseDisposedMeshes, releaseDisposedRenderers } from "./release-disposed-meshes";

/** The engine also follows the size of the window. */
export function createEngine(canvas: HTMLCanvasElement, profile: RenderProfile): { engine: Engine; scene: Scene } {
  const { textureCap, maxPixelRatio } = profile;
  const engine = new Engine(
    canvas,
    true,
    { stencil: true, preserveDrawingBuffer: false, ...(maxPixelRatio !== null && { limitDeviceRatio: maxPixelRatio }) },
    true,
  );
  if (textureCap !== null) {
    const caps = engine.getCaps();
    caps.maxTextureSize = Math.min(caps.maxTextureSize, textureCap);
    caps.maxCubemapTextureSize = Math.min(caps.maxCubemapTextureSize, textureCap);
  }
  // Else each material keeps a note of every mesh that ever wore it.
  const scene = new Scene(engine, { useMaterialMeshMap: false });
  useParticleGroup(scene);
  compileShadersEarly(scene);
  releaseDisposedMeshes(scene);
  releaseDisposedRenderers(engine);
  window.addEventListener("resize", () => engine.resize());
  return { engine, scene };
}
