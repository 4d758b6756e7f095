/** Music and ambience: one looping track at a time, faded into the next with constant loudness. */

import { assetUrl } from "#platform/asset-manifest";
import type { SettingsState, SettingsStore } from "#platform/settings/settings-store";
import { clamp01 } from "#shared/clamp";

export interface TrackConfig {
  /** Asset paths by track. */
  files: Readonly<Record<string, string>>;
  /** 1 for tracks that are not named. */
  gains: Readonly<Record<string, number>>;
  /** The settings that `level` reads. */
  keys: readonly (keyof SettingsState)[];
  level(settings: Readonly<SettingsState>): number;
  /** Null for the usual length. */
  fadeMs?(next: string, previous: string | null): number | null;
}

export const TRACK_FADE_MS = 2500;
const FADE_TICK_MS = 50;
/** After a long pause of the page a fade goes on where it was: nobody hears a jump. */
const LONGEST_STEP_MS = 500;
/** At least so long between two tries to load the same file. */
const RETRY_MS = 10_000;

interface TrackPlayer {
  readonly element: HTMLAudioElement;
  /** Place in the fade, and where it goes: 0 to 1. */
  level: number;
  target: 0 | 1;
  started: boolean;
  /** Page clock. */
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

  /** On every pointer and key press: starts what the platform refused so far. */
  unlock(): void {
    if (this.timer === null) {
      this.tickedAt = performance.now();
      this.timer = setInterval(() => this.tick(), FADE_TICK_MS);
    }
    for (const player of this.players.values()) if (player.target > 0) start(player);
  }

  /** Costs nothing for the track that is already wanted. */
  setTrack(name: string, fadeMs?: number): void {
    if (name === this.wanted) return;
    this.fadeMs = fadeMs ?? this.config.fadeMs?.(name, this.wanted) ?? TRACK_FADE_MS;
    this.wanted = name;
    const next = this.players.get(name) ?? this.load(name);
    if (!next) return;
    for (const player of this.players.values()) player.target = player === next ? 1 : 0;
    if (this.timer !== null) start(next);
  }

  /** Wants no track any more. */
  fadeOut(fadeMs = 400): void {
    this.wanted = null;
    this.fadeMs = fadeMs;
    for (const player of this.players.values()) player.target = 0;
  }

  /** Fades out, and is not used again. */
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
      // Nothing may play before the first press: leave the bandwidth to the page that is still loading.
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
      // Also what was not wanted long enough to be heard at all.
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
      element.muted = base <= 0; // iPhones and iPads keep every track at full volume
    }
  }
}

/** What was refused or broke off is tried again with a later press. */
function start(player: TrackPlayer): void {
  const { element } = player;
  if (element.error) {
    const now = performance.now();
    if (now - player.triedAgainAt < RETRY_MS) return;
    player.triedAgainAt = now;
    element.load(); // else it keeps its error
  } else if (player.started && !element.paused) return; // the system pauses it, too: headphones, a call, another film
  player.started = true;
  element.play().catch(() => {
    // A pause also ends a pending start; by then a newer one may be under way.
    if (element.paused || element.error) player.started = false;
  });
}
