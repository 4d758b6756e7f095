/**
 * Loads files and decodes pictures in a worker, so that they don't block the page: a request takes the main thread as
 * long as parsing a small model, and flipping or scaling a picture takes even longer.
 */
import { startWorker } from "#platform/page/start-worker";
import { type FileTasks, type Order, runOrder } from "./file-tasks";

type Result<Task extends keyof FileTasks> = Awaited<ReturnType<FileTasks[Task]>>;

/** The worker is stopped after this idle time, because it occupies 9 MB. */
const IDLE_MS = 5000;

/** A picture of one pixel, for the test in `tryPictures`. */
const PIXEL = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

interface Waiting {
  order: Order;
  resolve(result: unknown): void;
  reject(failure: unknown): void;
}

const waiting = new Map<number, Waiting>();
let lastId = 0;
let worker: Worker | null | undefined;
/** The worker may be stopped: it no longer holds prefetched files. */
let mayEnd = false;
let idle: ReturnType<typeof setTimeout> | undefined;
let decodesHere: Promise<boolean> | undefined;

/**
 * Runs the task in the worker, or on the page if there is none. Fails with the message of the error, such as "HTTP
 * 404".
 */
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
 * Safari can't use a picture that was decoded in a worker as a texture, and a copy may show another picture. So this
 * tries one pixel first. If `isAccepted` returns false, all pictures are decoded on the page.
 */
export function tryPictures(isAccepted: (pixel: ImageBitmap) => boolean): void {
  const refused = fileTask("picture", PIXEL, { largest: 1 }).then((pixel) => !isAccepted(pixel));
  decodesHere = refused.catch(() => false);
}

/** Frees the prefetched files that are left: the world has loaded all it needs. */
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

/** Stops the worker. The next task starts a new one. */
function endThread(): void {
  if (!worker || waiting.size > 0) return;
  worker.terminate();
  worker = undefined;
}
