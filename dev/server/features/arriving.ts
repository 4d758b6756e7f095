/**
 * Whoever enters a map stands there while the page still loads it. Monsters leave such a newcomer alone until the first
 * step or blow, but not for ever: nobody may stand among them unseen.
 */

import { when } from "../room/events";
import type { Player } from "../room/player";

const LONGEST_SHELTER_MS = 60_000;

when("joined", (player) => {
  player.shelteredUntil = Date.now() + LONGEST_SHELTER_MS;
});
when("arrived", showBuffs);
when("arrived", (player) => player.hearMissed());
when("returned", showBuffs);
when("moved", (player) => {
  player.shelteredUntil = 0;
});
when("attacked", (player) => {
  player.shelteredUntil = 0;
});

function showBuffs(player: Player): void {
  for (const { id, ms } of player.effects.running())
    player.send("buff", { playerId: player.id, skillId: id, ms, level: player.character.skills[id] ?? 1 });
}
