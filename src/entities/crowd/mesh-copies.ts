/** One mesh at many places at once, each copy with its own bones and colours: all of them are one draw call. */
import { Buffer, VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";
import type { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Matrix } from "@babylonjs/core/Maths/math.vector";
import { Geometry } from "@babylonjs/core/Meshes/geometry";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { COPY_FLASH, COPY_GLOW } from "./crowd-colors-plugin";

export const COPY_EDGE = "copyEdge";
/** What the shaders read for each copy, four numbers under each name. */
const ATTRIBUTES = [
  "world0",
  "world1",
  "world2",
  "world3",
  "bakedVertexAnimationSettingsInstanced",
  VertexBuffer.ColorInstanceKind,
  COPY_GLOW,
  COPY_FLASH,
  COPY_EDGE,
];
const COPY_SIZE = ATTRIBUTES.length * 4;
const FIRST_ROOM = 8;
/** Enough for the engine to blend them; each copy has its own visibility. */
const SEEN_THROUGH = 0.99;

export class MeshCopies {
  readonly mesh: Mesh;
  /** Some of them have a glowing outline. */
  hasEdges = false;
  private values = new Float32Array(0);
  private buffer: Buffer | null = null;
  private changed = false;
  private count = 0;
  /** The first ones. */
  private casters = 0;
  private ready = false;

  /** `mirrored`: the places turn it inside out, which the engine looks for only in the mesh's own. */
  constructor(scene: Scene, source: Mesh, material: Material, mirrored: boolean) {
    this.mesh = shareGeometry(source, scene);
    this.mesh.sideOrientation = mirrored ? otherSide(source.sideOrientation) : source.sideOrientation;
    this.mesh.material = material;
    this.mesh.receiveShadows = source.receiveShadows;
    this.mesh.visibility = source.visibility < 1 ? SEEN_THROUGH : 1;
    this.mesh.isPickable = false;
    this.mesh.isVisible = false;
    this.mesh.alwaysSelectAsActiveMesh = true;
    this.mesh.doNotSyncBoundingInfo = true;
    this.mesh.freezeWorldMatrix();
    this.mesh.forcedInstanceCount = 1; // the shader has to be one for copies from the start
    this.makeRoom(FIRST_ROOM);
  }

  get castsShadow(): boolean {
    return this.casters > 0;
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

  /** @frame `row`: of its bones. */
  add(
    place: Matrix,
    row: number,
    tint: Color3,
    visibility: number,
    glow: Color3,
    flash: Color3 | null,
    alpha: number,
    edge: Color3 | null,
  ): void {
    const at = this.count++ * COPY_SIZE;
    if (at === this.values.length) this.makeRoom(this.count * 2);
    const { values } = this;
    const { m } = place;
    for (let i = 0; i < 16; i++) {
      if (values[at + i] === m[i]) continue;
      values[at + i] = m[i]!;
      this.changed = true;
    }
    this.set(at + 16, row, row, 0, 0);
    this.set(at + 20, tint.r, tint.g, tint.b, 1);
    this.set(at + 24, glow.r, glow.g, glow.b, visibility / this.mesh.visibility);
    if (flash) this.set(at + 28, flash.r, flash.g, flash.b, alpha);
    else this.set(at + 28, 0, 0, 0, 0);
    if (edge) {
      this.set(at + 32, edge.r, edge.g, edge.b, 1);
      this.hasEdges = true;
    } else this.set(at + 32, 0, 0, 0, 0);
  }

  /** @frame All so far throw shadows, those to come do not. */
  endCasters(): void {
    this.casters = this.count;
  }

  /** @frame For the picture of the shadows, and back. */
  showOnlyCasters(on: boolean): void {
    if (this.casters > 0 && this.casters < this.count) this.mesh.forcedInstanceCount = on ? this.casters : this.count;
  }

  /** @frame After the others. */
  end(): void {
    const { mesh, count } = this;
    const isVisible = count > 0; // without copies the engine would draw the mesh itself, in the middle of the map
    if (mesh.isVisible !== isVisible) mesh.isVisible = isVisible;
    if (!isVisible) return;
    mesh.forcedInstanceCount = count;
    if (!this.changed) return;
    this.changed = false;
    this.buffer!.updateDirectly(this.values, 0, count);
  }

  dispose(): void {
    this.mesh.dispose();
    this.buffer?.dispose();
  }

  private set(at: number, x: number, y: number, z: number, w: number): void {
    const { values } = this;
    if (
      values[at] === Math.fround(x) &&
      values[at + 1] === Math.fround(y) &&
      values[at + 2] === Math.fround(z) &&
      values[at + 3] === Math.fround(w)
    )
      return;
    values[at] = x;
    values[at + 1] = y;
    values[at + 2] = z;
    values[at + 3] = w;
    this.changed = true;
  }

  private makeRoom(copies: number): void {
    const values = new Float32Array(copies * COPY_SIZE);
    values.set(this.values);
    this.values = values;
    const before = this.buffer;
    const buffer = new Buffer(this.mesh.getEngine(), values, true, COPY_SIZE, false, true);
    for (const [index, kind] of ATTRIBUTES.entries())
      this.mesh.setVerticesBuffer(buffer.createVertexBuffer(kind, index * 4, 4));
    this.buffer = buffer;
    before?.dispose();
  }
}

/** A mesh with the same buffers: the numbers of the copies are kept beside them, and others use the first mesh. */
function shareGeometry(source: Mesh, scene: Scene): Mesh {
  const mesh = new Mesh(`crowd_${source.name}`, scene);
  const shared = source.geometry!;
  const geometry = new Geometry(Geometry.RandomId(), scene);
  for (const kind of shared.getVerticesDataKinds()) geometry.setVerticesBuffer(shared.getVertexBuffer(kind)!);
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
