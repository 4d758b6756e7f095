import { COSMETIC_SLOTS } from "#shared/character/cosmetics";
import { EQUIP_SLOTS } from "#shared/items/equip-slots";
import type { InspectView } from "#shared/protocol/social/inspect";
import { id, record } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { refused } from "../room/answers";
import { on } from "../room/messages";
import type { Character } from "../store/character";
import { powerOf } from "../store/character-stats";
import { Guilds } from "../store/guilds";
import type { World } from "../store/world";

on("inspect", record({ playerId: id }), (player, { playerId }) => {
  const other = player.room.players.get(playerId);
  if (!other) return refused("Oyuncu artık burada değil");
  player.send("inspect", inspected(playerId, other.character, player.world));
  return undefined;
});

/** What others may see of a character. `key` tells the client which question this answers. */
export function inspected(key: string, character: Character, world: World): InspectView {
  const { name, cls, level, flag, duel, equipped, costumes, isHidden } = character;
  const guild = world.part(Guilds).of(character.id)?.name;
  if (isHidden) return { playerId: key, name, cls, level, flag, guild, duel, hidden: true, items: [] };
  const nameOf = (itemId: string) => ITEMS[itemId]?.name ?? itemId;
  return {
    playerId: key,
    name,
    cls,
    level,
    flag,
    guild,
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
