import type { BagSlot } from "#shared/protocol/items";
import { ITEMS } from "../content/items/catalogue";
import { when } from "../room/events";
import type { Player } from "../room/player";
import { deliver } from "./mail";

const EVERY_MS = 15_000;
const checkedAt = new WeakMap<Player, number>();

when("joined", dropExpired);
when("second", ({ players }, now) => {
  for (const player of players.values()) if (now - (checkedAt.get(player) ?? 0) >= EVERY_MS) dropExpired(player);
});

/** Things and pets that were given for some days go when those are over. */
function dropExpired(player: Player): void {
  const { bag, equipped, costumes, pets } = player.character;
  const now = Date.now();
  checkedAt.set(player, now);
  const lost: string[] = [];
  for (const places of [bag, equipped, costumes] as Record<string, BagSlot>[])
    for (const [place, item] of Object.entries(places)) {
      if (!item?.expiresAt || item.expiresAt > now) continue;
      places[place] = null;
      lost.push(ITEMS[item.itemId]?.name ?? item.itemId);
    }
  const gone = pets.list.filter(({ expiresAt }) => expiresAt !== undefined && expiresAt <= now);
  for (const pet of gone) {
    pets.list.splice(pets.list.indexOf(pet), 1);
    if (pets.active === pet.uid) pets.active = null;
    lost.push(pet.name);
    const gear = Object.values(pet.gear).filter((item) => item !== null);
    if (gear.length > 0) deliver(player, gear, `${pet.name} adlı petin eşyaları`);
  }
  if (lost.length === 0) return;
  player.refresh();
  player.send("progressNotice", { text: `Süresi doldu: ${lost.join(", ")}` });
}
