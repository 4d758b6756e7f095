/** Tells whether a job's files are still what its sources would make. */

import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Job } from "./job";

const IMPORT = /^(?:import|export)\s(?!type\b)[^;]*?from "([.#][^"]+)";/gm;

export class Fingerprints {
  private readonly texts = new Map<string, { text: string; imports: readonly string[] }>();

  constructor(private readonly root: string) {}

  /** Fingerprints of all jobs by name. A job that looks at the files of others must come after them in the list. */
  ofAll(jobs: readonly Job[]): Map<string, string> {
    const prints = new Map<string, string>();
    for (const job of jobs) {
      const before = (job.after ?? []).map((name) => prints.get(name)!);
      prints.set(job.name, this.of(before.length ? { ...job, recipe: [job.recipe, before] } : job));
    }
    return prints;
  }

  of({ sources, recipe }: Pick<Job, "sources" | "recipe">): string {
    const seen = new Set<string>();
    const open = sources.map((source) => join(this.root, source));
    for (let path = open.pop(); path; path = open.pop()) {
      if (seen.has(path)) continue;
      seen.add(path);
      open.push(...this.read(path).imports);
    }
    const hash = createHash("sha256");
    for (const path of [...seen].sort()) hash.update(this.read(path).text);
    hash.update(JSON.stringify(recipe, (_, value) => (typeof value === "function" ? String(value) : value)) ?? "");
    return hash.digest("base64url").slice(0, 16);
  }

  private read(path: string): { text: string; imports: readonly string[] } {
    let known = this.texts.get(path);
    if (!known) {
      const text = readFileSync(path, "utf8");
      const imports = [...text.matchAll(IMPORT)].map(([, to]) => {
        const target = to!.startsWith("#") ? join("src", to!.slice(1)) : join(dirname(path), to!);
        return /\.\w+$/.test(target) ? target : `${target}.ts`;
      });
      known = { text, imports };
      this.texts.set(path, known);
    }
    return known;
  }
}
