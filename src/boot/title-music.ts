/** The music on the screens before the world. */

import { MUSIC_CONFIG } from "#audio/music-tracks";
import { pauseWhileHidden, TrackFader } from "#audio/track-fader";
import { audioUnlocked } from "#platform/page/audio-unlock";
import { localStoreOrNull } from "#platform/page/page";
import { SettingsStore } from "#platform/settings/settings-store";

const TITLE_FADE_MS = 3000;

let music: TrackFader | null = null;

export function startTitleMusic(): void {
  if (music) return;
  // Reads the stored settings, so that it plays at the volume that the player has chosen in the game.
  music = new TrackFader(new SettingsStore("", location.search, localStoreOrNull()), MUSIC_CONFIG);
  music.setTrack("title");
  pauseWhileHidden([music]);
  if (audioUnlocked()) unlockTitleMusic();
}

/**
 * Call it at every press: browsers play no sound before the first one. It waits for the page's `load` event, because
 * music that is requested earlier would delay that event, and the world is loaded only after it.
 */
export function unlockTitleMusic(): void {
  if (document.readyState === "complete") music?.unlock();
  else addEventListener("load", unlockTitleMusic, { once: true });
}

export function stopTitleMusic(): void {
  music?.end(TITLE_FADE_MS);
  music = null;
}
