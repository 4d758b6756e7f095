import { pickPotion } from "#shared/items/potions";
import type { PotionKind } from "#shared/protocol/words";
import type { AutoPotionSettings } from "#shared/protocol/world/auto-potion";
import { type Check, id, record, whole } from "../checks";
import { ITEMS } from "../content/items/catalogue";
import { when } from "../room/events";
import { on } from "../room/messages";
import type { Player } from "../room/player";
import { drink, isCooling } from "../simulation/drinking";
import type { Character } from "../store/character";

const MOST_PERCENT = 90;
const OFF: AutoPotionSettings = { hpPct: 0, mpPct: 0, hpItem: null, mpItem: null };

const chosen = new WeakMap<Character, AutoPotionSettings>();

const itemOrNone: Check<string | null> = (value) => (value === null ? null : id(value));
const percent = whole(0, MOST_PERCENT);

on("usePotion", record({ itemId: id }), (player, { itemId }) => drink(player, itemId));

on(
  "autoPotion",
  record({
    settings: record<AutoPotionSettings>({ hpPct: percent, mpPct: percent, hpItem: itemOrNone, mpItem: itemOrNone }),
  }),
  (player, { settings }) => {
    chosen.set(player.character, settings);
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

function settingsOf({ character }: Player): AutoPotionSettings {
  return chosen.get(character) ?? OFF;
}
