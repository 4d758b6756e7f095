/** Titles that come with the level; the rows stand by rising level. */

export function levelTitle<T extends { minLevel: number }>(titles: readonly T[], level: number): T | null {
  let reached: T | null = null;
  for (const title of titles) {
    if (title.minLevel > level) break;
    reached = title;
  }
  return reached;
}

/** The title that a rise in level brought, if any. */
export function newLevelTitle<T extends { minLevel: number }>(
  titles: readonly T[],
  oldLevel: number,
  newLevel: number,
): T | null {
  if (newLevel <= oldLevel) return null;
  const title = levelTitle(titles, newLevel);
  return title === levelTitle(titles, oldLevel) ? null : title;
}
