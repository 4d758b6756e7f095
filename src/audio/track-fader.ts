/** Music and ambience: one looping track at a time, faded into the next with constant loudness. */

import { assetUrl } from "#platform/asset-manifest";
import { deviceProfile } from "#platform/settings/device-profile";
import type { SettingsState, SettingsStore } from "#platform/settings/settings-store";
import { clamp01 } from "#shared/clamp";

export interface TrackConfig {
  /** Asset paths by track. */
  files: Readonly<Record<string, string>>;
  /** Gain by track; 1 if missing. */
  gains: Readonly<Record<string, number>>;
  /** Settings that `level` depends on: the volume follows when one of them changes. */
  keys: readonly (keyof SettingsState)[];
  level(settings: Readonly<SettingsState>): number;
  /** Null for the usual length. */
  fadeMs?(next: string, previous: string | null): number | null;
}

export const TRACK_FADE_MS = 2500;
const FADE_TICK_MS = 50;
/** Longest time by which one tick moves a fade: after the page was suspended, the volume would jump. */
const LONGEST_STEP_MS = 500;
/** Delay before a file that failed to load is requested again. */
const RETRY_MS = 10_000;

interface TrackPlayer {
  readonly element: HTMLAudioElement;
  /** Current level of the fade, 0 to 1; it moves towards `target`. */
  level: number;
  target: 0 | 1;
  started: boolean;
  /** In `performance.now()`. */
  triedAgainAt: number;
}

export class TrackFader {
  private readonly players = new Map<string, TrackPlayer>();
  private readonly stopListening: () => void;
  private wanted: string | null = null;
  private fadeMs = TRACK_FADE_MS;
  private timer: ReturnType<typeof setInterval> | null = null;
  private tickedAt = 0;
  private isEnding = false;

  constructor(
    private readonly settings: SettingsStore,
    private readonly config: TrackConfig,
  ) {
    this.stopListening = settings.onChange((_, changed) => {
      if (changed.some((name) => config.keys.includes(name))) this.applyVolumes();
    });
  }

  get state(): { track: string | null; playing: boolean; volume: number } {
    const player = this.players.get(this.wanted ?? "");
    const volume = Math.round((player?.element.volume ?? 0) * 1000) / 1000;
    return { track: this.wanted, playing: Boolean(player?.started && !player.element.paused), volume };
  }

  /** Called on every pointer and key press: starts the tracks that the browser has refused so far. */
  unlock(): void {
    if (this.timer === null) {
      this.tickedAt = performance.now();
      this.timer = setInterval(() => this.tick(), FADE_TICK_MS);
    }
    for (const player of this.players.values()) if (player.target > 0) start(player);
  }

  /** Cheap when the track has not changed, so it may be called every frame. */
  setTrack(name: string, fadeMs?: number): void {
    if (name === this.wanted) return;
    this.fadeMs = fadeMs ?? this.config.fadeMs?.(name, this.wanted) ?? TRACK_FADE_MS;
    this.wanted = name;
    const next = this.players.get(name) ?? this.load(name);
    if (!next) return;
    for (const player of this.players.values()) player.target = player === next ? 1 : 0;
    if (this.timer !== null) start(next);
  }

  /** Afterwards, the current track goes on where it stopped. */
  setPaused(isPaused: boolean): void {
    if (!isPaused && this.timer !== null) this.unlock();
    if (isPaused) for (const { element } of this.players.values()) element.pause();
  }

  /** Fades to silence. */
  fadeOut(fadeMs = 400): void {
    this.wanted = null;
    this.fadeMs = fadeMs;
    for (const player of this.players.values()) player.target = 0;
  }

  /** Fades out for good: the fader can't be used afterwards. */
  end(fadeMs: number): void {
    this.fadeOut(fadeMs);
    this.isEnding = true;
    if (this.timer === null) this.dispose();
  }

  private dispose(): void {
    if (this.timer !== null) clearInterval(this.timer);
    this.stopListening();
  }

  private load(name: string): TrackPlayer | null {
    const file = this.config.files[name];
    if (!file) return null;
    try {
      // Not read at import time: inside the app, `AudioTracker` first replaces the constructor.
      const element = new globalThis.Audio();
      element.loop = true;
      // Browsers play nothing before the first press, so leave the bandwidth to the page that is still loading.
      element.preload = this.timer === null ? "none" : "auto";
      element.volume = 0;
      element.src = assetUrl(file);
      const player: TrackPlayer = {
        element,
        level: 0,
        target: 0,
        started: false,
        triedAgainAt: Number.NEGATIVE_INFINITY,
      };
      this.players.set(name, player);
      return player;
    } catch {
      return null;
    }
  }

  private tick(): void {
    const now = performance.now();
    const step = Math.min(LONGEST_STEP_MS, now - this.tickedAt) / Math.max(1, this.fadeMs);
    this.tickedAt = now;
    let changed = false;
    let isSilent = true;
    for (const player of this.players.values()) {
      const { level, target } = player;
      if (level !== target && (target < level || player.started)) {
        changed = true;
        player.level = target > level ? Math.min(target, level + step) : Math.max(target, level - step);
      }
      // Also a track that was replaced before its fade-in could be heard.
      if (player.started && player.level === 0 && target === 0) {
        player.element.pause();
        player.started = false;
      }
      if (player.started) isSilent = false;
    }
    if (changed) this.applyVolumes();
    if (this.isEnding && isSilent) this.dispose();
  }

  private applyVolumes(): void {
    const base = this.config.level(this.settings.state);
    for (const [name, { element, level }] of this.players) {
      const volume = base * (this.config.gains[name] ?? 1) * Math.sin((level * Math.PI) / 2);
      element.volume = clamp01(volume);
      element.muted = base <= 0; // iOS ignores `volume`
    }
  }
}

/**
 * On phones, pauses the tracks while the page is hidden: the browser would play them under the lock screen and in other
 * apps. `isNeeded` is for a page that has to stay awake, because phones suspend hidden pages that play nothing.
 */
export function pauseWhileHidden(faders: readonly TrackFader[], isNeeded: () => boolean = () => false): void {
  if (!deviceProfile().mobile) return;
  document.addEventListener("visibilitychange", () => {
    for (const fader of faders) fader.setPaused(document.hidden && !isNeeded());
  });
}

/** If the browser refuses or the file fails, a later press tries again. */
function start(player: TrackPlayer): void {
  const { element } = player;
  if (element.error) {
    const now = performance.now();
    if (now - player.triedAgainAt < RETRY_MS) return;
    player.triedAgainAt = now;
    element.load(); // clears the error
  } else if (player.started && !element.paused) return; // the system pauses it, too: headphones, a call, another film
  player.started = true;
  element.play().catch(() => {
    // A pause also ends a pending start; by then a newer one may be under way.
    if (element.paused || element.error) player.started = false;
  });
}
