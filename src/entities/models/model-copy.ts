/**
 * Copies a model, sharing its geometry and materials. The engine's own function computes the size of each copy from all
 * its vertices, which would block the page whenever a crowd comes into view.
 */
import type { AssetContainer } from "@babylonjs/core/assetContainer";
import { Bone } from "@babylonjs/core/Bones/bone";
import { Skeleton } from "@babylonjs/core/Bones/skeleton";
import type { Material } from "@babylonjs/core/Materials/material";
import { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { InstancedMesh } from "@babylonjs/core/Meshes/instancedMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import { TransformNode } from "@babylonjs/core/Meshes/transformNode";
import type { Scene } from "@babylonjs/core/scene";
import { copyMaterial } from "#world/materials/copy-material";

export interface ModelCopy {
  readonly root: TransformNode;
  readonly meshes: readonly Mesh[];
  readonly skeletons: readonly Skeleton[];
  /** Doesn't dispose the materials. */
  dispose(): void;
}

/** `ownMaterials`: copies the materials as well, for callers that change them. */
export function copyModel(model: AssetContainer, name: string, scene: Scene, ownMaterials = false): ModelCopy {
  const copier = new ModelCopier(scene, ownMaterials);
  const root = new TransformNode(name, scene);
  for (const node of [...model.transformNodes, ...model.meshes]) if (!node.parent) copier.copyNode(node, root);
  const skeletons = copier.copySkeletons();
  return {
    root,
    meshes: copier.meshes,
    skeletons,
    dispose() {
      root.dispose();
      for (const skeleton of skeletons) skeleton.dispose();
    },
  };
}

class ModelCopier {
  readonly meshes: Mesh[] = [];
  private readonly nodes = new Map<TransformNode, TransformNode>();
  private readonly materials = new Map<Material, Material>();
  private readonly skinned = new Map<Skeleton, Mesh[]>();

  constructor(
    private readonly scene: Scene,
    private readonly ownMaterials: boolean,
  ) {}

  copyNode(source: TransformNode, parent: TransformNode): void {
    const copy = source instanceof AbstractMesh ? this.copyMesh(source) : new TransformNode(source.name, this.scene);
    this.nodes.set(source, copy);
    copy.parent = parent;
    copy.position.copyFrom(source.position);
    copy.scaling.copyFrom(source.scaling);
    copy.rotation.copyFrom(source.rotation);
    copy.rotationQuaternion = source.rotationQuaternion?.clone() ?? null;
    copy.setEnabled(source.isEnabled(false));
    for (const child of source.getChildren()) if (child instanceof TransformNode) this.copyNode(child, copy);
  }

  /** Call it after all nodes are copied, because the bones refer to them. */
  copySkeletons(): Skeleton[] {
    return [...this.skinned].map(([source, meshes]) => {
      const copy = new Skeleton(source.name, source.id, this.scene);
      for (const bone of source.bones) {
        const parent = copy.bones[source.bones.indexOf(bone.getParent()!)] ?? null;
        const bind = bone.getBindMatrix(); // shared by all copies, as is the rest matrix
        const made = new Bone(bone.name, copy, parent, bind, bone.getRestMatrix(), bind, bone.getIndex());
        made.linkTransformNode(this.nodes.get(bone.getTransformNode()!) ?? null);
      }
      for (const mesh of meshes) mesh.skeleton = copy;
      return copy;
    });
  }

  private copyMesh(shown: AbstractMesh): Mesh {
    const copy = new Mesh(shown.name, this.scene);
    this.meshes.push(copy);
    const source = shown instanceof InstancedMesh ? shown.sourceMesh : (shown as Mesh);
    const { geometry, material, skeleton } = source;
    copy.sideOrientation = source.sideOrientation;
    copy.isUnIndexed = source.isUnIndexed;
    copy.hasVertexAlpha = source.hasVertexAlpha;
    copy.numBoneInfluencers = source.numBoneInfluencers;
    if (geometry) {
      geometry.applyToMesh(copy);
      const { minimum, maximum } = source.getBoundingInfo();
      copy.buildBoundingInfo(minimum, maximum);
    }
    if (material) copy.material = this.materialFor(material);
    if (skeleton) this.skinned.set(skeleton, [...(this.skinned.get(skeleton) ?? []), copy]);
    return copy;
  }

  private materialFor(source: Material): Material {
    let material = this.materials.get(source);
    if (!material) {
      material = this.ownMaterials ? copyMaterial(source, source.name) : source;
      if (!this.scene.materials.includes(material)) this.scene.addMaterial(material);
      this.materials.set(source, material);
    }
    return material;
  }
}
