/** What happens in every frame, in this order: the own character, everybody else, the picture. */

import type { Project } from "#control/camera/screen-point";
import type { SelfPose } from "#entities/view/entity-entry";
import type { PlayerState } from "#shared/protocol/room-state";
import { shake } from "./messages/fight-messages";
import { ownCharacter } from "./own-character";
import { placeSounds } from "./place-sounds";
import type { RunningSession } from "./session-state";
import { worldHints } from "./world-hints";

/** Seconds: after a tab has slept, nothing may fly far. */
const LONGEST_STEP = 0.1;
/** Metres at which the fall of a boss shakes the ground. */
const BOSS_FALL_RANGE = 50;

export function startFrames(session: RunningSession): void {
  const { engine, scene, camera, handle, dungeon, ambient, fires, map, deaths, input } = session.world;
  const { parts } = session;
  const { hud, entities, target, combat, numbers, menu, autopilot, buffs, mount, social } = parts;
  const moveOwnCharacter = ownCharacter(session);
  const sounds = placeSounds(session);
  const hints = worldHints(session);
  const vitals = { hp: 0, maxHp: 0, mp: 0, maxMp: 0 };
  const pose: SelfPose = { x: 0, z: 0, facing: 0, moving: false };
  const project: Project = (x, height, z, out) => entities.project(x, height, z, out);
  const isBoss = (type: string) => map.monsters[type]?.kind === "boss";
  const onBossDeath = (x: number, z: number) => {
    const { position } = session;
    if (position && Math.hypot(x - position.x, z - position.z) <= BOSS_FALL_RANGE) {
      shake(session, "boss", performance.now());
    }
  };

  const followMe = (me: PlayerState, now: number, dt: number, passed: number) => {
    const { jumped, moving } = moveOwnCharacter(me, now, passed);
    const { x, z } = session.position!;
    const mounted = me.mounted && !me.dead;
    const canWalk = !me.dead && (session.self?.stats.moveSpeed ?? 0) > 0;
    sounds.steps(now, moving && canWalk, mounted);
    camera.setMounted(mounted);
    parts.buttons.setActive("mount", mounted);
    mount.frame(now, mounted);
    buffs.update(now, me.buffs, me);
    entities.setTarget(target.targetId ?? autopilot.targetId ?? social.frame.targetId);
    pose.x = x;
    pose.z = z;
    pose.facing = session.facing;
    pose.moving = moving;
    entities.update(now, dt, camera.camera, pose);
    deaths.update(entities.monsters, isBoss, now, onBossDeath);
    camera.follow(x, z, dt, jumped);
    handle.follow(x, z);
    session.vitals.bars(me.hp, me.maxHp, me.mp, me.maxMp, vitals);
    hud.setVitals(vitals.hp, vitals.maxHp, vitals.mp, vitals.maxMp);
    hud.setZone(map.dungeon ? null : session.zone);
  };

  const play = (now: number, dt: number, passed: number) => {
    if (menu.isOpen) camera.shake.stop();
    const me = session.me();
    if (me) followMe(me, now, dt, passed);
    else entities.update(now, dt, camera.camera, null);
    sounds.music(now);
    target.update();
    social.frameUpdate();
    parts.worldMap.update(now);
    parts.channels.frame(now);
    parts.travelCast.frame(now);
    parts.veins.frame(now);
    parts.hiddenSpot.frame(now);
    hints(now);
    combat.loot.holdPickup(now, input.actionHeld("interact") && !menu.isOpen && !parts.ui.typing);
    combat.frame(now);
    dungeon?.update(dt, session.position ?? camera.camera.target);
    parts.ui.frame(now);
    parts.calendar.frame(now);
    parts.season.frame(now);
    parts.autoHunt.frame(now);
    parts.trade.frame(now);
    parts.duel.frame(now);
    parts.dungeon.frame(now);
    parts.ui.banner.update(now);
    parts.announce.update(now);
    parts.arena.tick(Date.now());
    parts.guildWar.tick(Date.now());
    parts.fightFx.scheduler.update(dt);
    parts.bossFx.update(now, entities.monsters);
    parts.bossFx.updateStuns(now, entities.players);
    parts.bossFx.updateStatuses(now, entities.players);
    parts.auras.update(now, entities.players);
    ambient.update(camera.camera.target);
    fires.update(dt);
    scene.render();
    entities.placeLabels();
    numbers.update(now, project);
    parts.fps.frame(now);
    parts.diagnostics.frame(now);
  };

  let last = performance.now();
  const frame = () => {
    const now = performance.now();
    const passed = (now - last) / 1000;
    const dt = Math.min(LONGEST_STEP, passed);
    last = now;
    if (!session.ended) play(now, dt, passed);
    else if (session.teleporting) {
      // the own character leaves in its light
      parts.fightFx.scheduler.update(dt);
      scene.render();
    } else engine.stopRenderLoop(frame);
  };
  engine.runRenderLoop(frame);
}
