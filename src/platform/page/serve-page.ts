/**
 * A worker's side of `startWorker`: hears each order of the page. The page waits for a first word, since a script that
 * never comes says nothing.
 */
export function servePage<Order>(onOrder: (order: Order) => void): void {
  addEventListener("message", ({ data }: MessageEvent<Order>) => onOrder(data));
  postMessage("ready");
}
