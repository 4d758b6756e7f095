/** Stops at the first handler that answers true. */
export function firstHandled(handlers: readonly (() => boolean)[]): boolean {
  return handlers.some((handler) => handler());
}
