import type { ServerTime } from "#shared/protocol/words";
import { when } from "./events";
import type { Player } from "./player";

/**
 * For things that change by themselves: at midnight, by a payment, when something lent ends. The client relies on the
 * last message, and offers nothing that it believes to be closed. So `tell` is called whenever the result of `read`
 * changes.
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
