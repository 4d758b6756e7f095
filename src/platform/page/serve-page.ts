/**
 * The worker's counterpart of `startWorker`: calls `onOrder` for each message of the page. First it sends "ready",
 * because the page can't tell otherwise whether the worker's script has loaded.
 */
export function servePage<Order>(onOrder: (order: Order) => void): void {
  addEventListener("message", ({ data }: MessageEvent<Order>) => onOrder(data));
  postMessage("ready");
}
