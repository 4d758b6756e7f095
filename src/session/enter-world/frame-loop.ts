/** What happens in every frame, in this order: the own character, everybody else, the picture. */
import { ownCharacter } from "./own-character";
import type { RunningSession } from "./session-state";

/** Seconds: a tab that slept must not throw the character far. */
const LONGEST_STEP = 0.1;

export function startFrames(session: RunningSession): void {
  const { engine, scene } = session.world;
  const moveOwnCharacter = ownCharacter(session);
  const { hud, fps, diagnostics, menu } = session.parts;
  const vitals = { hp: 0, maxHp: 0, mp: 0, maxMp: 0 };

  const play = (now: number, dt: number) => {
    const { camera, handle, ambient, map } = session.world;
    const me = session.me();
    if (menu.isOpen) camera.shake.stop();
    if (me) {
      const { jumped } = moveOwnCharacter(me, now, dt);
      const { x, z } = session.position!;
      camera.setMounted(me.mounted && !me.dead);
      camera.follow(x, z, dt, jumped);
      handle.follow(x, z);
      session.vitals.bars(me.hp, me.maxHp, me.mp, me.maxMp, vitals);
      hud.setVitals(vitals.hp, vitals.maxHp, vitals.mp, vitals.maxMp);
      hud.setZone(map.dungeon ? null : session.zone);
    }
    ambient.update(camera.camera.target);
    scene.render();
    fps.frame(now);
    diagnostics.frame(now);
  };

  let last = performance.now();
  const frame = () => {
    const now = performance.now();
    const dt = Math.min(LONGEST_STEP, (now - last) / 1000);
    last = now;
    if (!session.ended) play(now, dt);
    else if (session.teleporting) scene.render();
    else engine.stopRenderLoop(frame);
  };
  engine.runRenderLoop(frame);
}
