/** Items by the grid cell they stand in. Distances are tested for cells, never for single items. */
export class SpatialHashGrid<T> {
  private readonly cells = new Map<number, T[]>();
  private readonly where = new Map<T, number>();

  /** `cell`: metres a side. */
  constructor(readonly cell: number) {}

  get size(): number {
    return this.where.size;
  }

  has(item: T): boolean {
    return this.where.has(item);
  }

  add(item: T, x: number, z: number): void {
    this.remove(item);
    const key = cellKey(Math.floor(x / this.cell), Math.floor(z / this.cell));
    const items = this.cells.get(key);
    if (items) items.push(item);
    else this.cells.set(key, [item]);
    this.where.set(item, key);
  }

  remove(item: T): boolean {
    const key = this.where.get(item);
    if (key === undefined) return false;
    this.where.delete(item);
    const items = this.cells.get(key)!;
    items.splice(items.indexOf(item), 1);
    if (items.length === 0) this.cells.delete(key);
    return true;
  }

  /** Adds what stands in the cells within `r` metres of the point. */
  query(x: number, z: number, r: number, out: T[]): void {
    this.visit(x, z, r, (items) => out.push(...items));
  }

  /** Every cell within `r` metres of the point, with its column and row. */
  visit(x: number, z: number, r: number, fn: (items: readonly T[], column: number, row: number) => void): void {
    const { cell } = this;
    const lastColumn = Math.floor((x + r) / cell);
    const lastRow = Math.floor((z + r) / cell);
    for (let column = Math.floor((x - r) / cell); column <= lastColumn; column++) {
      const dx = x - Math.min(Math.max(x, column * cell), (column + 1) * cell);
      for (let row = Math.floor((z - r) / cell); row <= lastRow; row++) {
        const dz = z - Math.min(Math.max(z, row * cell), (row + 1) * cell);
        if (dx * dx + dz * dz > r * r) continue;
        const items = this.cells.get(cellKey(column, row));
        if (items) fn(items, column, row);
      }
    }
  }
}

/** Below 2^30: larger numbers are allocated on the heap, and a frame needs thousands. */
function cellKey(column: number, row: number): number {
  return (column + 16384) * 32768 + row + 16384;
}
