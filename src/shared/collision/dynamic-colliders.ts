/** Obstacles that come, go and move during play, by the id of what they belong to. */

import type { CircleCollider, ColliderGrid } from "./collider-grid";

export class DynamicColliders {
  private readonly byId = new Map<string, CircleCollider>();

  constructor(readonly grid: ColliderGrid) {}

  get size(): number {
    return this.byId.size;
  }

  /** False when the circle already stood there. */
  set(id: string, x: number, z: number, r: number): boolean {
    const old = this.byId.get(id);
    if (old) {
      if (old.x === x && old.z === z && old.r === r) return false;
      this.grid.remove(old);
    }
    const circle: CircleCollider = { kind: "circle", x, z, r };
    this.byId.set(id, circle);
    this.grid.add(circle);
    return true;
  }

  /** False when there was none. */
  clear(id: string): boolean {
    const circle = this.byId.get(id);
    if (!circle) return false;
    this.grid.remove(circle);
    return this.byId.delete(id);
  }

  has(id: string): boolean {
    return this.byId.has(id);
  }

  ids(): string[] {
    return [...this.byId.keys()];
  }
}
