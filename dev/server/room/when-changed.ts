import type { ServerTime } from "#shared/protocol/words";
import { when } from "./events";
import type { Player } from "./player";

/**
 * For what changes by itself: with midnight, a payment, the end of something lent. A client goes by what it heard last
 * and would not even ask for what it takes to be closed. So `tell` speaks as soon as `read` answers something else than
 * when the player joined.
 */
export function whenChanged(
  read: (player: Player, now: ServerTime) => string | number | boolean,
  tell: (player: Player) => void,
): void {
  const known = new WeakMap<Player, ReturnType<typeof read>>();
  when("joined", (player) => known.set(player, read(player, Date.now())));
  when("second", ({ players }, now) => {
    for (const player of players.values()) {
      const current = read(player, now);
      if (current === known.get(player)) continue;
      known.set(player, current);
      tell(player);
    }
  });
}
