/** Which piece of loot the interact key takes. */
import { groundDistance } from "#shared/ground-distance";
import type { DropState } from "#shared/protocol/room-state";
import type { EntityId, Point } from "#shared/protocol/words";

export type DropPoint = Readonly<Point & { id: string }>;

/** On equal distances the smaller id. */
export function nearestId(
  drops: Iterable<DropPoint>,
  position: Readonly<Point>,
  range: number,
  isWanted?: (id: string) => boolean,
): string | null {
  let best = range;
  let nearest: string | null = null;
  for (const { id, x, z } of drops) {
    const distance = groundDistance(x - position.x, z - position.z);
    if (distance > best || (distance === best && nearest !== null && id > nearest)) continue;
    if (isWanted && !isWanted(id)) continue;
    best = distance;
    nearest = id;
  }
  return nearest;
}

/** How long a drop is still kept for others; 0 when it may be taken. `now` is the clock of the day. */
export function lootLockSeconds(
  { ownerId, sharedWith, lockUntil }: Pick<DropState, "ownerId" | "sharedWith" | "lockUntil">,
  selfId: EntityId,
  now: number,
): number {
  if (!ownerId || ownerId === selfId || sharedWith.split(",").includes(selfId)) return 0;
  return Math.max(0, Math.ceil((lockUntil - now) / 1000));
}
