/**
 * Remembers which files each job has made, from which sources and with which checksums. The record lies beside them.
 */

import { createHash } from "node:crypto";
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

interface Stamp {
  print: string;
  /** Checksum of each file by its path. */
  files: Readonly<Record<string, string>>;
}

export const STAMPS = "made-from.json";

export class Stamps {
  private readonly stamps: Map<string, Stamp>;

  constructor(private readonly folder: string) {
    const path = join(folder, STAMPS);
    const saved = existsSync(path) ? (JSON.parse(readFileSync(path, "utf8")) as Record<string, Stamp>) : {};
    this.stamps = new Map(Object.entries(saved));
    // Older stamps have no checksums.
    for (const stamp of this.stamps.values()) if (Array.isArray(stamp.files)) stamp.files = this.sumsOf(stamp.files);
  }

  isFresh(job: string, print: string): boolean {
    const stamp = this.stamps.get(job);
    return stamp?.print === print && this.filesOf(job).every((file) => existsSync(join(this.folder, file)));
  }

  /** Files that somebody has put in the place of those made by jobs that would now make or remove them. */
  replaced(isFresh: (job: string) => boolean): string[] {
    return [...this.stamps].flatMap(([job, { files }]) => {
      const present = isFresh(job) ? {} : this.sumsOf(Object.keys(files));
      return Object.keys(present).filter((file) => present[file] && present[file] !== files[file]);
    });
  }

  set(job: string, print: string, files: readonly string[]): void {
    this.drop(job, new Set(files));
    this.stamps.set(job, { print, files: this.sumsOf(files) });
    this.save();
  }

  /** Removes the files of jobs that no longer exist. */
  keepOnly(jobs: ReadonlySet<string>): void {
    for (const job of [...this.stamps.keys()]) {
      if (jobs.has(job)) continue;
      this.drop(job, new Set());
      this.stamps.delete(job);
    }
    this.save();
  }

  private drop(job: string, kept: ReadonlySet<string>): void {
    const others = new Set([...this.stamps.keys()].flatMap((name) => (name === job ? [] : this.filesOf(name))));
    for (const file of this.filesOf(job))
      if (!kept.has(file) && !others.has(file)) rmSync(join(this.folder, file), { force: true });
  }

  private filesOf(job: string): string[] {
    return Object.keys(this.stamps.get(job)?.files ?? {});
  }

  /** Checksums by path; "" for a file that is gone. */
  private sumsOf(files: readonly string[]): Stamp["files"] {
    const sumOf = (file: string) => {
      const path = join(this.folder, file);
      return existsSync(path) ? createHash("sha256").update(readFileSync(path)).digest("base64url").slice(0, 16) : "";
    };
    return Object.fromEntries(files.map((file) => [file, sumOf(file)]));
  }

  private save(): void {
    const sorted = [...this.stamps].sort(([a], [b]) => (a < b ? -1 : 1));
    writeFileSync(join(this.folder, STAMPS), `${JSON.stringify(Object.fromEntries(sorted), null, 1)}\n`);
  }
}
