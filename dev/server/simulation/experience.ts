import { HIGHEST_LEVEL, xpToNext } from "../content/classes";
import { RULES } from "../content/rules";
import { happened } from "../room/events";
import type { Player } from "../room/player";
import type { Character } from "../store/character";
import { Guilds, guildXpBonus } from "../store/guilds";
import { vipOf } from "../store/vip";
import { eventFactor } from "./happy-hours";

const STAT_POINTS = 3;
const SKILL_POINTS = 1;

/** From a kill: more with bonuses, VIP and events. */
export function gainXp(player: Player, xp: number): void {
  const { character, stats } = player;
  const bonus = Math.min(RULES.bonusCaps.xp ?? 0, stats.bonus.xp_bonus ?? 0);
  const vip = vipOf(character.account);
  const scroll = player.effects.has("xp_scroll") ? 2 : 1;
  const guild = player.world.part(Guilds).of(character.id);
  const percent = bonus + (vip.active ? vip.xpPercent : 0) + (guild ? guildXpBonus(guild) : 0);
  grantXp(player, Math.round(xp * scroll * (1 + percent / 100) * eventFactor("tecrube")));
}

/** From a quest or a task: just as much as promised. */
export function grantXp(player: Player, xp: number): void {
  const { character, state } = player;
  const from = character.level;
  character.xp += xp;
  while (character.level < HIGHEST_LEVEL && character.xp >= xpToNext(character.level)) {
    character.xp -= xpToNext(character.level);
    raiseLevel(character, character.level + 1);
  }
  if (character.level === HIGHEST_LEVEL) character.xp = 0;
  if (character.level > from) {
    player.refresh();
    if (!state.dead) {
      state.hp = state.maxHp;
      state.mp = state.maxMp;
    }
    happened("levelled", player, from);
  }
  player.changed();
}

/** With the points that the levels bring. */
export function raiseLevel(character: Character, level: number): void {
  const gained = level - character.level;
  character.level = level;
  character.statPoints += gained * STAT_POINTS;
  character.skillPoints += gained * SKILL_POINTS;
}
