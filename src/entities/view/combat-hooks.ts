/** Animates the bodies according to the messages about fights. */

import { type CastEvent, gameEvents } from "#control/game-events";
import { wrapAngle } from "#control/movement/angles";
import type { Avatar } from "#entities/avatar/avatar";
import type { MonsterQueries } from "#entities/monsters/monster-queries";
import type { Pose, WorldPoint } from "#fx/locate";
import type { WeaponTrails } from "#fx/weapon-trails";
import { attackHitDelayMs } from "#shared/character/cast-timing";
import { ownEntry } from "#shared/own-entry";
import type { CastMessage, DamageMessage } from "#shared/protocol/combat-messages";
import type { EntityId, Point } from "#shared/protocol/words";
import type { EntityContext, MonsterEntry, PlayerEntry } from "./entity-context";

/** A rider without a target strikes towards the nearest monster within this distance, metres. */
const NEAR_AIM = 6;
/** A monster faces the player whom it has hit for this long. */
const STRIKE_MS = 600;
const SHORTEST_SWING_MS = 250;
const MAX_SWINGS = 256;

const castEvent: CastEvent = { sourceId: "", skillId: null, castMs: 0, self: false };

export class CombatHooks {
  /** For other players: time of the last basic attack, and the interval between two of them. */
  private readonly swings = new Map<EntityId, { at: number; ms: number }>();
  private selfInterval = Number.POSITIVE_INFINITY;

  constructor(
    private readonly ctx: EntityContext,
    private readonly monsterQueries: MonsterQueries,
    private readonly trails: WeaponTrails,
  ) {}

  onDamage({ sourceId, targetId, skillId, dot }: DamageMessage, now: number): void {
    const target = this.entity(targetId);
    if (target && this.alive(targetId)) target.avatar.hit(now);
    if (dot) return; // damage over time has no attack to show
    const player = this.ctx.players.get(sourceId);
    if (player) {
      if (target && !skillId) player.avatar.riding.attack.flights.daggerLanded(target.avatar, now);
      return;
    }
    // The server sends no casts for monsters, so damage messages start their attack animations.
    const monster = this.ctx.monsters.get(sourceId);
    if (!monster || monster.state.dead || skillId) return;
    const { avatar } = monster;
    if (target) {
      monster.strikesAt = Math.atan2(target.avatar.z - avatar.z, target.avatar.x - avatar.x);
      monster.strikesUntil = now + STRIKE_MS;
    }
    avatar.attack(now);
  }

  onCast(message: CastMessage, now: number): void {
    const { sourceId, skillId, castMs = 0, dash, ride } = message;
    const self = sourceId === this.ctx.selfId;
    const caster = this.ctx.players.get(sourceId);
    if (!caster || caster.state.dead || (self && !dash && !ride)) return;
    const { avatar, state } = caster;
    const rideTarget = ride ? this.entity(ride.targetId)?.avatar : undefined;
    const swingMs = self || skillId ? 0 : this.remoteSwingMs(sourceId, state.cls, now);

    if (!self || dash) {
      if (skillId) {
        if (avatar.skill(skillId, now, castMs)) this.swingTrail(avatar, true, self, now);
      } else if (avatar.attack(now, swingMs, rideTarget ? relativeAimAngle(avatar, rideTarget) : null)) {
        this.swingTrail(avatar, false, self, now);
      }
      emitCast(sourceId, skillId ?? null, castMs, self);
    }
    if (ride && ride.flyMs > 0 && avatar.attackKind !== "mage" && rideTarget && avatar.riding.ridesToFight) {
      avatar.riding.attack.throwDagger(rideTarget, now, attackHitDelayMs(this.attackMs(sourceId)), ride.flyMs);
    }
  }

  // Animations of the own player start at the key press, not when the server's message arrives.

  selfSwing(now: number, intervalMs: number): void {
    const self = this.ctx.players.get(this.ctx.selfId);
    if (!self) return;
    this.selfInterval = intervalMs;
    const { avatar } = self;
    if (avatar.attack(now, intervalMs, avatar.mounted ? this.nearAim(avatar) : null)) {
      this.swingTrail(avatar, false, true, now);
    }
    if (!self.state.dead) emitCast(self.id, null, 0, true);
  }

  selfSkill(skillId: string, now: number, castMs: number): void {
    const self = this.ctx.players.get(this.ctx.selfId);
    if (!self) return;
    if (self.avatar.skill(skillId, now, castMs)) this.swingTrail(self.avatar, true, true, now);
    emitCast(self.id, skillId, castMs, true);
  }

