import type { EntityId } from "#shared/protocol/words";

/** The next one by distance, then id; null when nobody is in range. */
export function nextTargetId(
  candidates: readonly { id: EntityId; d: number }[],
  current: EntityId | null,
  range: number,
): EntityId | null {
  const near = candidates.filter(({ d }) => d <= range);
  near.sort((a, b) => a.d - b.d || (a.id < b.id ? -1 : 1));
  const next = near.findIndex(({ id }) => id === current) + 1;
  return near[next % near.length]?.id ?? null;
}
