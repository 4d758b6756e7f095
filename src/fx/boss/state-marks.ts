import type { EntityId, Point } from "#shared/protocol/words";
import type { BossFxEntries, BossFxEntry } from "./boss-fx-entry";

export interface StateMarkPlan<S, M> {
  wanted(state: S): boolean;
  build(state: S, at: Readonly<Point>): M;
  /** @frame */
  place(mark: M, at: BossFxEntry<S>["avatar"], now: number, state: S): void;
  remove(mark: M): void;
}

/** Hangs a mark on every drawn body whose state asks for one, for exactly that long. */
export class StateMarks<S, M> {
  readonly marks = new Map<EntityId, M>();
  /** Marks since the player came. */
  built = 0;
  private now = 0;

  constructor(private readonly plan: StateMarkPlan<S, M>) {}

  /** @frame */
  update(now: number, entries: BossFxEntries<S>): void {
    const { marks } = this;
    this.now = now;
    entries.forEach(this.mark);
    if (marks.size === 0) return;
    for (const [id, mark] of marks) {
      const entry = entries.get(id);
      if (entry && this.isMarked(entry)) continue;
      this.plan.remove(mark);
      marks.delete(id);
    }
  }

  private isMarked({ state, avatar }: BossFxEntry<S>): boolean {
    return this.plan.wanted(state) && avatar.root.isEnabled();
  }

  private readonly mark = (entry: BossFxEntry<S>, id: EntityId): void => {
    if (!this.isMarked(entry)) return;
    const { marks, plan } = this;
    const { state, avatar } = entry;
    let mark = marks.get(id);
    if (!mark) {
      mark = plan.build(state, avatar);
      marks.set(id, mark);
      this.built++;
    }
    plan.place(mark, avatar, this.now, state);
  };
}
