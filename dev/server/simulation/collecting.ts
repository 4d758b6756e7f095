import type { ItemInstance } from "#shared/protocol/items";
import { announceFind } from "../room/announcing";
import { type Answer, done, refused } from "../room/answers";
import type { Player } from "../room/player";
import { putIntoBag } from "../store/bag";
import { companionsOf } from "./companions";
import type { Drop } from "./loot";

export function mayTake(player: Player, { state }: Drop): boolean {
  const shared = state.sharedWith.split(",").includes(player.id);
  return state.ownerId === player.id || shared || Date.now() >= state.lockUntil;
}

export function take(player: Player, drop: Drop): Answer {
  const { item, state } = drop;
  if (item) return takeItem(player, drop, item);
  player.room.removeDrop(drop);
  return done({ gold: shareGold(player, state.gold) });
}

function takeItem(player: Player, drop: Drop, item: ItemInstance): Answer {
  if (!putIntoBag(player.character, item)) return refused("Çantan dolu");
  player.room.removeDrop(drop);
  announceFind(player, item);
  return done();
}

/** Everybody close by gets the same; what cannot be divided stays with the finder. Answers the finder's part. */
function shareGold(player: Player, gold: number): number {
  const companions = companionsOf(player);
  const share = Math.floor(gold / companions.length);
  for (const companion of companions) {
    if (companion === player || share === 0) continue;
    companion.character.gold += share;
    companion.answer("partyGold", done({ gold: share }));
  }
  const own = gold - share * (companions.length - 1);
  player.character.gold += own;
  return own;
}
