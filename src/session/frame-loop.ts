/** What happens in every frame, in this order: the own character, everybody else, then rendering. */

import type { Project } from "#control/camera/screen-point";
import { gameEvents } from "#control/game-events";
import type { SelfPose } from "#entities/view/entity-entry";
import { EMPTY_PAYLOAD } from "#shared/protocol/empty-payload";
import { type FrameParts, inTurn } from "./frame-parts";
import { shake } from "./messages/fight-messages";
import { ownCharacter } from "./own-character";
import type { WorldParts } from "./parts/world-parts";
import { placeSounds } from "./place-sounds";
import type { RunningSession } from "./session-state";
import { worldHints } from "./world-hints";

/** Limit of a frame's time step, seconds: after the tab was suspended, effects would jump far ahead. */
const LONGEST_STEP = 0.1;
/** While shaders compile behind the loading screen, frames are skipped, but never for longer than this. */
const LONGEST_PAUSE_MS = 1000;
/** Metres within which the death of a boss shakes the camera. */
const BOSS_FALL_RANGE = 50;

/** All parts that have a `frame` method. If the list below misses one, it doesn't compile. */
type InEachFrame = {
  [Part in keyof WorldParts as WorldParts[Part] extends { frame(now: number): void } ? Part : never]: (
    now: number,
  ) => void;
};

/** `isHidden`: whether the loading screen still hides the frames. */
export function startFrames(session: RunningSession, isHidden: () => boolean): void {
  const { engine, scene, camera, handle, dungeon, ambient, fires, veins, map, deaths, input } = session.world;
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

  // Values of the current frame.
  let me = session.me();
  let passed = 0;
  let jumped = false;

  const followMe = inTurn({
    ownCharacter(now) {
      const step = moveOwnCharacter(me!, now, passed);
      jumped = step.jumped;
      pose.x = session.position!.x;
      pose.z = session.position!.z;
      pose.facing = session.facing;
      pose.moving = step.moving;
    },
    arrival() {
      if (!session.teleported || isHidden()) return;
      session.teleported = false;
      gameEvents.emit("teleportIn", EMPTY_PAYLOAD);
    },
    steps(now) {
      const canWalk = !me!.dead && (session.self?.stats.moveSpeed ?? 0) > 0;
      sounds.steps(now, pose.moving && canWalk, me!.mounted && !me!.dead);
    },
    mount(now) {
      const mounted = me!.mounted && !me!.dead;
      camera.setMounted(mounted);
      parts.buttons.setActive("mount", mounted);
      mount.frame(now, mounted);
    },
    buffs: (now) => buffs.update(now, me!.buffs ?? "", me!),
    targetRing: () => entities.setTarget(target.targetId ?? autopilot.targetId ?? social.frame.targetId),
    entities: (now, dt) => entities.update(now, dt, camera.camera, pose),
    deaths: (now) => deaths.update(entities.monsters, isBoss, now, onBossDeath),
    camera(_, dt) {
      camera.follow(pose.x, pose.z, dt, jumped);
      handle.follow(pose.x, pose.z);
    },
    vitals() {
      session.vitals.bars(me!.hp, me!.maxHp, me!.mp, me!.maxMp, vitals);
      hud.setVitals(vitals.hp, vitals.maxHp, vitals.mp, vitals.maxMp);
      hud.setZone(map.dungeon ? null : session.zone);
    },
  });

  const play = inTurn(
    {
      shake() {
        if (menu.isOpen) camera.shake.stop();
      },
      bodies(now, dt) {
        me = session.me();
        if (me) followMe(now, dt);
        else entities.update(now, dt, camera.camera, null);
      },
      music: sounds.music,
      target: () => target.update(),
      social: () => social.frameUpdate(),
      worldMap: (now) => parts.worldMap.update(now),
      channels: (now) => parts.channels.frame(now),
      travelCast: (now) => parts.travelCast.frame(now),
      veins: (now) => veins.frame(now),
      hiddenSpot: (now) => parts.hiddenSpot.frame(now),
      hints,
      pickup: (now) => combat.loot.holdPickup(now, input.actionHeld("interact") && !menu.isOpen && !parts.ui.typing),
      combat: (now) => combat.frame(now),
      dungeonScene: (_, dt) => dungeon?.update(dt, session.position ?? camera.camera.target),
      ui: (now) => parts.ui.frame(now),
      calendar: (now) => parts.calendar.frame(now),
      season: (now) => parts.season.frame(now),
      progress: (now) => parts.progress.frame(now),
      autoHunt: (now) => parts.autoHunt.frame(now),
      trade: (now) => parts.trade.frame(now),
      duel: (now) => parts.duel.frame(now),
      dungeon: (now) => parts.dungeon.frame(now),
      largeWords: (now) => hud.update(now),
      banner: (now) => parts.ui.banner.update(now),
      announce: (now) => parts.announce.update(now),
      arena: () => parts.arena.tick(Date.now()),
      guildWar: () => parts.guildWar.tick(Date.now()),
      fightFx: (_, dt) => parts.fightFx.scheduler.update(dt),
      bossFx: (now) => parts.bossFx.update(now, entities.monsters),
      stuns: (now) => parts.bossFx.updateStuns(now, entities.players),
      statuses: (now) => parts.bossFx.updateStatuses(now, entities.players),
      auras: (now) => parts.auras.update(now, entities.players),
      ambient: () => ambient.update(camera.camera.target),
      fires: (_, dt) => fires.update(dt),
      picture(now) {
        if (parts.pictureHold.isOver(now)) scene.render();
      },
      labels() {
        // Not while the picture is held: the names would move with the camera, away from the bodies.
        if (!parts.pictureHold.isOn) entities.placeLabels();
      },
      numbers: (now) => numbers.update(now, project),
      fps: (now) => parts.fps.frame(now),
      diagnostics: (now) => parts.diagnostics.frame(now),
    } satisfies FrameParts & InEachFrame,
    isHidden,
  );

  /** While a change of the map fades out, only the picture and its effects go on, such as the light of the teleport. */
  const leave = inTurn({
    light: (_, dt) => parts.fightFx.scheduler.update(dt),
    picture: () => scene.render(),
  });

  let last = performance.now();
  const frame = () => {
    const now = performance.now();
    // Frames behind the loading screen would only delay the shaders.
    if (isHidden() && now - last < LONGEST_PAUSE_MS && !engine.areAllEffectsReady()) return;
    passed = (now - last) / 1000;
    const dt = Math.min(LONGEST_STEP, passed);
    last = now;
    if (!session.ended) play(now, dt);
    else if (session.teleporting) leave(now, dt);
    else engine.stopRenderLoop(frame);
  };
  engine.runRenderLoop(frame);
}
