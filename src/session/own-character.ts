/** Moves the own character by one frame: where the keys say, or after the server when it has the reins. */

import { RefusedWalk } from "#control/movement/refused-walk";
import { predictSelfMove, type SelfPlace, SNAP_DISTANCE } from "#control/movement/self-movement";
import { WalkedPath } from "#control/movement/walked-path";
import { WalkingPace } from "#control/movement/walking-pace";
import { syncStoneObstacles } from "#shared/collision/stone-obstacles";
import { groundDistance } from "#shared/ground-distance";
import { zoneAt } from "#shared/layout/zones";
import type { PlayerState } from "#shared/protocol/room-state";
import type { Point } from "#shared/protocol/words";
import type { RunningSession } from "./session-state";

/**
 * Seconds. Whoever walked before and after a frame that took long has walked all the while, for the server at least;
 * what has just begun counts less.
 */
const LONGEST_STEP = { walking: 0.4, other: 0.1 };
/** Share of the way to the server's position that closes in a second, while the server moves the character. */
const FOLLOW_SPEED = 14;
/** Metres a second that count as walking then. */
const WALKING_SPEED = 0.4;
/**
 * Ms. While anybody moves, news come twenty times a second. Without them either nothing moves or the line stalls, and
 * the last ones only tell where the character was: the server is asked which it is.
 */
const FRESH_NEWS_MS = 400;
/** Seconds of walking without any news: the line is dead, and each further step would be taken back. */
const LONGEST_BLIND_WALK = 3;

export interface OwnStep {
  moving: boolean;
  /** The camera and everybody else must not glide there. */
  jumped: boolean;
}

/** @frame What it returns; it answers with the same record each time. `passed`: seconds since the last one. */
export function ownCharacter(
  session: RunningSession,
): (me: PlayerState, now: number, passed: number) => Readonly<OwnStep> {
  const { map, grid, moves, obstacles } = session.world;
  const { movement, autoHunt, entities } = session.parts;
  const { monsters } = session.room.state;
  const { connection } = session;
  const isStone = (type: string) => map.monsters[type]?.kind === "stone";
  const place: SelfPlace = { position: { x: 0, z: 0 }, path: new WalkedPath(), grid };
  const pace = new WalkingPace();
  const refusal = new RefusedWalk((answered) => connection.ping(answered));
  const way = { x: 0, z: 0 };
  const step: OwnStep = { moving: false, jumped: false };
  let getsOn = false;
  let blindWalk = 0;
  let walkedAt = Number.NEGATIVE_INFINITY;

  return (me, now, passed) => {
    session.position ??= appear(session, me);
    const { position } = session;
    const stunned = me.stunned && !me.dead;
    if (me.dead !== session.lastDead || stunned !== session.lastStunned) moves.reset();
    session.lastDead = me.dead;
    session.lastStunned = stunned;
    syncStoneObstacles(obstacles, monsters, isStone);

    const { x, z } = position;
    const direction = movement.direction(now);
    const isSteered = direction.x !== 0 || direction.z !== 0;
    refusal.watch(now, isSteered && (getsOn || refusal.isRefused), me);
    const isWalking = isSteered && !refusal.isRefused;
    if (refusal.isRefused && step.moving) {
      place.path.clear(); // no news of these steps are on their way
      moves.reset(); // the server may not have heard of the key
    }
    const dt = Math.min(isWalking && step.moving ? LONGEST_STEP.walking : LONGEST_STEP.other, passed);
    const hasNews = now - connection.heardAt <= FRESH_NEWS_MS;
    if (hasNews) blindWalk = 0;
    if (isWalking) walkedAt = now;
    // The last news hold as long as they came after the last step.
    const isSettled = !isWalking && connection.heardAt > walkedAt + place.path.newsAge * 1000;
    if (!hasNews && !isSettled) connection.ping();
    // Without the server nobody gets anywhere: running on would end in a jump back.
    const isHeld = me.dead || connection.isDown || blindWalk > LONGEST_BLIND_WALK;
    const speed = isHeld ? 0 : (session.self?.stats.moveSpeed ?? 0);
    const hunts = autoHunt.on && !isWalking;
    const isLed = stunned || hunts;
    if (isLed) {
      followServer(position, (hunts && entities.selfPlace(now)) || me, dt);
    } else {
      if (!isWalking) pace.stop();
      const length = isWalking ? pace.step(speed, dt, place.path.newsAge) : 0;
      way.x = direction.x * length;
      way.z = direction.z * length;
      place.position = position;
      predictSelfMove(place, way, hasNews || isSettled ? me : null, now, dt);
    }
    const moved = groundDistance(position.x - x, position.z - z);
    getsOn = moved > WALKING_SPEED * dt;
    if (moved > 0) blindWalk += dt;
    step.jumped = moved > SNAP_DISTANCE;
    if (step.jumped) moves.reset();
    movement.send(now, direction);
    step.moving = isLed ? getsOn : !isHeld && isWalking;
    session.zone = zoneAt(map.zones, position.x, position.z);
    return step;
  };
}

function appear(session: RunningSession, me: PlayerState): Point {
  session.facing = me.facing;
  session.world.camera.follow(me.x, me.z, 0, true);
  return { x: me.x, z: me.z };
}

function followServer(position: Point, server: Readonly<Point>, dt: number): void {
  const isFar = groundDistance(server.x - position.x, server.z - position.z) > SNAP_DISTANCE;
  const k = isFar ? 1 : Math.min(1, FOLLOW_SPEED * dt);
  position.x += (server.x - position.x) * k;
  position.z += (server.z - position.z) * k;
}
