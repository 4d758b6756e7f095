import { randomUUID } from "node:crypto";
import type { Character } from "./character";

/** A group on its way into a dungeon. Rooms open only for these. */
export interface DungeonRunPlan {
  dungeonId: string;
  minutes: number;
  cooldownMinutes: number;
  entryFee: number;
  /** Who has paid and is still on the way. */
  expected: Set<Character>;
}

export class DungeonRuns {
  private readonly plans = new Map<string, DungeonRunPlan>();
  /** Texts for players whose run ended while they were away, shown when they return. */
  readonly over = new WeakMap<Character, string>();
  private readonly restUntil = new WeakMap<Character, Map<string, number>>();

  plan(run: DungeonRunPlan): string {
    const id = randomUUID();
    this.plans.set(id, run);
    return id;
  }

  take(id: string): DungeonRunPlan | undefined {
    const run = this.plans.get(id);
    this.plans.delete(id);
    return run;
  }

  /** Whoever finished a dungeon has to wait before the next run. */
  rest(character: Character, dungeonId: string, minutes: number): void {
    const rests = this.restUntil.get(character) ?? new Map<string, number>();
    rests.set(dungeonId, Date.now() + minutes * 60_000);
    this.restUntil.set(character, rests);
  }

  restsUntil(character: Character, dungeonId: string): number {
    return this.restUntil.get(character)?.get(dungeonId) ?? 0;
  }
}
