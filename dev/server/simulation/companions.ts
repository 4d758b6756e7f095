import type { Player } from "../room/player";
import { Parties } from "../store/parties";
import { distance } from "./geometry";

const SHARE_RANGE = 45;

/** The player, who may be away for a moment, and the party members close by, who share what is earned. */
export function companionsOf(player: Player): Player[] {
  const { room, world, character } = player;
  const members = world.part(Parties).of(character.id)?.members ?? [character.id];
  return members
    .map((id) => (id === character.id ? player : world.online.get(id)))
    .filter((member) => member !== undefined)
    .filter((member) => member.room === room && distance(member.state, player.state) <= SHARE_RANGE);
}
