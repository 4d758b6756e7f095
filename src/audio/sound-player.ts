/** Plays short sounds. Each file is fetched and decoded once, and the number of simultaneous voices is limited. */

import { assetUrl } from "#platform/asset-manifest";
import { fileTask } from "#platform/files/file-thread";
import type { SettingsStore } from "#platform/settings/settings-store";
import { SOUND_TABLE, type SoundEntry } from "./sound-table";

/**
 * Each group has a limit of voices. `other`: casts of other players, `otherHit`: their hits. Without limits, a crowd
 * would cut off the player's own sounds and the warnings of bosses.
 */
export type SoundGroup = "sfx" | "monster" | "other" | "otherHit";

const MAX_VOICES = 12;
const VOICE_GROUP_LIMITS: Readonly<Record<SoundGroup, number>> = { sfx: MAX_VOICES, monster: 3, other: 3, otherHit: 5 };
const REPEAT_GUARD_MS = 60;
/** A sound that is this late is dropped: nobody could tell any more what it belongs to. */
const LATEST_MS = 2000;
/** Delay before a file that failed to load is requested again. */
const RETRY_MS = 10_000;
const GAIN_JITTER = 0.1;
const DEFAULT_PITCH_VAR = 0.06;
/** Fade-out of a voice that is cut off: stopped at once, it would click. */
const CUT_SECONDS = 0.005;
const COMPRESSOR = { threshold: -9, knee: 6, ratio: 8, attack: 0.003, release: 0.18 };

interface Voice {
  key: string;
  source: AudioBufferSourceNode;
  volume: AudioParam;
  group: SoundGroup;
  /** In the time of the `AudioContext`. */
  startAt: number;
}

/** The browser's functions that tests replace. */
export interface SoundPlatform {
  createAudioContext(): AudioContext | null;
  now(): number;
  loadBytes(path: string): Promise<ArrayBuffer>;
}

const PLATFORM: SoundPlatform = {
  /** Not read at import time: inside the app, `AudioTracker` first replaces the constructors. */
  createAudioContext() {
    try {
      const { AudioContext, webkitAudioContext } = globalThis as {
        AudioContext?: new () => AudioContext;
        webkitAudioContext?: new () => AudioContext;
      };
      const Context = AudioContext ?? webkitAudioContext;
      return Context ? new Context() : null;
    } catch {
      return null;
    }
  },
  now: () => performance.now(),
  loadBytes: (path) => fileTask("bytes", assetUrl(path)),
};

export class SoundPlayer {
  private context: AudioContext | null = null;
  private master: GainNode | null = null;
  private hasOpened = false;
  private unlocked = false;
  /** Files that `preload` named before the first press. */
  private readonly awaited = new Set<string>();
  private readonly buffers = new Map<string, AudioBuffer>();
  private readonly loading = new Map<string, Promise<AudioBuffer | null>>();
  /** When each file failed to load. */
  private readonly failures = new Map<string, number>();
  private readonly lastPlayed = new Map<string, { at: number; gain: number }>();
  private readonly lastFile = new Map<string, number>();
  /** Sorted by start time, so that the first one is the oldest. */
  private readonly voices: Voice[] = [];

  constructor(
    private readonly settings: SettingsStore,
    private readonly platform: SoundPlatform = PLATFORM,
  ) {
    settings.onChange((_, changed) => {
      if (changed.includes("volume") || changed.includes("muted")) this.applyVolume();
    });
  }

  /** Creates the `AudioContext` while the game is idle, because it takes long enough to drop frames. It stays suspended. */
  prepare(): void {
    if (this.hasOpened) return;
    this.hasOpened = true;
    const context = this.platform.createAudioContext();
    if (!context) return;
    try {
      this.master = connectMaster(context);
      this.context = context;
      this.applyVolume();
    } catch (error) {
      console.warn("Ses başlatılamadı, oyun sessiz devam ediyor:", error);
      this.context = this.master = null;
      context.close().catch(() => {}); // browsers allow only a few
    }
  }

  /** Called on every pointer and key press: browsers allow sound only from then on. */
  unlock(): void {
    this.prepare();
    this.context?.resume().catch(() => {});
    if (this.unlocked) return;
    this.unlocked = true;
    this.loadAwaited();
  }

  /** Loads sounds before they are needed, because a sound whose file arrives too late is skipped. */
  preload(keys: readonly string[]): void {
    for (const key of keys) for (const file of SOUND_TABLE.get(key)?.files ?? []) this.awaited.add(file);
    this.loadAwaited();
  }

