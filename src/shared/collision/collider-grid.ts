/**
 * What stands in the way on a map, sorted into square cells, so that a moving character meets only its neighbours.
 * Colliders keep their order within a cell: it decides where a character ends that touches two of them, and the
 * server must come to the same place.
 */

import type { Rect } from "#shared/protocol/words";

/** Compared by identity: `remove` needs the same record that `add` got. */
export type Collider = CircleCollider | BoxCollider;

export interface CircleCollider {
  kind: "circle";
  x: number;
  z: number;
  r: number;
}

/** x1 <= x2, z1 <= z2. */
export interface BoxCollider extends Rect {
  kind: "box";
}

export class ColliderGrid {
  readonly minX: number;
  readonly minZ: number;
  readonly cols: number;
  readonly rows: number;
  /** Cell (col, row) stands at row × cols + col. */
  readonly cells: Collider[][];

  /** `colliders` stays the list that the grid started with. */
  constructor(
    readonly colliders: readonly Collider[],
    readonly mapHalf: number,
    readonly cell = 8,
  ) {
    let minX = -mapHalf;
    let minZ = -mapHalf;
    let maxX = mapHalf;
    let maxZ = mapHalf;
    for (const collider of colliders) {
      const { x1, z1, x2, z2 } = colliderBounds(collider);
      minX = Math.min(minX, x1);
      minZ = Math.min(minZ, z1);
      maxX = Math.max(maxX, x2);
      maxZ = Math.max(maxZ, z2);
    }
    this.minX = minX;
    this.minZ = minZ;
    this.cols = Math.max(1, Math.floor((maxX - minX) / cell) + 1);
    this.rows = Math.max(1, Math.floor((maxZ - minZ) / cell) + 1);
    this.cells = Array.from({ length: this.cols * this.rows }, () => []);
    for (const collider of colliders) this.add(collider);
  }

  /** Column of a place; places outside belong to the border cells. */
  col(x: number): number {
    return Math.min(Math.max(Math.floor((x - this.minX) / this.cell), 0), this.cols - 1);
  }

  row(z: number): number {
    return Math.min(Math.max(Math.floor((z - this.minZ) / this.cell), 0), this.rows - 1);
  }

  at(col: number, row: number): Collider[] {
    return this.cells[row * this.cols + col]!;
  }

  add(collider: Collider): void {
    const { x1, z1, x2, z2 } = colliderBounds(collider);
    const lastCol = this.col(x2);
    const lastRow = this.row(z2);
    for (let col = this.col(x1); col <= lastCol; col++) {
      for (let row = this.row(z1); row <= lastRow; row++) {
        const held = this.at(col, row);
        if (!held.includes(collider)) held.push(collider);
      }
    }
  }

  remove(collider: Collider): void {
    const { x1, z1, x2, z2 } = colliderBounds(collider);
    const lastCol = this.col(x2);
    const lastRow = this.row(z2);
    for (let col = this.col(x1); col <= lastCol; col++) {
      for (let row = this.row(z1); row <= lastRow; row++) {
        const held = this.at(col, row);
        const index = held.indexOf(collider);
        if (index >= 0) held.splice(index, 1);
      }
    }
  }
}

function colliderBounds(collider: Collider): Rect {
  if (collider.kind === "box") return collider;
  const { x, z, r } = collider;
  return { x1: x - r, z1: z - r, x2: x + r, z2: z + r };
}
