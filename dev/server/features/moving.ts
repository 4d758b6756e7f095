import { decimal, record } from "../checks";
import { happened } from "../room/events";
import { on } from "../room/messages";
import { movePlayer } from "../simulation/movement";

on("move", record({ dx: decimal(-2, 2), dz: decimal(-2, 2), facing: decimal(-10, 10) }), (player, move) => {
  const { direction, state } = player;
  movePlayer(player);
  const length = Math.max(1, Math.hypot(move.dx, move.dz));
  direction.x = move.dx / length;
  direction.z = move.dz / length;
  if (!state.dead && !state.stunned) state.facing = move.facing;
  if (direction.x !== 0 || direction.z !== 0) happened("moved", player);
});
