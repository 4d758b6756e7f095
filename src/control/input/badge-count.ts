/** Text of a small round badge; "" for 0. */
export function badgeCount(count: number): string {
  if (count <= 0) return "";
  return count > 9 ? "9+" : String(count);
}
