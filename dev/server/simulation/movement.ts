import { PLAYER_RADIUS, sweepMove } from "#shared/collision/movement";
import type { Player } from "../room/player";
import { isInArena } from "./foes";

/** Longest time in ms that a step may cover, also when the server was busy for longer. */
const LONGEST_STEP = 250;

/**
 * The way since the last call, in the wanted direction; the client predicts the same one. Call it before the direction
 * changes, too: counted from tick to tick, a step would be up to 30 cm longer or shorter than the key was held.
 */
export function movePlayer(player: Player): void {
  const { state, direction, room } = player;
  const now = performance.now();
  const dt = Math.min(LONGEST_STEP, now - player.movedAt) / 1000;
  player.movedAt = now;
  state.inArena = isInArena(player); // also of those who appear there and have not moved yet
  if (state.dead || state.stunned || (direction.x === 0 && direction.z === 0)) return;
  const length = player.moveSpeed * dt;
  sweepMove(state, direction.x * length, direction.z * length, PLAYER_RADIUS, room.grid, state);
}
