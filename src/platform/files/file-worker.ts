import { servePage } from "#platform/page/serve-page";
import { type Order, runOrder } from "./file-tasks";

servePage(async (order: Order) => {
  try {
    const result = await runOrder(order);
    postMessage({ id: order.id, result }, { transfer: handedOver(result) });
  } catch (failure) {
    postMessage({ id: order.id, failure: failure instanceof Error ? failure.message : String(failure) });
  }
});

/** All buffers and pictures in the result: they are transferred to the page, not copied. */
function handedOver(result: unknown): Transferable[] {
  if (result instanceof ArrayBuffer || result instanceof ImageBitmap) return [result];
  return typeof result === "object" && result !== null ? Object.values(result).flat().flatMap(handedOver) : [];
}
