/**
 * While the smith or a chest keeps the player in suspense, the own health and mana bars keep their old maximum: a
 * higher one would give the outcome away.
 */
import type { SelfView } from "#shared/protocol/self-view";

export interface Vitals {
  hp: number;
  maxHp: number;
  mp: number;
  maxMp: number;
}

export class SelfVitalsFreeze {
  private latest: SelfView | null = null;
  private frozen = false;
  private frozenMax: { maxHp: number; maxMp: number } | null = null;

  get active(): boolean {
    return this.frozen;
  }

  /** Returns the view to show; null while frozen. */
  receive(view: SelfView): SelfView | null {
    this.latest = view;
    return this.frozen ? null : view;
  }

  freeze(max: { maxHp: number; maxMp: number } | null): void {
    this.frozen = true;
    this.frozenMax = max;
  }

  /** Returns the view that arrived last; null if nothing was frozen. */
  release(): SelfView | null {
    if (!this.frozen) return null;
    this.frozen = false;
    this.frozenMax = null;
    return this.latest;
  }

  /** Writes the values to show into `out`. */
  bars<V extends Vitals>(hp: number, maxHp: number, mp: number, maxMp: number, out: V): V {
    out.maxHp = this.frozenMax?.maxHp ?? maxHp;
    out.maxMp = this.frozenMax?.maxMp ?? maxMp;
    out.hp = Math.min(hp, out.maxHp);
    out.mp = Math.min(mp, out.maxMp);
    return out;
  }
}
