/** Moves the own character by one frame: by the keys, or to the server's position while the server moves it. */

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
 * Limit of one step, in seconds. After a long frame, a character that was walking catches up, because the server has
 * moved it all the time. All else gets the shorter limit, so that nothing jumps.
 */
const LONGEST_STEP = { walking: 0.4, other: 0.1 };
/** While the server moves the character, this share of the distance to its position closes per second. */
const FOLLOW_SPEED = 14;
/** While the server moves the character, it plays the walking animation above this speed, metres per second. */
const WALKING_SPEED = 0.4;
/**
 * State updates older than this (ms) are not trusted. While anything moves, they arrive twenty times a second. If they
 * stop, either nothing moves or the line stalls, and a ping tells which.
 */
const FRESH_NEWS_MS = 400;
/**
 * After this many seconds of walking without state updates, the character stops: the line is probably dead, and the
 * server would take back each further step.
 */
const LONGEST_BLIND_WALK = 3;

export interface OwnStep {
  moving: boolean;
  /** The character was put elsewhere: the camera must jump there, not glide. */
  jumped: boolean;
}

/** @frame The returned function. It reuses its result. `passed`: seconds since the last frame. */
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
      place.path.clear(); // the server won't confirm these steps
      moves.reset(); // the server may have missed the `move` message: send it again
    }
    const dt = Math.min(isWalking && step.moving ? LONGEST_STEP.walking : LONGEST_STEP.other, passed);
    const hasNews = now - connection.heardAt <= FRESH_NEWS_MS;
    if (hasNews) blindWalk = 0;
    if (isWalking) walkedAt = now;
    // The last state update is still valid if it already includes the last step.
    const isSettled = !isWalking && connection.heardAt > walkedAt + place.path.newsAge * 1000;
    if (!hasNews && !isSettled) connection.ping();
    // Without the server the character stands still: it would be put back to where the server has it.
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
