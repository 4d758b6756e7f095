/**
 * Messages about fights and riders. Avatars show them once they are built. The game events for sounds and other
 * listeners are emitted even before that.
 */

import { distanceGain, FAINTEST_GAIN } from "#audio/hearing";
import { SHAKE_PRESETS, type ShakeReason } from "#control/camera/camera-shake";
import { gameEvents } from "#control/game-events";
import type { WorldParts } from "#session/parts/world-parts";
import type { WorldSession } from "#session/session-state";
import { DISMOUNT_REASON_TEXTS } from "#shared/character/mounts";
import { hasLineOfSight } from "#shared/collision/movement";
import type { CastMessage, DamageMessage, MountMessage } from "#shared/protocol/combat-messages";

/** Half the width of the free path that a horse needs to come to its rider, metres. */
const HORSE_WAY = 0.7;
const WHISTLE_DELAY_SECONDS = 0.38;
/** Added to the cast time: after it, the rider still has to get into the saddle. */
const MOUNT_CAST_SLACK_MS = 700;

export function registerFightMessages(session: WorldSession): void {
  const { inbox, selfId, payloads } = session;
  inbox.onMessage("damage", (message) => onDamage(session, message));
  inbox.onMessage("cast", (message) => onCast(session, message));
  inbox.onMessage("mount", (message) => onMount(session, message));
  inbox.onMessage("pet", ({ playerId, x, z }) => session.parts?.entities.petFetch(playerId, x, z));
  inbox.onMessage("buff", (message) => {
    const { playerId, skillId, ms, level } = message;
    session.parts?.fightFx.onBuff(message);
    const { buff } = payloads;
    buff.playerId = playerId;
    buff.skillId = skillId;
    buff.self = playerId === selfId;
    gameEvents.emit("buff", buff);
    if (buff.self) session.parts?.buffs.onBuff(skillId, ms, level, performance.now());
  });
}

function onDamage(session: WorldSession, message: DamageMessage): void {
  const { selfId, parts, world, payloads } = session;
  const { sourceId, targetId, crit, skillId = null, dot } = message;
  const now = performance.now();
  parts?.combat.onDamage(message, now);
  parts?.fightFx.onDamage(message, now);

  const { hit } = payloads;
  hit.targetId = targetId;
  hit.sourceId = sourceId;
  hit.crit = crit;
  hit.skillId = skillId;
  hit.dot = dot !== undefined;
  hit.self = sourceId === selfId || targetId === selfId;
  if (hit.self) session.lastOwnHitAt = now;
  world?.deaths.noteHit(targetId, now);
  if (crit && hit.self) shake(session, sourceId === selfId ? "crit" : "critTaken", now);
  gameEvents.emit("hit", hit);
  parts?.voices.onHit(dot ? null : sourceId, targetId, now);
}

export function shake({ world }: Pick<WorldSession, "world">, reason: ShakeReason, now: number): void {
  world?.camera.shake.start(SHAKE_PRESETS[reason], now);
}

function onCast(session: WorldSession, message: CastMessage): void {
  const { selfId, parts, position, payloads } = session;
  const { sourceId, skillId, dash: way } = message;
  const now = performance.now();
  parts?.combat.onCast(message, now);
  parts?.fightFx.onCast(message, now);
  if (sourceId === selfId && !way && parts?.autoHunt.on) parts.combat.showOwnCast(message, now);
  if (!way || !skillId) return;
  const self = sourceId === selfId;
  if (self && position) {
    position.x = way.toX;
    position.z = way.toZ;
  }
  const { dash } = payloads;
  dash.sourceId = sourceId;
  dash.skillId = skillId;
  dash.self = self;
  gameEvents.emit("dash", dash);
}

function onMount(session: WorldSession, message: MountMessage): void {
  const { parts, world, selfId } = session;
  if (!parts || !world) return;
  const { playerId, kind, reason } = message;
  const self = playerId === selfId;
  parts.entities.onMountEvent(message, performance.now(), (from, to) =>
    hasLineOfSight(world.grid, from, to, HORSE_WAY),
  );
  if (kind === "cast") {
    const rider = parts.entities.players.get(playerId)?.avatar;
    const gain = self ? 1 : rider ? distanceGain(parts.hearingDistance(rider.x, rider.z)) : 0;
    if (gain > FAINTEST_GAIN) world.sound.play("horse.whistle", gain, 1, "sfx", WHISTLE_DELAY_SECONDS);
  }
  if (!self) return;
  const neverSat = kind === "off" && parts.mount.isCasting;
  showOwnMount(parts, message, performance.now());
  if (kind !== "on" && kind !== "off") return;
  if (!neverSat) world.sound.play(`mount.${kind}`);
  const text = reason && DISMOUNT_REASON_TEXTS.get(reason);
  if (text) parts.hud.notice(text, "info");
}

function showOwnMount(
  { mount, buffs }: Pick<WorldParts, "mount" | "buffs">,
  { kind, ms = 0, slowMs = 0 }: MountMessage,
  now: number,
): void {
  if (kind === "cast") mount.startCast(now, ms + MOUNT_CAST_SLACK_MS);
  else if (kind === "on" || kind === "off") mount.endCast();
  if ((kind === "slow" || kind === "off") && slowMs > 0) buffs.onDebuff("slow", slowMs, now);
}
