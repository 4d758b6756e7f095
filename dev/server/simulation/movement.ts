import { PLAYER_RADIUS, sweepMove } from "../../../src/shared/collision/movement";
import type { Player } from "../room/player";
import { isInArena } from "./foes";

/** One step in the wanted direction. The client predicts the same one. */
export function movePlayer(player: Player, dt: number): void {
  const { state, direction, room } = player;
  if (state.dead || state.stunned || (direction.x === 0 && direction.z === 0)) return;
  const length = player.moveSpeed * dt;
  sweepMove(state, direction.x * length, direction.z * length, PLAYER_RADIUS, room.grid, state);
  state.inArena = isInArena(player);
}
