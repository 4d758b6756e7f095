import type { DropState } from "#shared/protocol/room-state";
import type { EntityId } from "#shared/protocol/words";

/** How long a drop is still kept for others; 0 when it may be taken. `now` is in ms since 1970. */
export function lootLockSeconds(
  { ownerId, sharedWith, lockUntil }: Pick<DropState, "ownerId" | "sharedWith" | "lockUntil">,
  playerId: EntityId,
  now: number,
): number {
  if (!ownerId || ownerId === playerId || sharedWith.split(",").includes(playerId)) return 0;
  return Math.max(0, Math.ceil((lockUntil - now) / 1000));
}
