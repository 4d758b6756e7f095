/** Attacks that a boss announces: cast bar, markings on the ground, sound and camera shake. */
import { bossCastSound, isGroundBlast } from "#fx/boss/boss-fx";
import { telegraphCenter } from "#fx/boss/telegraph-shapes";
import type { WorldSession } from "#session/session-state";
import type { BossCastMessage } from "#shared/protocol/combat-messages";
import type { EntityId } from "#shared/protocol/words";
import { shake } from "./fight-messages";

/** Metres from the edge of an attack within which it still shakes the camera. */
const SHAKES_WITHIN = 14;

const place = { x: 0, z: 0 };

export function registerBossMessages(session: WorldSession): void {
  const { inbox, bossCasts } = session;
  const announced = new Map<EntityId, BossCastMessage>();

  inbox.onMessage("bossCast", (message) => {
    const now = performance.now();
    const { bossId, shapes, ms } = message;
    bossCasts.start(message, now);
    announced.set(bossId, message);
    const { parts } = session;
    if (!parts) return;
    parts.bossFx.cast(message, now);
    parts.entities.bossCast(bossId, now, ms);
    if (!shapes[0]) return;
    telegraphCenter(shapes[0], place);
    parts.playNear("boss.cast", place.x, place.z);
  });

  inbox.onMessage("bossCastEnd", (message) => {
    const now = performance.now();
    const { bossId, skillId, landed } = message;
    const cast = announced.get(bossId);
    if (cast && cast.skillId !== skillId) return; // a later attack has replaced it
    bossCasts.end(bossId);
    // A hidden page renders no frames: the impact effect would freeze, and play only when the player returns.
    session.parts?.bossFx.end(document.hidden ? { ...message, landed: false } : message, now);
    announced.delete(bossId);
    if (landed && cast) showImpact(session, cast, now);
  });
}

/** Plays the sound and the camera shake at the place of the attack that is nearest to the player. */
function showImpact(session: WorldSession, { shapes, type }: BossCastMessage, now: number): void {
  const { parts, position } = session;
  let nearest = { x: 0, z: 0, away: Number.POSITIVE_INFINITY, radius: 0 };
  for (const shape of shapes) {
    const { x, z } = telegraphCenter(shape, place);
    const away = position ? Math.hypot(x - position.x, z - position.z) : 0;
    if (away < nearest.away) nearest = { x, z, away, radius: shape.radius };
  }
  if (nearest.away === Number.POSITIVE_INFINITY) return;
  parts?.playNear(bossCastSound(type), nearest.x, nearest.z);
  if (isGroundBlast(type) && nearest.away <= SHAKES_WITHIN + nearest.radius) shake(session, "bossSkill", now);
}
