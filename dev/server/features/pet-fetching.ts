import { when } from "../room/events";
import type { Player } from "../room/player";
import { mayTake, take } from "../simulation/collecting";
import { distance } from "../simulation/geometry";

const FETCH_RANGE = 5;
const RUN_MS = 700;

/** Every second a summoned pet runs for one pile of gold that its owner may take. */
when("second", (room) => {
  for (const player of room.players.values())
    if (player.character.pets.active && !player.state.dead && !player.state.mounted) fetchGold(player);
});

function fetchGold(player: Player): void {
  const { room, state } = player;
  for (const drop of room.drops.values()) {
    if (drop.item || distance(drop.state, state) > FETCH_RANGE || !mayTake(player, drop)) continue;
    const { x, z } = drop.state;
    room.tell("pet", { playerId: player.id, x, z });
    room.after(RUN_MS, () => {
      if (room.drops.has(drop.id) && !player.leaving) player.answer("pickup", take(player, drop));
    });
    return;
  }
}
