/**
 * The cells that a path search still has to visit, least cost first. Which of two equal cells comes first decides
 * which of two equally long ways a character takes.
 */
export class OpenList {
  private readonly priorities: number[] = [];
  private readonly cells: number[] = [];

  get isEmpty(): boolean {
    return this.cells.length === 0;
  }

  push(priority: number, cell: number): void {
    let at = this.cells.length;
    while (at > 0) {
      const parent = (at - 1) >> 1;
      if (this.priorities[parent]! <= priority) break;
      this.put(at, this.priorities[parent]!, this.cells[parent]!);
      at = parent;
    }
    this.put(at, priority, cell);
  }

  /** Call only while there is one. */
  pop(): number {
    const first = this.cells[0]!;
    const priority = this.priorities.pop()!;
    const cell = this.cells.pop()!;
    const count = this.cells.length;
    if (count === 0) return first;
    let at = 0;
    for (;;) {
      let child = 2 * at + 1;
      if (child >= count) break;
      if (child + 1 < count && this.priorities[child + 1]! < this.priorities[child]!) child++;
      if (this.priorities[child]! >= priority) break;
      this.put(at, this.priorities[child]!, this.cells[child]!);
      at = child;
    }
    this.put(at, priority, cell);
    return first;
  }

  private put(at: number, priority: number, cell: number): void {
    this.priorities[at] = priority;
    this.cells[at] = cell;
  }
}
