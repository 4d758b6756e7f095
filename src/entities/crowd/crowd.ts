/**
 * Instancing: bodies that look the same are drawn in one draw call. Each body keeps its own meshes, because other code
 * reads their positions. They are hidden while the crowd draws them, and shown again if it can't.
 * @engine The folder reaches into how meshes, bones and shadows are drawn: figures or their shadows are missing when it
 * no longer fits.
 */
import { Skeleton } from "@babylonjs/core/Bones/skeleton";
import type { ShadowGenerator } from "@babylonjs/core/Lights/Shadows/shadowGenerator";
import type { Material } from "@babylonjs/core/Materials/material";
import { PBRMaterial } from "@babylonjs/core/Materials/PBR/pbrMaterial";
import { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { AbstractMesh } from "@babylonjs/core/Meshes/abstractMesh";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { plainMaterial } from "#entities/gear/tinted-materials";
import { sortByShader } from "#world/culling/draw-order";
import { copyMaterial } from "#world/materials/copy-material";
import { freezeMaterial } from "#world/materials/frozen-materials";
import { BoneTexture, type Pose } from "./bone-texture";
import { CrowdColorsPlugin } from "./crowd-colors-plugin";
import { DrawList } from "./draw-list";
import { InstanceBuffer } from "./instance-buffer";
import { InstancedMeshes } from "./instanced-mesh";
import { drawShadowsOf } from "./shadow-draws";

/** How a mesh of a body is drawn. */
interface Part {
  material: Material | null;
  visibility: number;
  /** Null if the mesh is drawn by itself. */
  instances: InstancedMeshes | null;
  tint: Color3;
  glow: Color3;
}

export class Crowd {
  /** Colours of the glowing outlines. */
  readonly edges = new Map<AbstractMesh, Color3>();
  readonly meshes: Mesh[] = [];
  /** All opaque meshes. The engine draws ghosts itself, because transparent meshes have to be sorted by distance. */
  readonly solid: DrawList;
  private readonly poses: BoneTexture;
  private readonly buffer: InstanceBuffer;
  private readonly parts = new WeakMap<AbstractMesh, Part>();
  private readonly instances = new Map<string, InstancedMeshes>();
  private readonly materials = new Map<PBRMaterial, PBRMaterial>();
  private readonly list: InstancedMeshes[] = [];
  private readonly skeleton: Skeleton;

  constructor(
    private readonly scene: Scene,
    shadows: ShadowGenerator,
  ) {
    this.poses = new BoneTexture(scene);
    this.buffer = new InstanceBuffer(scene.getEngine());
    // The engine's shaders use bones only for meshes with a skeleton. This one is empty, so it has nothing to compute.
    this.skeleton = new Skeleton("crowd", "crowd", scene);
    this.skeleton.prepare = () => {};
    scene.removeSkeleton(this.skeleton);
    sortByShader(scene);
    this.solid = new DrawList(scene);
    drawShadowsOf(this.solid, shadows);
  }

  /** @frame Call it first. */
  begin(): void {
    this.poses.begin();
    for (let i = 0; i < this.list.length; i++) this.list[i]!.begin();
  }

  /** @frame Returns the row of the body's bones, for `add`. */
  addPose(pose: Pose): number {
    return this.poses.add(pose);
  }

  /** @frame False if the mesh has to be drawn by itself. `row`: from `addPose`; -1 for meshes without bones. */
  add(mesh: AbstractMesh, place: Matrix, row: number): boolean {
    if (!mesh.isEnabled(false)) return false;
    let part = this.parts.get(mesh);
    if (!part || part.material !== mesh.material || part.visibility !== mesh.visibility) {
      part = this.partOf(mesh, place.determinant() < 0);
      this.parts.set(mesh, part);
    }
    const { instances, tint, glow } = part;
    if (!instances || (row < 0 && mesh.skeleton)) return false;
    // Not drawn while its shader compiles: a shader for drawing the mesh by itself would take as long.
    if (!instances.isReady()) return true;
    const flash = mesh.renderOverlay ? mesh.overlayColor : null;
    const edge = this.edges.get(mesh) ?? null;
    const instance = instances.add(edge !== null);
    const visibility = part.visibility / instances.mesh.visibility;
    this.buffer.write(instance, place, row, tint, visibility, glow, flash, mesh.overlayAlpha, edge);
    return true;
  }

  /** @frame Meshes that cast shadows have to be added before this call, all others after it. */
  endCasters(): void {
    for (let i = 0; i < this.list.length; i++) this.list[i]!.endCasters();
  }

  /** @frame Call it last. */
  end(): void {
    this.poses.end();
    let hasEdges = false;
    for (let i = 0; i < this.list.length; i++) {
      const instances = this.list[i]!;
      instances.end();
      if (instances.hasEdges) hasEdges = true;
    }
    this.solid.hasEdges = hasEdges;
    this.buffer.end();
  }

  dispose(): void {
    for (const mesh of this.meshes) mesh.dispose();
    this.solid.dispose();
    this.buffer.dispose();
    this.poses.dispose();
    this.skeleton.dispose();
  }

  private partOf(mesh: AbstractMesh, mirrored: boolean): Part {
    const { material, visibility } = mesh;
    const part: Part = { material, visibility, instances: null, tint: Color3.White(), glow: Color3.Black() };
    if (!(mesh instanceof Mesh) || !mesh.geometry || !(material instanceof PBRMaterial)) return part;
    const ghostly = material.needDepthPrePass;
    if (material.needAlphaTestingForMesh(mesh) || (!ghostly && material.needAlphaBlendingForMesh(mesh))) return part;
    const plain = dyedFrom(material);
    if (plain !== material) {
      const { r, g, b } = plain.albedoColor;
      part.tint.set(material.albedoColor.r / r, material.albedoColor.g / g, material.albedoColor.b / b);
      material.emissiveColor.subtractToRef(plain.emissiveColor, part.glow);
    }
    part.instances = this.instancesOf(mesh, plain, mirrored);
    return part;
  }

  private instancesOf(mesh: Mesh, material: PBRMaterial, mirrored: boolean): InstancedMeshes {
    const key = `${mesh.geometry!.uniqueId}|${material.uniqueId}|${mesh.visibility < 1}|${mirrored}`;
    let instances = this.instances.get(key);
    if (!instances) {
      instances = new InstancedMeshes(this.scene, this.buffer, mesh, this.lastingCopy(material), mirrored);
      if (mesh.skeleton) {
        instances.mesh.skeleton = this.skeleton;
        instances.mesh.bakedVertexAnimationManager = this.poses.reader;
      }
      this.instances.set(key, instances);
      this.list.push(instances);
      this.meshes.push(instances.mesh);
      if (!material.needDepthPrePass && mesh.visibility === 1) this.solid.add(instances);
    }
    return instances;
  }

  /** A frozen copy of the material: else the engine would check in every frame whether the shader still fits. */
  private lastingCopy(material: PBRMaterial): PBRMaterial {
    let copy = this.materials.get(material);
    if (!copy) {
      copy = copyMaterial(material, material.name, (own) => {
        new CrowdColorsPlugin(own);
        freezeMaterial(own);
      });
      this.materials.set(material, copy);
    }
    return copy;
  }
}

/** The untinted material if a tint can turn it into this one, else the material itself. */
function dyedFrom(material: PBRMaterial): PBRMaterial {
  const plain = plainMaterial(material) as PBRMaterial;
  const { r, g, b } = plain.albedoColor;
  return material.needDepthPrePass !== plain.needDepthPrePass || r * g * b === 0 ? material : plain;
}
