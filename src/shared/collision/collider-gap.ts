/** How near the next obstacle is, while a layout still adds obstacles. */

import { type Collider, ColliderGrid } from "./collider-grid";
import { colliderDistance } from "./movement";

export class ColliderGap {
  private readonly grid: ColliderGrid;
  private known = 0;

  /** `colliders` may grow between two questions. */
  constructor(
    private readonly colliders: readonly Collider[],
    mapHalf: number,
  ) {
    this.grid = new ColliderGrid([], mapHalf);
  }

  /** Metres to the nearest collider, or more than `reach` when none is that near. */
  within(x: number, z: number, reach: number): number {
    const { grid, colliders } = this;
    while (this.known < colliders.length) grid.add(colliders[this.known++]!);
    let least = Infinity;
    for (let col = grid.col(x - reach); col <= grid.col(x + reach); col++) {
      for (let row = grid.row(z - reach); row <= grid.row(z + reach); row++) {
        for (const collider of grid.at(col, row)) least = Math.min(least, colliderDistance(collider, x, z));
      }
    }
    return least;
  }
}
