import type { Deed } from "../room/events";
import { dayOf, weekOf } from "./turkish-days";

export interface Task {
  id: string;
  period: "daily" | "weekly";
  deed: Deed;
  target: number;
}

interface Entry {
  /** Number of the day or week that it belongs to. */
  turn: number;
  progress: number;
  claimed: boolean;
}

/** How far somebody is with tasks that start anew every day or week. */
export class TaskLog {
  private readonly entries = new Map<string, Entry>();

  of({ id, period }: Pick<Task, "id" | "period">, now: number): Entry {
    const turn = period === "daily" ? dayOf(now) : weekOf(now);
    let entry = this.entries.get(id);
    if (entry?.turn !== turn) {
      entry = { turn, progress: 0, claimed: false };
      this.entries.set(id, entry);
    }
    return entry;
  }

  /** Counts the deed for every task that asks for it. Returns the tasks that are now finished. */
  count<T extends Task>(tasks: readonly T[], deed: Deed, now: number): T[] {
    return tasks.filter((task) => {
      const entry = this.of(task, now);
      if (task.deed !== deed || entry.progress >= task.target) return false;
      entry.progress += 1;
      return entry.progress === task.target;
    });
  }
}
