import { id, record } from "../checks";
import { RULES } from "../content/rules";
import { refused } from "../room/answers";
import { on } from "../room/messages";
import { mayTake, take } from "../simulation/collecting";
import { distance } from "../simulation/geometry";

/** Metres of tolerance, because the client measures from where it shows the player. */
const LENIENCY = 1;

on("pickup", record({ dropId: id }), (player, { dropId }) => {
  const drop = player.room.drops.get(dropId);
  if (!drop || player.state.dead) return refused("");
  if (distance(drop.state, player.state) > RULES.pickupRange + LENIENCY) return refused("Daha yakına gel");
  if (!mayTake(player, drop)) return refused("Bu ganimet şimdilik başkasının");
  return take(player, drop);
});
