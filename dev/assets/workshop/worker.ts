/** A helper process: makes the jobs that it is told, one after the other, and writes their files. */

import { mkdirSync, writeFileSync } from "node:fs";
import { setPriority } from "node:os";
import { dirname, join } from "node:path";
import { mulberry32 } from "#shared/random/rng";
import { ALL_JOBS } from "./all-jobs";

export interface Order {
  job: string;
  folder: string;
}

export type Answer = { job: string; files: string[] } | { job: string; error: string };

setPriority(10);
const jobs = new Map(ALL_JOBS.map((job) => [job.name, job]));

process.on("message", async ({ job, folder }: Order) => {
  let answer: Answer;
  // The sound encoder puts a random number into its files. Players would load every sound again that was only remade.
  Math.random = mulberry32(1);
  try {
    const files = await jobs.get(job)!.make(folder);
    for (const [path, bytes] of Object.entries(files)) {
      mkdirSync(dirname(join(folder, path)), { recursive: true });
      writeFileSync(join(folder, path), bytes);
    }
    answer = { job, files: Object.keys(files) };
  } catch (error) {
    answer = { job, error: error instanceof Error ? (error.stack ?? error.message) : String(error) };
  }
  process.send!(answer);
});
