import type { SelfView } from "#shared/protocol/self-view";
import { xpToNext } from "../content/classes";
import { placeableSlots } from "../store/bag";
import { powerOf } from "../store/character-stats";
import { vipOf } from "../store/vip";
import type { Player } from "./player";

/** Gold for each row of the bag's third page. */
export const BAG_ROW_PRICES = [5_000, 15_000, 40_000, 100_000, 250_000];

export function selfView(player: Player): SelfView {
  const { character, stats, petPower } = player;
  const { account, level } = character;
  const vip = vipOf(account);
  return {
    name: character.name,
    cls: character.cls,
    level,
    xp: character.xp,
    xpToNext: xpToNext(level),
    gold: character.gold,
    premium: account.premium,
    vip,
    attrs: character.attrs,
    statPoints: character.statPoints,
    skillPoints: character.skillPoints,
    stats: { ...stats, moveSpeed: player.moveSpeed },
    power: powerOf(character),
    petPower,
    permanent: character.permanent,
    skills: character.skills,
    duel: character.duel,
    inventory: character.bag,
    bag: {
      placeable: placeableSlots(character),
      goldRows: character.goldRows,
      prices: BAG_ROW_PRICES,
      vip: vip.active,
    },
    equipped: character.equipped,
    costumes: character.costumes,
    pets: character.pets,
    mount: character.mount,
    quests: character.quests,
    research: character.research,
    sys: {
      now: Date.now(),
      ranks: character.ranks,
      readAt: character.readAt,
      recipes: character.recipes,
      miningXp: character.miningXp,
      memory: character.memory ? { mapId: character.memory.mapId } : undefined,
      memoryAt: character.memoryAt,
    },
  };
}
