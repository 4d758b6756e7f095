import { RULES } from "../content/rules";
import { happened } from "../room/events";
import type { Player } from "../room/player";
import type { WorldRoom } from "../room/world-room";
import { companionsOf } from "./companions";
import type { Fighter } from "./damage";
import { gainXp } from "./experience";
import { dropLoot } from "./loot";
import type { Monster } from "./monster";

/** Bosses take longest to fall apart; the entry stays until they have. */
const CORPSE_MS = 5_500;
/** Whoever did less than this share of the damage gets no reward. */
const LEAST_SHARE = 0.05;

/** A feature can keep a player alive: a lost duel ends with one point of health left. */
type Rescue = (player: Player, killer: Fighter) => boolean;
const rescues: Rescue[] = [];

export function rescueWhen(rescue: Rescue): void {
  rescues.push(rescue);
}

export function killMonster(room: WorldRoom, monster: Monster): void {
  const { state, def, strength, wounds } = monster;
  state.dead = true;
  state.hp = 0;
  monster.target = null;
  room.mind.forget(monster);

  const all = [...wounds.values()].reduce((sum, amount) => sum + amount, 0);
  const earners = [...wounds]
    .filter(([player, amount]) => amount >= all * LEAST_SHARE && room.earners.includes(player))
    .sort(([, a], [, b]) => b - a)
    .map(([player]) => player);
  dropLoot(room, monster, earners);
  // In a dungeon everybody inside gets experience, as its keeper promises.
  for (const player of new Set(room.map.dungeon ? room.earners : earners.flatMap(companionsOf))) {
    if (room.givesRewards(player)) gainXp(player, worth(strength.xp, player.character.level, def.level));
    happened("killed", player, monster);
    happened("did", player, def.kind === "normal" ? "kill" : def.kind);
  }
  happened("fell", room, monster);
  room.after(CORPSE_MS, () => room.removeMonster(monster));
}

export function killPlayer(room: WorldRoom, player: Player, killer: Fighter): void {
  if (rescues.some((rescue) => rescue(player, killer))) return;
  const { state } = player;
  state.dead = true;
  player.attackHeld = false;
  player.direction.x = 0;
  player.direction.z = 0;
  player.effects.clearAilments();
  player.refresh();
  happened("died", player, killer);
  room.after(RULES.respawnSeconds * 1_000, () => {
    if (player.room === room && !player.leaving) room.revive(player);
  });
}

/** Monsters far below the own level teach little. */
function worth(xp: number, level: number, monsterLevel: number): number {
  const above = Math.max(0, level - monsterLevel - 5);
  return Math.max(1, Math.round(xp * Math.max(0.05, 1 - above * 0.12)));
}
