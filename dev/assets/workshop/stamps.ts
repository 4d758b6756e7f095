/** Remembers, beside the files, from which sources each job last made which of them. */

import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

export interface Stamp {
  print: string;
  files: readonly string[];
}

export const STAMPS = "made-from.json";

export class Stamps {
  private readonly stamps: Map<string, Stamp>;

  constructor(private readonly folder: string) {
    const path = join(folder, STAMPS);
    const saved = existsSync(path) ? (JSON.parse(readFileSync(path, "utf8")) as Record<string, Stamp>) : {};
    this.stamps = new Map(Object.entries(saved));
  }

  isFresh(job: string, print: string): boolean {
    const stamp = this.stamps.get(job);
    return stamp?.print === print && stamp.files.every((file) => existsSync(join(this.folder, file)));
  }

  set(job: string, stamp: Stamp): void {
    this.drop(job, new Set(stamp.files));
    this.stamps.set(job, stamp);
    this.save();
  }

  /** Removes what jobs have left that exist no more. */
  keepOnly(jobs: ReadonlySet<string>): void {
    for (const job of [...this.stamps.keys()]) {
      if (jobs.has(job)) continue;
      this.drop(job, new Set());
      this.stamps.delete(job);
    }
    this.save();
  }

  private drop(job: string, kept: ReadonlySet<string>): void {
    const others = new Set([...this.stamps].flatMap(([name, { files }]) => (name === job ? [] : files)));
    for (const file of this.stamps.get(job)?.files ?? [])
      if (!kept.has(file) && !others.has(file)) rmSync(join(this.folder, file), { force: true });
  }

  private save(): void {
    const sorted = [...this.stamps].sort(([a], [b]) => (a < b ? -1 : 1));
    writeFileSync(join(this.folder, STAMPS), `${JSON.stringify(Object.fromEntries(sorted), null, 1)}\n`);
  }
}
