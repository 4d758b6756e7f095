/** Converts a time of the page clock into `Date.now()` time, such as the arrival of a message that is handled later. */
export function dateAt(pageTime: number): number {
  return Date.now() - (performance.now() - pageTime);
}
