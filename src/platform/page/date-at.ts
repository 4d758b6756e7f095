/** What `Date.now()` said at a moment of the page clock, such as the arrival of a message that had to wait. */
export function dateAt(pageTime: number): number {
  return Date.now() - (performance.now() - pageTime);
}
