/** A worker pool: deals jobs out to helper processes and hears from each as it gets done. */

import { type ChildProcess, fork } from "node:child_process";
import { availableParallelism } from "node:os";
import type { Answer, Order } from "./worker";

export async function runJobs(jobs: readonly string[], folder: string, done: (answer: Answer) => void): Promise<void> {
  const queue = [...jobs];
  const hands = Math.min(queue.length, Number(process.env.ASSET_PROCESSES) || availableParallelism());
  await Promise.all(Array.from({ length: hands }, () => workUntilEmpty(queue, folder, done)));
}

async function workUntilEmpty(queue: string[], folder: string, done: (answer: Answer) => void): Promise<void> {
  let helper: ChildProcess | undefined;
  for (let job = queue.shift(); job; job = queue.shift()) {
    helper ??= fork("dev/run.mjs", ["./dev/assets/workshop/worker.ts"]);
    const answer = await ask(helper, { job, folder });
    if ("error" in answer) {
      helper.kill();
      helper = undefined; // what is left of a failed job must not spoil the next one
    }
    done(answer);
  }
  helper?.disconnect();
}

function ask(helper: ChildProcess, order: Order): Promise<Answer> {
  return new Promise((resolve) => {
    const finish = (answer: Answer) => {
      helper.off("message", finish);
      helper.off("exit", died);
      resolve(answer);
    };
    const died = (code: number | null) => finish({ job: order.job, error: `The process ended with code ${code}.` });
    helper.on("message", finish);
    helper.on("exit", died);
    helper.send(order);
  });
}
