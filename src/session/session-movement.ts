/**
 * Where the own character goes and looks: keys, stick, autopilot and automatic running in one, and what of it the
 * server has to know.
 */

import { headingOf } from "#control/movement/angles";
import { moveDirection } from "#control/movement/self-movement";
import type { Point } from "#shared/protocol/words";
import type { LoadedWorld } from "./load-map";
import type { WorldSession } from "./session-state";

export interface SessionMovement {
  /** Also turns the character. A reused record. */
  direction(now: number): Readonly<Point>;
  /** Sends `move` when it changed. */
  send(now: number, direction?: Readonly<Point>): void;
  /** Sends `move` at once. */
  face(facing: number): void;
  cancelAutopilot(): void;
  setAutoRun(on: boolean, quiet?: boolean): void;
  /** `stopInput` of the session. */
  stop(): void;
}

export function createMovement(session: WorldSession, { input, moves, camera }: LoadedWorld): SessionMovement {
  const { direction } = session;
  const record = { dx: 0, dz: 0, facing: 0 };
  const moveOf = (way: Readonly<Point>) => {
    record.dx = way.x;
    record.dz = way.z;
    record.facing = session.facing;
    return record;
  };

  /** The server plays the character, and nobody takes the reins from it. */
  const isHunting = (way: Readonly<Point>) => session.parts?.autoHunt.on === true && way.x === 0 && way.z === 0;

  const walk = (now: number): void => {
    const { parts, position } = session;
    const me = session.me();
    const pilot = parts?.autopilot;
    const isAlive = me !== null && !me.dead;
    const { right, forward } = input.axes;
    if (!isAlive || right !== 0 || forward !== 0) pilot?.cancel(); // also by a stick that was held when the journey began
    if (!isAlive || parts?.autoHunt.on) movement.setAutoRun(false, true);
    const { alpha } = camera.camera;
    const isSteered = pilot !== undefined && pilot.state !== "idle" && position !== null;
    if (isSteered && !session.connection.isDown) {
      const { dir } = pilot.step(now, position);
      direction.x = dir.x;
      direction.z = dir.z;
    } else if (!isAlive) {
      direction.x = direction.z = 0;
    } else if (session.autoRun && right === 0 && forward === 0) {
      moveDirection(alpha, 0, 1, direction);
    } else {
      moveDirection(alpha, right, forward, direction);
    }
  };

  const movement: SessionMovement = {
    direction(now) {
      walk(now);
      if (isHunting(direction)) {
        session.facing = session.me()?.facing ?? session.facing;
        return direction;
      }
      const combat = session.parts?.combat;
      if (direction.x !== 0 || direction.z !== 0) {
        const heading = headingOf(direction.x, direction.z);
        const strikes = combat?.attacking && !session.me()?.mounted;
        session.facing = strikes ? combat.aimWhileMoving(heading) : heading;
      } else if (combat?.attacking) session.facing = combat.aim();
      return direction;
    },
    send(now, way = movement.direction(now)) {
      if (isHunting(way) && !moves.isWalking) return; // a step of the player's own has to end, whoever leads by then
      const changed = moves.update(now, moveOf(way), session.connection.isSilent);
      if (changed) session.send("move", changed);
    },
    face(facing) {
      if (session.ended) return;
      session.facing = facing;
      session.send("move", moves.force(performance.now(), moveOf(direction)));
    },
    cancelAutopilot() {
      const pilot = session.parts?.autopilot;
      if (!pilot || pilot.state === "idle") return;
      pilot.cancel();
      if (session.ended) return;
      const now = performance.now();
      movement.send(now);
      session.parts?.combat.syncAttack(now);
    },
    setAutoRun(on, quiet = false) {
      if (session.autoRun === on) return;
      session.autoRun = on;
      if (!quiet) session.parts?.hud.notice(on ? "Otomatik koşu açık" : "Otomatik koşu kapalı");
    },
    stop() {
      if (session.ended) return;
      input.clear();
      movement.setAutoRun(false, true);
      movement.cancelAutopilot();
      session.parts?.combat.release();
      direction.x = direction.z = 0;
      session.send("move", moves.force(performance.now(), moveOf(direction)));
    },
  };
  return movement;
}
