/**
 * Loads all that the world needs while the loading screen shows: the land, if it isn't prepared yet, and the bodies of
 * the players who are there.
 */
import { AMBIENCE_CONFIG, MUSIC_CONFIG } from "#audio/music-tracks";
import { SoundPlayer } from "#audio/sound-player";
import { pauseWhileHidden, TrackFader } from "#audio/track-fader";
import { MonsterDeathWatcher } from "#control/combat/monster-death-watcher";
import { InputState } from "#control/input/input-state";
import { MoveSendLimiter } from "#control/movement/move-send-limiter";
import { CLASS_AVATARS } from "#entities/avatar/avatar-options";
import { readShellInfo } from "#platform/native-bridge";
import { setAudioUnlockCallback } from "#platform/page/audio-unlock";
import { setBootStage } from "#platform/page/error-reports";
import { gameCanvas } from "#platform/page/page";
import { reloadPage } from "#platform/page/reload-page";
import { yieldToBrowser } from "#platform/page/yield-to-browser";
import { deviceProfile } from "#platform/settings/device-profile";
import type { SettingsStore } from "#platform/settings/settings-store";
import { classOf } from "#shared/character/classes";
import type { RoomState } from "#shared/protocol/room-state";
import { setPortraitItems } from "#ui/hud/portraits";
import { installGameMode } from "#windows/menu/game-mode";
import { escapeKeepingWindows } from "./input/escape-chain";
import { areGraphicsLost, type Land, prepareLand } from "./land-build";
import { LoadingOverlay } from "./loading-overlay";
import type { WorldSession } from "./session-state";

export interface LoadedWorld extends Land {
  sound: SoundPlayer;
  music: TrackFader;
  ambience: TrackFader;
  deaths: MonsterDeathWatcher;
  input: InputState;
  moves: MoveSendLimiter;
}

/** Null if the session has ended while loading, or if the page is being reloaded. */
export async function loadWorld(session: WorldSession): Promise<LoadedWorld | null> {
  if (areGraphicsLost()) {
    reloadPage(); // a new page gets a new WebGL context
    return null;
  }
  const overlay = new LoadingOverlay();
  try {
    setBootStage("grafik");
    const build = prepareLand(session.mapId);
    build.prioritise();
    build.watch({
      onStage: setBootStage,
      onModels: (done, total) => overlay.showProgress(done, total),
    });
    const sounds = startSounds(session, build.settings);
    const map = await build.map;
    overlay.startTips(map.tips ?? []);
    if (session.teleported) sounds.sound.preload(["teleportIn", "teleport.portal"]);
    if (map.dungeon) sounds.sound.preload(["enter.dungeon"]);

    const land = await build.land;
    const { engine, scene, settings, models } = land;
    if (readShellInfo()?.debug) Object.assign(globalThis, { __zevraDbg: { engine, scene, settings } });
    const { present, absent } = playerBodies(session.room.state);
    await Promise.all(present.map((body) => models.ensureCharacter(body)));
    session.afterFirstFrame.push(...absent.map((body) => () => void models.ensureCharacter(body)));
    followSettings(land);
    await yieldToBrowser();
    const input = new InputState(window, gameCanvas);
    const moves = new MoveSendLimiter();
    installGameMode({
      canvas: gameCanvas,
      settings,
      mobile: deviceProfile().mobile,
      isEnded: () => session.ended,
      onFullScreenEscape: () => session.parts && escapeKeepingWindows(session.parts),
    });
    // The room's state arrives only after the join; with cached files, loading can be faster than that.
    const { room } = session;
    if (!room.state.players) await new Promise<unknown>((told) => room.onStateChange(told));

    if (session.ended) return null;
    setBootStage("oyun");
    setPortraitItems(map.items);
    if (land.dungeon) sounds.sound.play("enter.dungeon");
    return { ...land, ...sounds, deaths: new MonsterDeathWatcher(), input, moves };
  } catch (failure) {
    if (session.ended) return null; // the player already sees the reason, or the page is being reloaded
    throw failure;
  } finally {
    overlay.stop();
  }
}

function startSounds(
  session: WorldSession,
  settings: SettingsStore,
): Pick<LoadedWorld, "sound" | "music" | "ambience"> {
  const sound = new SoundPlayer(settings);
  const music = new TrackFader(settings, MUSIC_CONFIG);
  const ambience = new TrackFader(settings, AMBIENCE_CONFIG);
  setAudioUnlockCallback(() => {
    sound.unlock();
    music.unlock();
    ambience.unlock();
  });
  pauseWhileHidden([music, ambience], () => session.parts?.autoHunt.on ?? false);
  session.fadeOut = (ms) => {
    music.fadeOut(ms);
    ambience.fadeOut(ms);
  };
  return { sound, music, ambience };
}

/** Models of the classes that players on the map have, and those of the other classes, which can load later. */
function playerBodies({ players }: RoomState): { present: string[]; absent: string[] } {
  const classes = new Set<string>();
  players?.forEach(({ cls }) => {
    classes.add(classOf(cls));
  });
  const bodies = { present: [] as string[], absent: [] as string[] };
  for (const [cls, { model }] of Object.entries(CLASS_AVATARS)) {
    bodies[classes.size === 0 || classes.has(cls) ? "present" : "absent"].push(model);
  }
  return bodies;
}

function followSettings({ settings, camera, ambient, fires }: Land): void {
  settings.onChange((state, changed) => {
    if (changed.includes("shake")) camera.shake.setEnabled(state.shake);
  });
  settings.onQuality((quality) => {
    ambient.setQuality(quality);
    fires.setQuality(quality);
  });
}
