import { id, nothing, record } from "../checks";
import { happened } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import type { Account } from "../store/accounts";

const MOST = 200;

/** Hints that an account has closed. */
class Hints {
  readonly seen = new WeakMap<Account, Set<string>>();
}

/** The last thing that a page asks for when it enters a map. */
on("hintsView", nothing, (player) => {
  show(player);
  happened("arrived", player);
});

on("hintSeen", record({ id }), (player, request) => {
  const seen = seenBy(player);
  if (seen.size < MOST) seen.add(request.id);
  show(player);
});

on("hintsReset", nothing, (player) => {
  seenBy(player).clear();
  show(player);
});

function seenBy({ world, character }: Player): Set<string> {
  const { seen } = world.part(Hints);
  const own = seen.get(character.account) ?? new Set();
  seen.set(character.account, own);
  return own;
}

function show(player: Player): void {
  player.send("hints", { seen: [...seenBy(player)] });
}
