/** One mesh at many places at once, each copy with its own bones and colours: all of them are one draw call. */
import { Constants } from "@babylonjs/core/Engines/constants";
import type { Material } from "@babylonjs/core/Materials/material";
import type { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Matrix } from "@babylonjs/core/Maths/math.vector";
import { Geometry } from "@babylonjs/core/Meshes/geometry";
import { Mesh } from "@babylonjs/core/Meshes/mesh";
import type { Scene } from "@babylonjs/core/scene";
import { COPY_FLASH, COPY_GLOW } from "./crowd-colors-plugin";

export const COPY_EDGE = "copyEdge";
const FIRST_ROOM = 8;

export class MeshCopies {
  readonly mesh: Mesh;
  private room = 0;
  private count = 0;
  private readonly places = new Lane("matrix", 16);
  private readonly rows = new Lane("bakedVertexAnimationSettingsInstanced", 4);
  private readonly tints = new Lane("color", 4);
  private readonly glows = new Lane(COPY_GLOW, 4);
  private readonly flashes = new Lane(COPY_FLASH, 4);
  private readonly edges = new Lane(COPY_EDGE, 4);
  private readonly lanes = [this.places, this.rows, this.tints, this.glows, this.flashes, this.edges];
  private ready = false;

  /** `mirrored`: the places turn it inside out, which the engine looks for only in the mesh's own. */
  constructor(scene: Scene, source: Mesh, material: Material, mirrored: boolean) {
    this.mesh = shareGeometry(source, scene);
    this.mesh.sideOrientation = mirrored ? otherSide(source.sideOrientation) : source.sideOrientation;
    this.mesh.material = material;
    this.mesh.receiveShadows = source.receiveShadows;
    this.mesh.visibility = source.visibility;
    this.mesh.isPickable = false;
    this.mesh.isVisible = false;
    this.mesh.alwaysSelectAsActiveMesh = true;
    this.mesh.doNotSyncBoundingInfo = true;
    this.mesh.freezeWorldMatrix();
    this.makeRoom(FIRST_ROOM);
  }

  /** Its shader may still be on its way. */
  isReady(): boolean {
    this.ready ||= this.mesh.material!.isReadyForSubMesh(this.mesh, this.mesh.subMeshes[0]!, true);
    return this.ready;
  }

  /** @frame Before the others. */
  begin(): void {
    this.count = 0;
  }

  /** @frame `row`: of its bones. */
  add(
    place: Matrix,
    row: number,
    tint: Color3,
    glow: Color3,
    flash: Color3 | null,
    alpha: number,
    edge: Color3 | null,
  ): void {
    if (this.count === this.room) this.makeRoom(this.room * 2);
    const at = this.count++;
    this.places.setMatrix(at, place);
    this.rows.set(at, row, row, 0, 0);
    this.tints.set(at, tint.r, tint.g, tint.b, 1);
    this.glows.set(at, glow.r, glow.g, glow.b, 0);
    if (flash) this.flashes.set(at, flash.r, flash.g, flash.b, alpha);
    else this.flashes.set(at, 0, 0, 0, 0);
    if (edge) this.edges.set(at, edge.r, edge.g, edge.b, 1);
    else this.edges.set(at, 0, 0, 0, 0);
  }

  /** @frame After the others. */
  end(): void {
    const { mesh, count } = this;
    mesh.isVisible = count > 0; // without copies the engine would draw the mesh itself, in the middle of the map
    if (count === 0) return;
    mesh.thinInstanceCount = count;
    for (let i = 0; i < this.lanes.length; i++) this.lanes[i]!.send(mesh);
  }

  dispose(): void {
    this.mesh.dispose();
  }

  private makeRoom(room: number): void {
    this.room = room;
    for (const lane of this.lanes) lane.makeRoom(this.mesh, room);
  }
}

/** Some numbers of each copy, sent only when one of them has changed. */
class Lane {
  private values = new Float32Array(0);
  private changed = false;

  constructor(
    private readonly kind: string,
    private readonly size: number,
  ) {}

  set(index: number, x: number, y: number, z: number, w: number): void {
    const { values } = this;
    const at = index * 4;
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

  setMatrix(index: number, { m }: Matrix): void {
    const at = index * 16;
    for (let i = 0; i < 16; i++) {
      if (this.values[at + i] === m[i]) continue;
      this.values[at + i] = m[i]!;
      this.changed = true;
    }
  }

  send(mesh: Mesh): void {
    if (!this.changed) return;
    this.changed = false;
    mesh.thinInstanceBufferUpdated(this.kind);
  }

  makeRoom(mesh: Mesh, room: number): void {
    const values = new Float32Array(room * this.size);
    values.set(this.values);
    this.values = values;
    mesh.thinInstanceSetBuffer(this.kind, values, this.size, false);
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
