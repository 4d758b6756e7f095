/** Moves the own character by one frame: where the keys say, or after the server when it has the reins. */
import { syncStoneObstacles } from "../../shared/collision/stone-obstacles";
import { zoneAt } from "../../shared/layout/zones";
import { EMPTY_PAYLOAD } from "../../shared/protocol/empty-payload";
import type { PlayerState } from "../../shared/protocol/room-state";
import { gameEvents } from "../game-events";
import { predictSelfMove, SNAP_DISTANCE } from "../movement/self-movement";
import { WalkedPath } from "../movement/walked-path";
import type { RunningSession } from "./session-state";

/** Share of the way to the server's position that closes in a second, while the server moves the character. */
const FOLLOW_SPEED = 14;
/** Metres a second that count as walking then. */
const WALKING_SPEED = 0.4;

export interface OwnStep {
  moving: boolean;
  /** The camera and everybody else must not glide there. */
  jumped: boolean;
}

/** What it returns answers each frame with the same record. `dt` in seconds. */
export function ownCharacter(session: RunningSession): (me: PlayerState, now: number, dt: number) => Readonly<OwnStep> {
  const { map, grid, moves, obstacles } = session.world;
  const { movement, autoHunt } = session.parts;
  const { monsters } = session.room.state;
  const isStone = (type: string) => map.monsters[type]?.kind === "stone";
  const path = new WalkedPath();
  const server = { x: 0, z: 0 };
  const step: OwnStep = { moving: false, jumped: false };

  return (me, now, dt) => {
    session.position ??= appear(session, me);
    const { position } = session;
    const stunned = me.stunned && !me.dead;
    if (me.dead !== session.lastDead || stunned !== session.lastStunned) moves.reset();
    session.lastDead = me.dead;
    session.lastStunned = stunned;
    syncStoneObstacles(obstacles, monsters, isStone);

    const { x, z } = position;
    const direction = movement.direction(now);
    // Without the server nobody gets anywhere: running on would end in a jump back.
    const isHeld = me.dead || session.connection.isDown;
    const speed = isHeld ? 0 : (session.self?.stats.moveSpeed ?? 0);
    const isLed = stunned || (autoHunt.on && direction.x === 0 && direction.z === 0);
    if (isLed) followServer(position, me, dt);
    else {
      path.catchUp(now, position, me, server);
      const isFar = Math.hypot(server.x - position.x, server.z - position.z) > SNAP_DISTANCE;
      const place = isFar ? me : server;
      predictSelfMove(position, direction, speed, dt, place, map.size / 2, grid, position);
    }
    const way = Math.hypot(position.x - x, position.z - z);
    step.jumped = way > SNAP_DISTANCE;
    if (step.jumped) {
      moves.reset();
      path.clear();
    }
    path.push(now, position);
    movement.send(now, direction);
    step.moving = isLed ? way > WALKING_SPEED * dt : !isHeld && (direction.x !== 0 || direction.z !== 0);
    session.zone = zoneAt(map.zones, position.x, position.z);
    return step;
  };
}

function appear(session: RunningSession, me: PlayerState): { x: number; z: number } {
  if (session.teleported) gameEvents.emit("teleportIn", EMPTY_PAYLOAD);
  session.teleported = false;
  session.facing = me.facing;
  session.world.camera.follow(me.x, me.z, 0, true);
  return { x: me.x, z: me.z };
}

function followServer(position: { x: number; z: number }, me: PlayerState, dt: number): void {
  const isFar = Math.hypot(me.x - position.x, me.z - position.z) > SNAP_DISTANCE;
  const k = isFar ? 1 : Math.min(1, FOLLOW_SPEED * dt);
  position.x += (me.x - position.x) * k;
  position.z += (me.z - position.z) * k;
}
