/**
 * Figures differ in the shadow map only in their shape and their places. The engine would bind the uniforms and
 * textures of light, bones and material for each of them; here the first of a kind does it for all.
 */
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Effect } from "@babylonjs/core/Materials/effect";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";

type DrawShadow = (part: SubMesh, isTransparent?: boolean) => void;

/** The engine keeps this for its own kinds of shadows. */
interface ShadowDrawer {
  _renderSubMeshForShadowMap: DrawShadow;
}

/** Meshes that are added to what it answers have instances, and all stand in the middle of the map themselves. */
export function drawShadowsTogether(shadows: ShadowGenerator): Set<Mesh> {
  const together = new Set<Mesh>();
  const scene = shadows.getLight().getScene();
  const engine = scene.getEngine();
  const drawer = shadows as unknown as ShadowDrawer;
  const drawWhole = drawer._renderSubMeshForShadowMap.bind(shadows);
  /** Shaders for which all but the shape is bound. */
  const bound = new Set<Effect>();

  drawer._renderSubMeshForShadowMap = (part, isTransparent) => {
    const mesh = part.getRenderingMesh();
    const before = part._getDrawWrapper();
    if (!together.has(mesh) || !before?.effect || !bound.has(before.effect)) {
      drawWhole(part, isTransparent);
      if (!together.has(mesh)) bound.clear();
      const effect = part._getDrawWrapper()?.effect;
      if (effect && together.has(mesh) && part._renderId === scene.getRenderId()) bound.add(effect);
      return;
    }
    const { backFaceCulling, cullBackFaces, fillMode } = part.getMaterial()!;
    const fromBehind = part.getMaterial()!._getEffectiveOrientation(mesh) === 0;
    mesh._internalAbstractMeshDataInfo._isActiveIntermediate = false;
    engine.setState(backFaceCulling, undefined, undefined, fromBehind, cullBackFaces);
    engine.enableEffect(before);
    mesh._bind(part, before.effect, fillMode);
    mesh._draw(part, fillMode);
    engine.unbindInstanceAttributes();
  };
  shadows.getShadowMap()?.onBeforeRenderObservable.add(() => bound.clear());
  return together;
}
