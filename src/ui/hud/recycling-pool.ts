/** A fixed number of things in turn: when all are in use, the oldest one starts anew. */
export class RecyclingPool<T> {
  private readonly free: T[];
  readonly all: readonly T[];
  /** In use, oldest first. */
  readonly active: T[] = [];

  constructor(
    size: number,
    make: (index: number) => T,
    private readonly onRecycle?: (item: T) => void,
  ) {
    this.all = Array.from({ length: size }, (_, index) => make(index));
    this.free = this.all.toReversed();
  }

  acquire(): T {
    let item = this.free.pop();
    if (item === undefined) {
      item = this.active.shift()!;
      this.onRecycle?.(item);
    }
    this.active.push(item);
    return item;
  }

  release(item: T): void {
    this.releaseWhere((other) => other === item);
  }

  /** Frees those in use for which it answers true; the others keep their order. */
  releaseWhere(isDone: (item: T) => boolean): void {
    const { active } = this;
    let kept = 0;
    for (const item of active) {
      if (isDone(item)) this.free.push(item);
      else active[kept++] = item;
    }
    active.length = kept;
  }
}
