/** One mesh at many places at once, each instance with its own bones and colours: all of them are one draw call. */
import { VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";
import { Geometry } from "@babylonjs/core/Meshes/geometry";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import type { InstanceBuffer, InstanceRange } from "./instance-buffer";

/** Enough for the engine to blend them; each instance has its own visibility. */
const SEEN_THROUGH = 0.99;

export class InstancedMeshes {
  readonly mesh: Mesh;
  /** Some of them have a glowing outline. */
  hasEdges = false;
  /** So many throw shadows: the first ones. */
  casters = 0;
  private readonly range: InstanceRange;
  private count = 0;
  private ready = false;

  /** `mirrored`: the places turn it inside out, which the engine looks for only in the mesh's own. */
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
    this.mesh.forcedInstanceCount = 1; // the shader has to be one for instances from the start
    this.range = buffer.addRange(this.mesh);
  }

  /** Its shader may still be on its way. */
  isReady(): boolean {
    this.ready ||= this.mesh.material!.isReadyForSubMesh(this.mesh, this.mesh.subMeshes[0]!, true);
    return this.ready;
  }

  /** @frame Before the others. */
  begin(): void {
    this.count = 0;
    this.hasEdges = false;
  }

  /** @frame Its index in the buffer. */
  add(hasEdge: boolean): number {
    const { buffer, range } = this;
    if (this.count === range.size) buffer.enlarge(range, this.count * 2);
    if (hasEdge) this.hasEdges = true;
    return range.first + this.count++;
  }

  /** @frame All so far throw shadows, those to come do not. */
  endCasters(): void {
    this.casters = this.count;
  }

  /** @frame After the others. */
  end(): void {
    const { mesh, count } = this;
    const isVisible = count > 0; // without instances the engine would draw the mesh itself, in the middle of the map
    if (mesh.isVisible !== isVisible) mesh.isVisible = isVisible;
    if (isVisible) mesh.forcedInstanceCount = count;
  }
}

/** What the shaders read for each instance beside its vertices. */
const INSTANCE_ATTRIBUTES = 8;
/** A figure looks almost the same without. */
const SPARED = [VertexBuffer.TangentKind, VertexBuffer.ColorKind];

/** Graphics read some 16 attributes, and no shader takes more: some programs write all that there are. */
function fittingKinds(source: Geometry, scene: Scene, material: Material): string[] {
  const read = material.getActiveTextures().map(({ coordinatesIndex: k }) => (k ? `uv${k + 1}` : VertexBuffer.UVKind));
  const room = scene.getEngine().getCaps().maxVertexAttribs - INSTANCE_ATTRIBUTES;
  let kinds = source.getVerticesDataKinds().filter((kind) => !kind.startsWith("uv") || read.includes(kind));
  for (const spared of SPARED) if (kinds.length > room) kinds = kinds.filter((kind) => kind !== spared);
  return kinds;
}

/** A mesh with the same vertices: the attributes of the instances come beside them, and others use the first mesh. */
function shareGeometry(source: Mesh, scene: Scene, material: Material): Mesh {
  const mesh = new Mesh(`crowd_${source.name}`, scene);
  const shared = source.geometry!;
  const geometry = new Geometry(Geometry.RandomId(), scene);
  geometry.useBoundingInfoFromGeometry = true; // the vertices are no longer there to be measured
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
