import { potionKind } from "#shared/items/potions";
import type { PotionKind } from "#shared/protocol/words";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { type Answer, done, refused } from "../room/answers";
import type { Player } from "../room/player";
import { takeFromBag } from "../store/bag";
import { hasRivals } from "./foes";

/** Bleeding halves what a health potion gives; fights between players allow less of it. */
export function drink(player: Player, itemId: string): Answer {
  const { state, character, effects } = player;
  const def = Object.hasOwn(ITEMS, itemId) ? ITEMS[itemId] : undefined;
  const kind = potionKind(def);
  if (!def || !kind) return refused("Bu içilecek bir şey değil");
  if (state.dead) return refused("Ölüyken iksir içilmez");
  if (def.levelReq > character.level) return refused(`Bu iksir için Sv. ${def.levelReq} olmalısın`);
  if (isCooling(player, kind)) return refused("İksir henüz hazır değil");
  const gainsHp = def.healHp && state.hp < state.maxHp;
  const gainsMp = def.healMp && state.mp < state.maxMp;
  if (!gainsHp && !gainsMp) return refused(kind === "hp" ? "Canın zaten dolu" : "Manan zaten dolu");
  if (!takeFromBag(character, itemId, 1)) return refused("İksirin kalmadı");

  const againstPlayers = hasRivals(player);
  const { maxHealPercent, pvpMaxHealPercent, pvpCooldownMs } = RULES.potionRules;
  const cooldownMs = againstPlayers ? pvpCooldownMs : RULES.potionCooldownMs;
  const most = (state.maxHp * (againstPlayers ? pvpMaxHealPercent : maxHealPercent)) / 100;
  const healed = Math.min(def.healHp ?? 0, most) * (effects.has("bleed") ? 0.5 : 1);
  state.hp = Math.min(state.maxHp, Math.round(state.hp + healed));
  state.mp = Math.min(state.maxMp, Math.round(state.mp + (def.healMp ?? 0)));
  player.readyAt.set(`potion:${kind}`, Date.now() + cooldownMs);
  if (healed > 0) player.room.tell("heal", { targetId: player.id, amount: Math.round(healed) });
  return done({ cooldownMs });
}

export function isCooling(player: Player, kind: PotionKind): boolean {
  return (player.readyAt.get(`potion:${kind}`) ?? 0) > Date.now();
}
