/**
 * Loads files and decodes pictures in a worker: a request costs the page's own thread as much as reading a small model,
 * and a picture that is turned over or made smaller costs it more.
 */
import { startWorker } from "#platform/page/start-worker";
import { type FileTasks, type Order, runOrder } from "./file-tasks";

type Result<Task extends keyof FileTasks> = Awaited<ReturnType<FileTasks[Task]>>;

/** Ms without anything to do, after which the worker ends: it takes 9 MB. */
const IDLE_MS = 5000;

/** The smallest picture. */
const PIXEL = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

interface Waiting {
  order: Order;
  resolve(result: unknown): void;
  reject(failure: unknown): void;
}

const waiting = new Map<number, Waiting>();
let lastId = 0;
let worker: Worker | null | undefined;
/** Nothing lies in the worker that somebody may still want. */
let mayEnd = false;
let idle: ReturnType<typeof setTimeout> | undefined;
let decodesHere: Promise<boolean> | undefined;

/** Fails with "HTTP 404" or whatever else went wrong. */
export async function fileTask<Task extends keyof FileTasks>(
  task: Task,
  ...args: Parameters<FileTasks[Task]>
): Promise<Result<Task>> {
  const order: Order = { id: ++lastId, task, args };
  const isPicture = task === "picture" || task === "model";
  if (isPicture && (await decodesHere)) return (await runOrder(order)) as Result<Task>;
  if (worker === undefined) worker = startThread();
  if (!worker) return (await runOrder(order)) as Result<Task>;
  worker.postMessage(order);
  return new Promise<unknown>((resolve, reject) => {
    waiting.set(order.id, { order, resolve, reject });
  }) as Promise<Result<Task>>;
}

/**
 * Safari's engine makes no texture of a picture that comes from a worker, and a copy of one may show another picture. So
 * one pixel is tried first; where it is refused, the page decodes by itself.
 */
export function tryPictures(isAccepted: (pixel: ImageBitmap) => boolean): void {
  const refused = fileTask("picture", PIXEL, { largest: 1 }).then((pixel) => !isAccepted(pixel));
  decodesHere = refused.catch(() => false);
}

/** Nobody wants the rest of what was fetched ahead. */
export function dropFetched(): void {
  mayEnd = true;
  void fileTask("dropFetched");
}

function startThread(): Worker | null {
  const started = startWorker(() => new Worker(new URL("./file-worker.ts", import.meta.url), { type: "module" }));
  if (!started) return null;
  started.onmessage = ({ data: { id, result, failure } }) => {
    if (failure === undefined) waiting.get(id)?.resolve(result);
    else waiting.get(id)?.reject(new Error(failure));
    waiting.delete(id);
    clearTimeout(idle);
    if (mayEnd) idle = setTimeout(endThread, IDLE_MS);
  };
  started.onerror = () => {
    worker = null;
    for (const { order, resolve, reject } of waiting.values()) runOrder(order).then(resolve, reject);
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
