/**
 * Decides where the own character walks and looks, from keys, stick, autopilot and automatic running, and sends it to
 * the server.
 */

import { headingOf } from "#control/movement/angles";
import { moveDirection } from "#control/movement/self-movement";
import type { Point } from "#shared/protocol/words";
import type { LoadedWorld } from "./load-map";
import type { WorldSession } from "./session-state";

export interface SessionMovement {
  /** The direction to walk in this frame. Also turns the character. Reuses its result. */
  direction(now: number): Readonly<Point>;
  /** Sends `move` if direction or facing has changed. */
  send(now: number, direction?: Readonly<Point>): void;
  /** Turns the character and sends `move` at once. */
  face(facing: number): void;
  cancelAutopilot(): void;
  setAutoRun(on: boolean, quiet?: boolean): void;
  /** Ends the autopilot or the automatic running. False if neither was on. */
  endJourney(): boolean;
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

  /** The automatic hunt moves the character on the server, and the player presses no key. */
  const isHunting = (way: Readonly<Point>) => session.parts?.autoHunt.on === true && way.x === 0 && way.z === 0;

  const walk = (now: number): void => {
    const { parts, position } = session;
    const me = session.me();
    const pilot = parts?.autopilot;
    const isAlive = me !== null && !me.dead;
    // A tap on a monster must not turn a character round that the thumb leads away from it.
    if (!isAlive || input.isStickPushed) pilot?.cancel();
    if (!isAlive || parts?.autoHunt.on) movement.setAutoRun(false, true);
    const { alpha } = camera.camera;
    const { right, forward } = input.axes;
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
      } else if (combat) session.facing = combat.standingFacing(session.facing, now);
      return direction;
    },
    send(now, way = movement.direction(now)) {
      // While the player's last walk is still going on at the server, its end has to be sent first.
      if (isHunting(way) && !moves.isWalking) return;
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
    endJourney() {
      const pilot = session.parts?.autopilot;
      const wasTravelling = session.autoRun || (pilot !== undefined && pilot.state !== "idle");
      movement.cancelAutopilot();
      movement.setAutoRun(false);
      return wasTravelling;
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
