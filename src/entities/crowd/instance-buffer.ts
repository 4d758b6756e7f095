/** Stores the attributes of all instances of the crowd in one buffer: one upload instead of one per mesh. */
import { Buffer, VertexBuffer } from "@babylonjs/core/Buffers/buffer";
import type { AbstractEngine } from "@babylonjs/core/Engines/abstractEngine";
import type { Color3 } from "@babylonjs/core/Maths/math.color";
import type { Matrix } from "@babylonjs/core/Maths/math.vector";
import type { Mesh } from "@babylonjs/core/Meshes/mesh";
import { INSTANCE_FLASH, INSTANCE_GLOW } from "./crowd-colors-plugin";

export const INSTANCE_EDGE = "instanceEdge";
/** Names of the attributes, which have four numbers each. */
const ATTRIBUTES = [
  "world0",
  "world1",
  "world2",
  "world3",
  "bakedVertexAnimationSettingsInstanced",
  VertexBuffer.ColorInstanceKind,
  INSTANCE_GLOW,
  INSTANCE_FLASH,
  INSTANCE_EDGE,
];
const INSTANCE_SIZE = ATTRIBUTES.length * 4;
/** Initial size, in instances. A hundred players and a hundred monsters need about a quarter of it. */
const FIRST_INSTANCES = 4096;
/** Initial number of instances per mesh. */
const FIRST_RANGE = 4;

/** The part of the buffer that belongs to one mesh: `size` instances, starting with `first`. */
export interface InstanceRange {
  readonly mesh: Mesh;
  first: number;
  size: number;
}

export class InstanceBuffer {
  private readonly ranges: InstanceRange[] = [];
  private values = new Float32Array(FIRST_INSTANCES * INSTANCE_SIZE);
  private buffer: Buffer;
  /** Number of instances up to the end of the last range. */
  private used = 0;
  private changed = false;

  constructor(private readonly engine: AbstractEngine) {
    this.buffer = this.makeBuffer();
  }

  addRange(mesh: Mesh): InstanceRange {
    const range = { mesh, first: 0, size: 0 };
    this.ranges.push(range);
    this.enlarge(range, FIRST_RANGE);
    return range;
  }

  /** `size`: at most twice the current one. */
  enlarge(range: InstanceRange, size: number): void {
    range.size = size;
    this.changed = true;
    if ((this.used + size) * INSTANCE_SIZE > this.values.length) this.grow();
    else this.moveToEnd(range, this.values);
  }

  /** @frame `instance`: index in the whole buffer. `row`: that of its bones in the bone texture. */
  write(
    instance: number,
    place: Matrix,
    row: number,
    tint: Color3,
    visibility: number,
    glow: Color3,
    flash: Color3 | null,
    alpha: number,
    edge: Color3 | null,
  ): void {
    const at = instance * INSTANCE_SIZE;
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

  /** @frame Call it last. */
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

  /** Doubles the buffer, and removes the gaps that moved ranges have left. */
  private grow(): void {
    const { values, buffer } = this;
    this.values = new Float32Array(values.length * 2);
    this.buffer = this.makeBuffer();
    this.used = 0;
    for (const range of this.ranges) this.moveToEnd(range, values);
    buffer.dispose();
  }

  /** `values`: the buffer that holds its instances so far. */
  private moveToEnd(range: InstanceRange, values: Float32Array): void {
    const { mesh, first, size } = range;
    this.values.set(values.subarray(first * INSTANCE_SIZE, (first + size) * INSTANCE_SIZE), this.used * INSTANCE_SIZE);
    range.first = this.used;
    this.used += size;
    for (const [index, kind] of ATTRIBUTES.entries())
      mesh.setVerticesBuffer(this.buffer.createVertexBuffer(kind, range.first * INSTANCE_SIZE + index * 4, 4));
  }

  private makeBuffer(): Buffer {
    return new Buffer(this.engine, this.values, true, INSTANCE_SIZE, false, true);
  }
}
