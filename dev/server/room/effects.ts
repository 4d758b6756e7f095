import type { Buffs } from "#shared/character/derived-stats";
import type { StatusKind } from "#shared/protocol/words";
import type { Character } from "../store/character";

interface Ailment {
  until: number;
  stacks: number;
}

const MOST_STACKS = 3;

/** What works on a player for a while: buffs by id, ailments by kind. */
export class Effects {
  private readonly ailments = new Map<StatusKind, Ailment>();
  stunnedUntil = 0;

  /** Buffs go along to the next map. */
  constructor(private readonly buffs: Character["buffs"]) {}

  addBuff(id: string, ms: number, stats: Buffs, now = Date.now()): void {
    this.buffs.set(id, { until: now + ms, stats });
  }

  /** Until the buff ends; 0 without it. */
  leftMs(id: string, now = Date.now()): number {
    return Math.max(0, (this.buffs.get(id)?.until ?? now) - now);
  }

  running(now = Date.now()): { id: string; ms: number }[] {
    return [...this.buffs].map(([id, { until }]) => ({ id, ms: until - now })).filter(({ ms }) => ms > 0);
  }

  /** Adds an ailment. If the player has it already, it lasts longer, and poison gets stronger. */
  addAilment(kind: StatusKind, ms: number, now = Date.now()): Readonly<Ailment> {
    const ailment = this.ailments.get(kind) ?? { until: 0, stacks: 0 };
    ailment.until = now + ms;
    ailment.stacks = kind === "poison" ? Math.min(MOST_STACKS, ailment.stacks + 1) : 1;
    this.ailments.set(kind, ailment);
    return ailment;
  }

  has(id: string): boolean {
    return this.buffs.has(id) || this.ailments.has(id as StatusKind);
  }

  ailment(kind: StatusKind): Readonly<Ailment> | undefined {
    return this.ailments.get(kind);
  }

  /** Death ends ailments; what was drunk keeps working. */
  clearAilments(): void {
    this.ailments.clear();
    this.stunnedUntil = 0;
  }

  /** Removes what has ended. Returns whether there was any. */
  expire(now: number): boolean {
    let ended = false;
    for (const effects of [this.buffs, this.ailments] as Map<string, { until: number }>[])
      for (const [id, { until }] of effects) if (until <= now) ended = effects.delete(id);
    return ended;
  }

  /** Sum of all buffs. */
  sum(): Buffs {
    const sums: Buffs = {};
    for (const { stats } of this.buffs.values())
      for (const [stat, value] of Object.entries(stats) as [keyof Buffs, number][])
        sums[stat] = (sums[stat] ?? 0) + value;
    return sums;
  }

  buffsText(): string {
    return [...this.buffs.keys()].join(",");
  }

  statusText(): string {
    return [...this.ailments].map(([kind, { stacks }]) => (stacks > 1 ? `${kind}:${stacks}` : kind)).join(",");
  }
}
