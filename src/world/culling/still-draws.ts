/**
 * Most of what stands still has the same shader as what was drawn before it, and differs only in its place, its vertices and
 * its pictures. The engine would ask each time whether it is ready, and tell the shader of light, fog and camera once more.
 */
import type { DrawWrapper } from "@babylonjs/core/Materials/drawWrapper";
import type { Effect } from "@babylonjs/core/Materials/effect";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { Scene } from "@babylonjs/core/scene";
import { bindAgain, type Textured } from "#world/materials/bind-again";

/** The engine keeps this for its own kinds of materials. */
interface Binder {
  _afterBind(mesh: Mesh, effect: Effect, part: SubMesh): void;
}

/** For a mesh that keeps its looks, or whose instances do. */
export function drawInBrief(mesh: Mesh): void {
  if (mesh.render !== render && !mesh.skeleton) mesh.render = render;
}

function render(this: Mesh, part: SubMesh, blends: boolean, other?: AbstractMesh): Mesh {
  const { _drawWrapper: wrapper } = part;
  const material = part.getMaterial();
  const isPlain = material?.isFrozen && !other && !this.hasThinInstances;
  if (!isPlain || !isBound(wrapper, material as Textured, this.getScene()))
    return Mesh.prototype.render.call(this, part, blends, other);
  draw(this, part, wrapper, material as Textured, blends);
  return this;
}

/** All that does not differ. */
function isBound(wrapper: DrawWrapper | undefined, { _uniformBuffer: uniforms }: Textured, scene: Scene): boolean {
  return (
    wrapper?.effect != null &&
    wrapper.effect === scene._cachedEffect &&
    wrapper._wasPreviouslyReady &&
    !wrapper._forceRebindOnNextCall &&
    uniforms.useUbo &&
    uniforms.isSync &&
    !scene._isInIntermediateRendering()
  );
}

function draw(mesh: Mesh, part: SubMesh, wrapper: DrawWrapper, material: Textured, blends: boolean): void {
  const scene = mesh.getScene();
  const engine = scene.getEngine();
  const { _beforeRenderingMeshStage: before, _afterRenderingMeshStage: after } = scene;
  const effect = wrapper.effect!;
  const batch = mesh._getInstancesRenderList(part._id);
  const isInstanced = batch.hardwareInstancedRendering[part._id];
  mesh._internalAbstractMeshDataInfo._isActive = false;
  if (blends) engine.setAlphaMode(material.alphaMode);
  for (let i = 0; i < before.length; i++) before[i]!.action(mesh, part, batch, effect);
  material._preBind(wrapper, mesh._getDrawSideOrientation(material));
  mesh.getMeshUniformBuffer().bindToEffect(effect, "Mesh");
  mesh.transferToEffect(mesh.getWorldMatrix());
  if (scene._cachedMaterial !== material) bindAgain(material, part, effect);
  (material as unknown as Binder)._afterBind(mesh, effect, part);
  if (isInstanced) mesh._renderWithInstances(part, material.fillMode, batch, effect, engine);
  else if (batch.renderSelf[part._id]) {
    mesh.geometry!._bind(effect);
    engine.drawElementsType(material.fillMode, part.indexStart, part.indexCount);
  }
  material.unbind();
  for (let i = 0; i < after.length; i++) after[i]!.action(mesh, part, batch, effect);
}
