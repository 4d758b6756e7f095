/** Calls the handlers in order until one returns true. */
export function firstHandled(handlers: readonly (() => boolean)[]): boolean {
  return handlers.some((handler) => handler());
}
