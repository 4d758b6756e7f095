import { hasSpecialBonuses, rareTierOf } from "#shared/items/item-colors";
import type { ItemInstance } from "#shared/protocol/items";
import type { AnnounceKind, AnnounceMessage } from "#shared/protocol/social/announcements";
import { ITEMS } from "../content/items/catalogue";
import type { World } from "../store/world";
import type { Player } from "./player";

/** News for everybody in the game. */
export function announce(world: World, news: AnnounceMessage): void {
  for (const player of world.online.values()) player.send("announce", news);
}

const TIER_NEWS: Record<string, AnnounceKind> = { nadir: "rare", cok_nadir: "very_rare", mitik: "mitik" };

/** Tells everybody when it was something rare. */
export function announceFind({ world, character }: Player, { itemId, rarity }: ItemInstance): void {
  const def = ITEMS[itemId];
  const tier = rareTierOf(def);
  const kind = tier ? TIER_NEWS[tier] : hasSpecialBonuses(def) ? "special" : rarity === "legendary" && "legendary";
  if (!def || !kind) return;
  announce(world, { text: `${character.name} buldu: ${def.name}!`, kind, tier: tier === "mitik" ? "big" : "medium" });
}