  endSelfSkill(skillId: string, now: number): void {
    this.ctx.players.get(this.ctx.selfId)?.avatar.clips.endSkill(now);
    gameEvents.emit("castRefused", { skillId });
  }

  bossCast(bossId: EntityId, now: number, ms: number): void {
    const boss = this.ctx.monsters.get(bossId);
    if (boss && !boss.state.dead) boss.avatar.skill(null, now, Math.max(0, ms));
  }

  /** Returns the name of the clip that plays; null if the player can't play it now. */
  emote(playerId: EntityId, clips: readonly string[], loop: boolean): string | null {
    return this.ctx.players.get(playerId)?.avatar.clips.emote(clips, loop, performance.now()) ?? null;
  }

  // Positions of players and monsters. False if the id isn't in view.

  /** @frame Writes a point near the head. `y`: metres above the ground. */
  anchor(id: EntityId, out: WorldPoint): boolean {
    const avatar = this.entity(id)?.avatar;
    if (!avatar) return false;
    out.x = avatar.x;
    out.y = 0.9 * avatar.height;
    out.z = avatar.z;
    return true;
  }

  /** @frame */
  pose(id: EntityId, out: Pose): boolean {
    const avatar = this.entity(id)?.avatar;
    if (!avatar) return false;
    out.x = avatar.x;
    out.z = avatar.z;
    out.facing = avatar.facing;
    return true;
  }

  /** Ms between two basic attacks of a player; infinite if unknown. */
  attackMs(id: EntityId): number {
    return id === this.ctx.selfId ? this.selfInterval : this.swings.get(id)?.ms || Number.POSITIVE_INFINITY;
  }

  alive(id: EntityId): boolean {
    const state = this.entity(id)?.state;
    return state !== undefined && !state.dead && state.hp > 0;
  }

  flash(id: EntityId, on: boolean): void {
    this.entity(id)?.avatar.setFlash(on, performance.now());
  }

  private entity(id: EntityId): PlayerEntry | MonsterEntry | undefined {
    return this.ctx.players.get(id) ?? this.ctx.monsters.get(id);
  }

  /**
   * The server doesn't send the attack speed of other players, so it is measured from the time between their attacks.
   */
  private remoteSwingMs(id: EntityId, cls: string, now: number): number {
    const interval = ownEntry(this.ctx.map.classes, cls)?.attackIntervalMs ?? 0;
    const since = now - (this.swings.get(id)?.at ?? Number.NEGATIVE_INFINITY);
    const ms = interval <= 0 ? 0 : Math.min(interval, Math.max(SHORTEST_SWING_MS, since));
    if (this.swings.size > MAX_SWINGS) this.swings.clear();
    this.swings.set(id, { at: now, ms });
    return ms;
  }

  private nearAim(avatar: Avatar): number | null {
    let nearest: Avatar | null = null;
    let gap = NEAR_AIM;
    for (const monster of this.ctx.monsters.values()) {
      if (monster.state.dead) continue;
      const { x, z } = monster.avatar;
      const distance = Math.hypot(x - avatar.x, z - avatar.z) - this.monsterQueries.bodyRadius(monster.state);
      if (distance >= gap) continue;
      nearest = monster.avatar;
      gap = distance;
    }
    return nearest && relativeAimAngle(avatar, nearest);
  }

  private swingTrail(avatar: Avatar, skill: boolean, own: boolean, now: number): void {
    if (avatar.attackKind !== "warrior" && avatar.attackKind !== "assassin") return;
    const style = skill ? "skill" : avatar.mounted ? "ride" : "basic";
    this.trails.swing(avatar.root, avatar.trailBlades(), avatar.attackKind, style, avatar.swingMs(now), own);
  }
}

/** Angle from the facing to the target, positive to the right. */
function relativeAimAngle(from: Readonly<Pose>, to: Readonly<Point>): number {
  return -wrapAngle(Math.atan2(to.z - from.z, to.x - from.x) - from.facing);
}

function emitCast(sourceId: EntityId, skillId: string | null, castMs: number, self: boolean): void {
  castEvent.sourceId = sourceId;
  castEvent.skillId = skillId;
  castEvent.castMs = castMs;
  castEvent.self = self;
  gameEvents.emit("cast", castEvent);
}
