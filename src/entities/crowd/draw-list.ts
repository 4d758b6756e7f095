/**
 * The engine would choose, sort and bind each of the hundred meshes of a crowd in every pass of a frame. To it they are a
 * single mesh, which draws them one after the other: those that share a shader bind only their textures and vertices.
 */
import { Material } from "@babylonjs/core/Materials/material";
import type { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { SubMesh } from "@babylonjs/core/Meshes/subMesh";
import type { Scene } from "@babylonjs/core/scene";
import type { InstancedMeshes } from "./instanced-mesh";
import { drawVertices } from "./shape-pass";
import { bindTextures } from "./texture-binding";

export class DrawList extends Mesh {
  /** By shader and material. They stand in the middle of the map themselves, and their materials are frozen. */
  readonly entries: InstancedMeshes[] = [];
  /** Some of them have a glowing outline. */
  hasEdges = false;

  constructor(private readonly scene: Scene) {
    super("crowd", scene);
    this.material = Object.assign(new Material("crowd", scene), { isReadyForSubMesh: () => true });
    this.subMeshes = [];
    new SubMesh(0, 0, 0, 0, 0, this, undefined, false);
    this.isPickable = false;
    this.alwaysSelectAsActiveMesh = true;
    this.doNotSyncBoundingInfo = true;
    this.freezeWorldMatrix();
  }

  add(entry: InstancedMeshes): void {
    entry.mesh.layerMask = 0; // no camera looks for it
    this.entries.push(entry);
  }

  override isReady(): boolean {
    return true;
  }

  /** @frame For the camera; the shadow map and the outlines have their own ways. */
  override render(): this {
    const { scene, entries } = this;
    let last = entries[0]?.mesh;
    let isSorted = true;
    scene.resetCachedMaterial();
    for (let i = 0; i < entries.length; i++) {
      const { mesh } = entries[i]!;
      if (!mesh.isVisible) continue;
      const part = mesh.subMeshes[0]!;
      if (!this.drawAgain(mesh, part)) mesh.render(part, false);
      if (inOrder(last!, mesh) > 0) isSorted = false;
      last = mesh;
    }
    scene.resetCachedMaterial(); // `drawAgain` has bound textures that the scene's cache doesn't know of
    if (!isSorted) entries.sort((a, b) => inOrder(a.mesh, b.mesh)); // for the next frame
    return this;
  }

  /** False unless the mesh before has bound light, fog, camera and bones for it. */
  private drawAgain(mesh: Mesh, part: SubMesh): boolean {
    const { scene } = this;
    const { _drawWrapper: wrapper, effect } = part;
    if (!effect || effect !== scene._cachedEffect) return false;
    if (!wrapper._wasPreviouslyReady || wrapper._forceRebindOnNextCall) return false;
    if (!bindTextures(mesh.material as PBRMaterial, effect)) return false;
    const { _beforeRenderingMeshStage: before, _afterRenderingMeshStage: after } = scene;
    const batch = mesh._getInstancesRenderList(part._id);
    for (let i = 0; i < before.length; i++) before[i]!.action(mesh, part, batch, effect);
    drawVertices(mesh, part, wrapper);
    for (let i = 0; i < after.length; i++) after[i]!.action(mesh, part, batch, effect);
    return true;
  }
}

function inOrder(a: Mesh, b: Mesh): number {
  return shaderOf(a) - shaderOf(b) || a.material!.uniqueId - b.material!.uniqueId;
}

function shaderOf(mesh: Mesh): number {
  return mesh.subMeshes[0]!.effect?.uniqueId ?? 0;
}
