/** What the shaders read for each copy in the crowd, all of it in one buffer: one upload instead of one a mesh. */
import { Buffer, VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import type { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { COPY_FLASH, COPY_GLOW } from "./crowd-colors-plugin";

export const COPY_EDGE = "copyEdge";
/** Four numbers under each name. */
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
/** Almost four times what a hundred players and a hundred monsters take. */
const FIRST_COPIES = 4096;
/** For each mesh. */
const FIRST_ROOM = 4;

/** Where the copies of one mesh are: so many, from the first one on. */
export interface InstanceRange {
  readonly mesh: Mesh;
  first: number;
  size: number;
}

export class InstanceBuffer {
  private readonly rooms: InstanceRange[] = [];
  private values = new Float32Array(FIRST_COPIES * COPY_SIZE);
  private buffer: Buffer;
  /** Copies up to the end of the last room. */
  private used = 0;
  private changed = false;

  constructor(private readonly engine: AbstractEngine) {
    this.buffer = this.makeBuffer();
  }

  addRoom(mesh: Mesh): InstanceRange {
    const room = { mesh, first: 0, size: 0 };
    this.rooms.push(room);
    this.enlarge(room, FIRST_ROOM);
    return room;
  }

  /** To no more than twice its size. */
  enlarge(room: InstanceRange, size: number): void {
    room.size = size;
    this.changed = true;
    if ((this.used + size) * COPY_SIZE > this.values.length) this.makeAnew();
    else this.moveToEnd(room, this.values);
  }

  /** @frame `copy`: counted from the first of all. `row`: of its bones. */
  write(
    copy: number,
    place: Matrix,
    row: number,
    tint: Color3,
    visibility: number,
    glow: Color3,
    flash: Color3 | null,
    alpha: number,
    edge: Color3 | null,
  ): void {
    const at = copy * COPY_SIZE;
    const { values } = this;
    const { m } = place;
    for (let i = 0; i < 16; i++) {
      if (values[at + i] === m[i]) continue;
      values[at + i] = m[i]!;
      this.changed = true;
    }
    this.set(at + 16, row, row, 0, 0);
    this.set(at + 20, tint.r, tint.g, tint.b, 1);
    this.set(at + 24, glow.r, glow.g, glow.b, visibility);
    if (flash) this.set(at + 28, flash.r, flash.g, flash.b, alpha);
    else this.set(at + 28, 0, 0, 0, 0);
    if (edge) this.set(at + 32, edge.r, edge.g, edge.b, 1);
    else this.set(at + 32, 0, 0, 0, 0);
  }

  /** @frame After the others. */
  end(): void {
    if (!this.changed) return;
    this.changed = false;
    this.buffer.updateDirectly(this.values, 0, this.used);
  }

  dispose(): void {
    this.buffer.dispose();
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

  /** Twice as large, and without the places that rooms have left. */
  private makeAnew(): void {
    const { values, buffer } = this;
    this.values = new Float32Array(values.length * 2);
    this.buffer = this.makeBuffer();
    this.used = 0;
    for (const room of this.rooms) this.moveToEnd(room, values);
    buffer.dispose();
  }

  /** `values`: where its copies are so far. */
  private moveToEnd(room: InstanceRange, values: Float32Array): void {
    const { mesh, first, size } = room;
    this.values.set(values.subarray(first * COPY_SIZE, (first + size) * COPY_SIZE), this.used * COPY_SIZE);
    room.first = this.used;
    this.used += size;
    for (const [index, kind] of ATTRIBUTES.entries())
      mesh.setVerticesBuffer(this.buffer.createVertexBuffer(kind, room.first * COPY_SIZE + index * 4, 4));
  }

  private makeBuffer(): Buffer {
    return new Buffer(this.engine, this.values, true, COPY_SIZE, false, true);
  }
}
