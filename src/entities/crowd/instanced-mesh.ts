/** A mesh that is drawn in many places by one draw call. Each instance has its own bones and colours. */
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";
import { Geometry } from "@babylonjs/core/Meshes/geometry";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { InstanceBuffer, InstanceRange } from "./instance-buffer";

/** Any value below 1 makes the engine draw the mesh as transparent. The real visibility is set for each instance. */
const SEEN_THROUGH = 0.99;

export class InstancedMeshes {
  readonly mesh: Mesh;
  /** Whether any instance has a glowing outline. */
  hasEdges = false;
  /** How many instances cast shadows; they come first. */
  casters = 0;
  private readonly range: InstanceRange;
  private count = 0;
  private ready = false;

  /**
   * `mirrored`: the instances' matrices mirror the mesh, so its faces are inside out. The engine checks only the mesh's
   * own matrix.
   */
  constructor(
    scene: Scene,
    private readonly buffer: InstanceBuffer,
    source: Mesh,
    material: Material,
    mirrored: boolean,
  ) {
    this.mesh = shareGeometry(source, scene, material);
    this.mesh.sideOrientation = mirrored ? otherSide(source.sideOrientation) : source.sideOrientation;
    this.mesh.material = material;
    this.mesh.receiveShadows = source.receiveShadows;
    this.mesh.visibility = source.visibility < 1 ? SEEN_THROUGH : 1;
    this.mesh.isPickable = false;
    this.mesh.isVisible = false;
    this.mesh.alwaysSelectAsActiveMesh = true;
    this.mesh.doNotSyncBoundingInfo = true;
    this.mesh.freezeWorldMatrix();
    this.mesh.forcedInstanceCount = 1; // makes the engine compile the shader for instances from the start
    this.range = buffer.addRange(this.mesh);
  }

  /** False while the shader still compiles. */
  isReady(): boolean {
    this.ready ||= this.mesh.material!.isReadyForSubMesh(this.mesh, this.mesh.subMeshes[0]!, true);
    return this.ready;
  }

  /** @frame Call it first. */
  begin(): void {
    this.count = 0;
    this.hasEdges = false;
  }

  /** @frame Returns the index of the new instance in the buffer. */
  add(hasEdge: boolean): number {
    const { buffer, range } = this;
    if (this.count === range.size) buffer.enlarge(range, this.count * 2);
    if (hasEdge) this.hasEdges = true;
    return range.first + this.count++;
  }

  /** @frame Instances added before this call cast shadows, later ones don't. */
  endCasters(): void {
    this.casters = this.count;
  }

  /** @frame Call it last. */
  end(): void {
    const { mesh, count } = this;
    const isVisible = count > 0; // without instances, the engine would draw the mesh itself at the map's origin
    if (mesh.isVisible !== isVisible) mesh.isVisible = isVisible;
    if (isVisible) mesh.forcedInstanceCount = count;
  }
}

/** Number of vertex attributes that the instances need. */
const INSTANCE_ATTRIBUTES = 8;
/** Attributes that are left out if there are too many: bodies look almost the same without them. */
const SPARED = [VertexBuffer.TangentKind, VertexBuffer.ColorKind];

/** The vertex attributes that fit. GPUs allow about 16, and some model files contain more than the shader needs. */
function fittingKinds(source: Geometry, scene: Scene, material: Material): string[] {
  const read = material.getActiveTextures().map(({ coordinatesIndex: k }) => (k ? `uv${k + 1}` : VertexBuffer.UVKind));
  const room = scene.getEngine().getCaps().maxVertexAttribs - INSTANCE_ATTRIBUTES;
  let kinds = source.getVerticesDataKinds().filter((kind) => !kind.startsWith("uv") || read.includes(kind));
  for (const spared of SPARED) if (kinds.length > room) kinds = kinds.filter((kind) => kind !== spared);
  return kinds;
}

/**
 * Creates a mesh that shares the vertices of `source`. It needs a geometry of its own, because the instances add
 * attributes, and `source` is also used elsewhere.
 */
function shareGeometry(source: Mesh, scene: Scene, material: Material): Mesh {
  const mesh = new Mesh(`crowd_${source.name}`, scene);
  const shared = source.geometry!;
  const geometry = new Geometry(Geometry.RandomId(), scene);
  geometry.useBoundingInfoFromGeometry = true; // the vertices are no longer in memory, so the size can't be computed
  geometry._boundingInfo = source.getBoundingInfo();
  for (const kind of fittingKinds(shared, scene, material)) geometry.setVerticesBuffer(shared.getVertexBuffer(kind)!);
  const indices = shared.getIndexBuffer()!;
  indices.references++;
  geometry.setIndexBuffer(indices, shared.getTotalVertices(), shared.getTotalIndices(), indices.is32Bits);
  geometry.applyToMesh(mesh);
  mesh.numBoneInfluencers = source.numBoneInfluencers;
  mesh.hasVertexAlpha = source.hasVertexAlpha;
  return mesh;
}

function otherSide(orientation: number): number {
  const { MATERIAL_ClockWiseSideOrientation: clockwise, MATERIAL_CounterClockWiseSideOrientation: counter } = Constants;
  return orientation === clockwise ? counter : clockwise;
}
