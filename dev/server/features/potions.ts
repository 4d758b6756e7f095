import { pickPotion, potionKind } from "../../../src/shared/items/potions";
import type { PotionKind } from "../../../src/shared/protocol/words";
import type { AutoPotionSettings } from "../../../src/shared/protocol/world/auto-potion";
import { type Check, id, record, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { RULES } from "../content/rules";
import { type Answer, done, refused } from "../room/answers";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { isInArena } from "../simulation/foes";
import { takeFromBag } from "../store/bag";
import type { Character } from "../store/character";

const MOST_PERCENT = 90;
const OFF: AutoPotionSettings = { hpPct: 0, mpPct: 0, hpItem: null, mpItem: null };

class AutoPotions {
  readonly settings = new WeakMap<Character, AutoPotionSettings>();
}

const itemOrNone: Check<string | null> = (value) => (value === null ? null : id(value));
const percent = whole(0, MOST_PERCENT);

on("usePotion", record({ itemId: id }), (player, { itemId }) => drink(player, itemId));

on(
  "autoPotion",
  record({
    settings: record<AutoPotionSettings>({ hpPct: percent, mpPct: percent, hpItem: itemOrNone, mpItem: itemOrNone }),
  }),
  (player, { settings }) => {
    player.world.part(AutoPotions).settings.set(player.character, settings);
    player.send("autoPotion", { settings, maxPct: MOST_PERCENT });
  },
);

when("joined", (player) => player.send("autoPotion", { settings: settingsOf(player), maxPct: MOST_PERCENT }));

when("tick", (room) => {
  for (const player of room.players.values()) drinkWhenLow(player);
});

function drinkWhenLow(player: Player): void {
  const { state, character } = player;
  if (state.dead) return;
  const settings = settingsOf(player);
  const low: [PotionKind, boolean, string | null][] = [
    ["hp", state.hp * 100 < state.maxHp * settings.hpPct, settings.hpItem],
    ["mp", state.mp * 100 < state.maxMp * settings.mpPct, settings.mpItem],
  ];
  for (const [kind, isLow, preferred] of low) {
    if (!isLow || isCooling(player, kind)) continue;
    const itemId = pickPotion(character.bag, ITEMS, kind, character.level, preferred);
    const answer = itemId ? drink(player, itemId) : null;
    if (!answer?.ok) continue;
    player.changed();
    player.send("autoPotion", { settings, maxPct: MOST_PERCENT, drank: kind, cooldownMs: answer.cooldownMs });
  }
}

/** Bleeding halves what a health potion gives; fights between players allow less of it. */
export function drink(player: Player, itemId: string): Answer {
  const { state, character, effects } = player;
  const def = Object.hasOwn(ITEMS, itemId) ? ITEMS[itemId] : undefined;
  const kind = potionKind(def);
  if (!def || !kind) return refused("Bu içilecek bir şey değil");
  if (state.dead) return refused("Ölüyken iksir içilmez");
  if (def.levelReq > character.level) return refused(`Bu iksir için Sv. ${def.levelReq} olmalısın`);
  if (isCooling(player, kind)) return refused("İksir henüz hazır değil");
  if (!takeFromBag(character, itemId, 1)) return refused("İksirin kalmadı");

  const againstPlayers = isInArena(player);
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

function isCooling(player: Player, kind: PotionKind): boolean {
  return (player.readyAt.get(`potion:${kind}`) ?? 0) > Date.now();
}

function settingsOf({ world, character }: Player): AutoPotionSettings {
  return world.part(AutoPotions).settings.get(character) ?? OFF;
}
