import { FLAG_CODES } from "#shared/social/flags";
import { either, flag, oneOf, record } from "../checks";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";

const FLAG_REST_MS = 30 * 86_400_000;

on(
  "profileSet",
  either(
    record<{ flag: string }>({ flag: oneOf("", ...FLAG_CODES) }),
    record<{ sgHidden: boolean }>({ sgHidden: flag }),
  ),
  (player, request) => {
    const { character } = player;
    const now = Date.now();
    if ("sgHidden" in request) character.isHidden = request.sgHidden;
    else if (request.flag !== character.flag && now >= character.flagChangeAt) {
      character.flag = request.flag;
      character.flagChangeAt = now + FLAG_REST_MS;
      player.refresh();
    }
    show(player);
  },
);

when("joined", show);

function show(player: Player): void {
  const { flag: code, isHidden, flagChangeAt } = player.character;
  player.send("profile", { flag: code, sgHidden: isHidden, now: Date.now(), flagChangeAt });
}
