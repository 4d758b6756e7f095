import { BLOCKED_DAMAGE_SHARE, blockChance } from "#shared/character/battle-power";
import type { StatusKind } from "#shared/protocol/words";
import { POWER_DATA } from "../content/classes";
import { happened } from "../room/events";
import type { Player } from "../room/player";
import type { WorldRoom } from "../room/world-room";
import { killMonster, killPlayer } from "./death";
import { isFoe } from "./foes";
import type { Monster } from "./monster";

export type Fighter = Player | Monster;

export interface Blow {
  amount: number;
  crit?: boolean;
  skillId?: string;
  /** The status behind it, when it is damage over time. */
  dot?: StatusKind;
  blocked?: boolean;
  pierce?: boolean;
}

const MOST_MANA_SHIELD = 60;

const roll = (percent: number): boolean => Math.random() * 100 < percent;
const spread = (): number => 0.9 + Math.random() * 0.2;

/** What a player's hit would do: `multiplier` is the skill's, 1 for a basic attack. */
export function playerBlow(player: Player, target: Fighter, multiplier = 1, skillId?: string): Blow {
  const { stats } = player;
  const bonus = (id: string): number => (stats.bonus[id] ?? 0) / 100;
  const crit = roll(stats.critChance);
  const pierce = roll(stats.pierceChance);
  let amount = stats.attack * multiplier * spread() * (1 + bonus("avg_damage"));
  if (crit) amount *= POWER_DATA.critMultiplier + (stats.critDamagePct ?? 0) / 100;
  if (skillId) amount *= 1 + bonus("aoe_damage");

  if (target.kind === "monster") {
    amount *= 1 + bonus("att_vs_monster");
    if (target.def.kind === "boss") amount *= 1 + bonus("att_vs_boss");
    if (pierce) amount *= 1.25;
    return { amount, crit, pierce, skillId };
  }
  amount *= 1 + bonus(`att_vs_${target.character.cls}`);
  amount *= 1 - Math.min(0.6, (target.stats.bonus[`res_vs_${player.character.cls}`] ?? 0) / 100);
  return { ...defended(target, pierce ? amount * armour(target) : amount), crit, pierce, skillId };
}

export function monsterBlow({ strength }: Monster, target: Player, multiplier = 1): Blow {
  return defended(target, strength.attack * multiplier * spread());
}

/** Deals the damage of a blow and shows it to everybody. A blow from a duel or a war that is over does nothing. */
export function strike(room: WorldRoom, source: Fighter, target: Fighter, blow: Blow): void {
  const isGone = target.kind === "player" && target.leaving;
  if (target.state.dead || isGone || (source.kind === "player" && !isFoe(source, target))) return;
  const immune = target.kind === "monster" ? target.state.shielded : target.protected;
  const amount = immune ? 0 : Math.max(1, Math.round(blow.amount));
  room.tell("damage", {
    sourceId: source.id,
    targetId: target.id,
    ...blow,
    crit: blow.crit ?? false,
    amount,
    immune: immune || undefined,
  });
  if (immune) return;
  if (target.kind === "monster") hurtMonster(room, source, target, amount);
  else hurtPlayer(room, source, target, amount);
}

function hurtMonster(room: WorldRoom, source: Fighter, target: Monster, amount: number): void {
  if (source.kind === "player") {
    source.lastFightAt = Date.now();
    target.wounds.set(source, (target.wounds.get(source) ?? 0) + Math.min(amount, target.state.hp));
    target.target ??= source;
  }
  target.state.hp = Math.max(0, target.state.hp - amount);
  room.mind.provoke(target);
  if (target.state.hp === 0) killMonster(room, target);
}

function hurtPlayer(room: WorldRoom, source: Fighter, target: Player, amount: number): void {
  const { state, stats } = target;
  target.lastFightAt = Date.now();
  if (source.kind === "player") source.lastFightAt = target.lastFightAt;
  const shielded = Math.min(state.mp, (amount * Math.min(MOST_MANA_SHIELD, stats.manaShieldPct ?? 0)) / 100);
  state.mp = Math.max(0, Math.round(state.mp - shielded));
  state.hp = Math.max(0, Math.round(state.hp - (amount - shielded)));
  happened("hurt", target, source);
  if (state.hp === 0) killPlayer(room, target, source);
}

function defended(target: Player, amount: number): Blow {
  const { stats } = target;
  const blocked = roll(blockChance(stats.bonus.block_chance ?? 0));
  const taken = (amount / armour(target)) * (1 - (stats.damageReductionPct ?? 0) / 100);
  return { amount: blocked ? taken * BLOCKED_DAMAGE_SHARE : taken, blocked };
}

function armour({ stats, character }: Player): number {
  return 1 + (stats.defense * POWER_DATA.defenseFactor) / (10 + 5 * character.level);
}
