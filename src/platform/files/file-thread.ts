/**
 * Loads files and decodes pictures in a worker: a request costs the page's own thread as much as reading a small model,
 * and a picture that is turned over or made smaller costs it more.
 */
import { startWorker } from "#platform/page/start-worker";
import { type FileTasks, type Order, runOrder } from "./file-tasks";

type Result<Task extends keyof FileTasks> = Awaited<ReturnType<FileTasks[Task]>> | null;

/** Ms without anything to do, after which the worker ends: it takes 9 MB. */
const IDLE_MS = 5000;

const waiting = new Map<number, { order: Order; resolve: (result: never) => void }>();
let lastId = 0;
let worker: Worker | null | undefined;
/** Nothing lies in the worker that somebody may still want. */
let mayEnd = false;
let idle: ReturnType<typeof setTimeout> | undefined;

/** Null when it fails. */
export function fileTask<Task extends keyof FileTasks>(
  task: Task,
  ...args: Parameters<FileTasks[Task]>
): Promise<Result<Task>> {
  const order: Order = { id: ++lastId, task, args };
  if (worker === undefined) worker = startThread();
  if (!worker) return runOrder(order) as Promise<Result<Task>>;
  worker.postMessage(order);
  return new Promise((resolve) => void waiting.set(order.id, { order, resolve }));
}

/** Nobody wants the rest of what was fetched ahead. */
export function dropFetched(): void {
  mayEnd = true;
  void fileTask("dropFetched");
}

function startThread(): Worker | null {
  const started = startWorker(() => new Worker(new URL("./file-worker.ts", import.meta.url), { type: "module" }));
  if (!started) return null;
  started.onmessage = ({ data: { id, result } }) => {
    waiting.get(id)?.resolve(result as never);
    waiting.delete(id);
    clearTimeout(idle);
    if (mayEnd) idle = setTimeout(endThread, IDLE_MS);
  };
  started.onerror = () => {
    worker = null;
    for (const { order, resolve } of waiting.values()) void runOrder(order).then(resolve as never);
    waiting.clear();
  };
  return started;
}

/** The next order starts another. */
function endThread(): void {
  if (!worker || waiting.size > 0) return;
  worker.terminate();
  worker = undefined;
}
