import { COSMETIC_SLOTS } from "../../../src/shared/character/cosmetics";
import { EQUIP_SLOTS } from "../../../src/shared/items/equip-slots";
import type { InspectView } from "../../../src/shared/protocol/social/inspect";
import { id, record } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { refused } from "../room/answers";
import { on } from "../room/messages";
import type { Character } from "../store/character";
import { powerOf } from "../store/character-stats";

on("inspect", record({ playerId: id }), (player, { playerId }) => {
  const other = player.room.players.get(playerId);
  if (!other) return refused("Oyuncu artık burada değil");
  player.send("inspect", inspected(playerId, other.character));
  return undefined;
});

/** What others may see of a character. `key` tells the client which question this answers. */
export function inspected(key: string, character: Character): InspectView {
  const { name, cls, level, flag, duel, equipped, costumes } = character;
  const nameOf = (itemId: string) => ITEMS[itemId]?.name ?? itemId;
  return {
    playerId: key,
    name,
    cls,
    level,
    flag,
    duel,
    hidden: false,
    power: powerOf(character),
    costumes: COSMETIC_SLOTS.flatMap((slot) => {
      const worn = costumes[slot];
      return worn ? [{ slot, name: nameOf(worn.itemId) }] : [];
    }),
    items: EQUIP_SLOTS.flatMap((slot) => {
      const worn = equipped[slot];
      return worn ? [{ ...worn, slot, name: nameOf(worn.itemId) }] : [];
    }),
  };
}
