import type { EntityId } from "#shared/protocol/words";

/** The next target in the order of distance, then id; null if none is in range. */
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
