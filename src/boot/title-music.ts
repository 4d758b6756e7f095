/** The music of the screens before the world. */

import { MUSIC_CONFIG } from "#audio/music-tracks";
import { TrackFader } from "#audio/track-fader";
import { audioUnlocked } from "#platform/page/audio-unlock";
import { localStoreOrNull } from "#platform/page/page";
import { SettingsStore } from "#platform/settings/settings-store";

const TITLE_FADE_MS = 3000;

let music: TrackFader | null = null;

export function startTitleMusic(): void {
  if (music) return;
  // With settings of its own, so that it follows the volume that the player chose in the game.
  music = new TrackFader(new SettingsStore("", location.search, localStoreOrNull()), MUSIC_CONFIG);
  music.setTrack("title");
  if (audioUnlocked()) unlockTitleMusic();
}

/**
 * On every press: the browser plays nothing before the first one. The page counts as loaded only when its music has come,
 * and all of the world waits for that.
 */
export function unlockTitleMusic(): void {
  if (document.readyState === "complete") music?.unlock();
  else addEventListener("load", unlockTitleMusic, { once: true });
}

export function stopTitleMusic(): void {
  music?.end(TITLE_FADE_MS);
  music = null;
}
