/**
 * Presents all meshes of the crowd to the engine as a single mesh. Else the engine would cull, sort and bind each of
 * them in every pass of a frame. They are drawn in the order of their shaders, and meshes with the same shader bind
 * only their textures and vertices.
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
  /** Sorted by shader and material. The meshes themselves stand at the origin, and their materials are frozen. */
  readonly entries: InstancedMeshes[] = [];
  /** Whether any instance has a glowing outline. */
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
    entry.mesh.layerMask = 0; // hides the mesh from the engine's own drawing
    this.entries.push(entry);
  }

  override isReady(): boolean {
    return true;
  }

  /** @frame Draws for the camera. Shadows and outlines are drawn elsewhere. */
  override render(): this {
    const { scene, entries } = this;
    let last = entries[0]?.mesh;
    let isSorted = true;
    scene.resetCachedMaterial();
    for (let i = 0; i < entries.length; i++) {
      const { mesh } = entries[i]!;
      if (!mesh.isVisible) continue;
      const part = mesh.subMeshes[0]!;
      if (!this.drawWithoutRebinding(mesh, part)) mesh.render(part, false);
      if (inOrder(last!, mesh) > 0) isSorted = false;
      last = mesh;
    }
    scene.resetCachedMaterial(); // `drawWithoutRebinding` has bound textures without updating the scene's cache
    if (!isSorted) entries.sort((a, b) => inOrder(a.mesh, b.mesh)); // for the next frame
    return this;
  }

  /**
   * Draws the mesh with the lights, fog, camera and bones that the mesh before has bound. False if that isn't possible.
   */
  private drawWithoutRebinding(mesh: Mesh, part: SubMesh): boolean {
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
