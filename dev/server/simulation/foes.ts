import { inRect } from "#shared/layout/zones";
import type { Point } from "#shared/protocol/words";
import type { Player } from "../room/player";
import type { Fighter } from "./damage";
import { facingDifference } from "./geometry";

/** Where players may fight each other, besides the arenas of the maps. */
type Permission = (a: Player, b: Player) => boolean;
const permissions: Permission[] = [bothInArena];

export function allowFight(permission: Permission): void {
  permissions.push(permission);
}

export function isFoe(player: Player, other: Fighter): boolean {
  return !other.state.dead && (other.kind === "monster" || isRival(player, other));
}

/** Whether the player fights others here, also while these lie dead. */
export function hasRivals(player: Player): boolean {
  return isInArena(player) || [...player.room.players.values()].some((other) => isRival(player, other));
}

function isRival(player: Player, other: Player): boolean {
  return other !== player && permissions.some((permission) => permission(player, other));
}

export interface Area extends Point {
  radius: number;
  /** Opening in degrees; all round when absent. */
  angleDeg?: number;
  facing?: number;
}

/** Whom the player can hit there, the nearest first. A foe counts from its edge on. */
export function foesIn(player: Player, area: Area): Fighter[] {
  const found: { foe: Fighter; gap: number }[] = [];
  const { room } = player;
  for (const group of [room.monsters, room.players] as Map<string, Fighter>[])
    for (const foe of group.values()) {
      if (!isFoe(player, foe)) continue;
      const dx = foe.state.x - area.x;
      const dz = foe.state.z - area.z;
      const gap = Math.hypot(dx, dz) - foe.radius;
      if (gap > area.radius) continue;
      const aside = Math.abs(facingDifference(Math.atan2(dz, dx), area.facing ?? 0));
      if (area.angleDeg && gap > 0.3 && aside > (area.angleDeg * Math.PI) / 360) continue;
      found.push({ foe, gap });
    }
  return found.sort((a, b) => a.gap - b.gap).map(({ foe }) => foe);
}

function bothInArena(a: Player, b: Player): boolean {
  return isInArena(a) && isInArena(b);
}

export function isInArena({ room, state }: Player): boolean {
  return room.info.zones.some((zone) => zone.kind === "arena" && inRect(zone, state.x, state.z, 0));
}