  /** Gain and rate multiply those of the key. False when refused: no audio, unknown key, too soon, too many voices. */
  play(key: string, gain = 1, rate = 1, group: SoundGroup = "sfx", delaySeconds = 0): boolean {
    const { context } = this;
    const entry = SOUND_TABLE.get(key);
    if (!context || !this.unlocked || !entry || this.isFull(group)) return false;
    const file = this.chooseTake(key, entry.files);
    const now = this.platform.now();
    if (now - (this.failures.get(file) ?? Number.NEGATIVE_INFINITY) < RETRY_MS) return false;
    const last = this.lastPlayed.get(key);
    // A louder one is played all the same: in a crowd, faint blows of others would keep the own ones silent.
    if (last && now - last.at < REPEAT_GUARD_MS && gain <= last.gain) return false;
    const played = { at: now, gain };
    this.lastPlayed.set(key, played);
    const moment = now + 1000 * ((entry.delay ?? 0) + delaySeconds);
    const begin = (buffer: AudioBuffer | null) => {
      const left = moment - this.platform.now();
      // A suspended context would queue the sound, and play all queued ones at once when it resumes.
      if (!buffer || context.state !== "running" || left < -LATEST_MS) return;
      if (left < 0 && this.lastPlayed.get(key) !== played) return; // of several late ones only the last counts, or all would begin at once
      if (this.isFull(group)) return; // other sounds may have begun while the file was loading
      const loudness = key.startsWith("ui.") ? this.settings.state.uiVolume : 1;
      if (loudness <= 0) return;
      const pitchVar = entry.pitchVar ?? DEFAULT_PITCH_VAR;
      this.start(buffer, key, group, {
        rate: (entry.rate ?? 1) * rate * around(pitchVar),
        gain: entry.gain * gain * loudness * around(GAIN_JITTER),
        startAt: left > 0 ? context.currentTime + left / 1000 : 0,
      });
    };
    const buffer = this.buffers.get(file);
    // Synchronously: a promise would continue after this frame, and a map's first frame is slow.
    if (buffer) begin(buffer);
    else void this.load(context, file).then(begin);
    return true;
  }

  /** Cancels the sounds with these keys that were planned with a delay and have not begun. */
  cancel(keys: readonly string[]): void {
    const now = this.context?.currentTime ?? 0;
    for (const { key, source, startAt } of [...this.voices]) if (startAt > now && keys.includes(key)) source.stop();
  }

  private applyVolume(): void {
    const { muted, volume } = this.settings.state;
    if (this.master) this.master.gain.value = muted ? 0 : volume;
  }

  /** Whether the group's own limit refuses a new voice. At the overall limit the oldest voice is cut off instead. */
  private isFull(group: SoundGroup): boolean {
    return group !== "sfx" && this.groupVoices(group) >= VOICE_GROUP_LIMITS[group];
  }

  private groupVoices(group: SoundGroup): number {
    let playing = 0;
    for (const voice of this.voices) if (voice.group === group) playing += 1;
    return playing;
  }

  /** A random recording, but not the one that was played last. */
  private chooseTake(key: string, files: SoundEntry["files"]): string {
    const last = this.lastFile.get(key);
    let take = randomBelow(files.length);
    if (files.length > 1 && take === last) take = (take + 1 + randomBelow(files.length - 1)) % files.length;
    this.lastFile.set(key, take);
    return files[take]!;
  }

  private loadAwaited(): void {
    if (!this.context || !this.unlocked) return;
    for (const file of this.awaited) if (!this.buffers.has(file)) void this.load(this.context, file);
    this.awaited.clear();
  }

  /** Null when it fails. */
  private load(context: AudioContext, file: string): Promise<AudioBuffer | null> {
    let loading = this.loading.get(file);
    if (!loading) {
      loading = this.decode(context, file).finally(() => this.loading.delete(file));
      this.loading.set(file, loading);
    }
    return loading;
  }

  private async decode(context: AudioContext, file: string): Promise<AudioBuffer | null> {
    try {
      const buffer = await context.decodeAudioData(await this.platform.loadBytes(file));
      this.buffers.set(file, buffer);
      return buffer;
    } catch (error) {
      if (!this.failures.has(file)) console.warn(`Ses yüklenemedi, sessiz kalacak: ${file}`, error);
      this.failures.set(file, this.platform.now());
      return null;
    }
  }

  private start(
    buffer: AudioBuffer,
    key: string,
    group: SoundGroup,
    how: { rate: number; gain: number; startAt: number },
  ): void {
    const { context, master, voices } = this;
    if (!context || !master) return;
    while (voices.length >= MAX_VOICES) cut(voices.shift()!, context.currentTime);
    const source = context.createBufferSource();
    source.buffer = buffer;
    source.playbackRate.value = how.rate;
    const gain = context.createGain();
    gain.gain.value = how.gain;
    source.connect(gain).connect(master);
    const startAt = Math.max(how.startAt, context.currentTime);
    const voice = { key, source, volume: gain.gain, group, startAt };
    voices.splice(voices.findLastIndex((other) => other.startAt <= startAt) + 1, 0, voice);
    source.onended = () => {
      if (voices.includes(voice)) voices.splice(voices.indexOf(voice), 1); // a voice that was cut off is no longer in the list
      gain.disconnect();
    };
    source.start(how.startAt);
  }
}

/** Many sounds at once would overdrive the output: the compressor holds them down. */
function connectMaster(context: AudioContext): GainNode {
  const master = context.createGain();
  if (!context.createDynamicsCompressor) {
    master.connect(context.destination);
    return master;
  }
  const compressor = context.createDynamicsCompressor();
  for (const [name, value] of Object.entries(COMPRESSOR)) compressor[name as keyof typeof COMPRESSOR].value = value;
  master.connect(compressor).connect(context.destination);
  return master;
}

function cut({ source, volume }: Voice, now: number): void {
  volume.setValueAtTime(volume.value, now);
  volume.linearRampToValueAtTime(0, now + CUT_SECONDS);
  try {
    source.stop(now + CUT_SECONDS);
  } catch {
    // It had already ended.
  }
}

function randomBelow(count: number): number {
  return Math.floor(Math.random() * count);
}

function around(spread: number): number {
  return 1 + (Math.random() * 2 - 1) * spread;
}
