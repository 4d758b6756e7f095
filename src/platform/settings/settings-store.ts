/**
 * The player's options. An option that was never stored gets a default that suits the device: phones and software
 * renderers start with low quality.
 */
import { takeUrlParameter } from "#platform/page/url-params";
import type { Quality } from "#shared/protocol/words";
import { coarsePointer, isSafeGraphics, setSafeGraphics } from "./device-profile";

export type EffectQuality = "low" | "high";
export type ViewStep = "near" | "mid" | "far" | "max";

/** Every change creates a new object. */
export interface SettingsState {
  quality: Quality;
  /** 0 to 1, like the other volumes. */
  volume: number;
  muted: boolean;
  musicVolume: number;
  shake: boolean;
  questCollapsed: boolean;
  hideAnnounce: boolean;
  viewDistance: ViewStep;
  fpsGuard: boolean;
  gameMode: boolean;
  xpFloat: boolean;
  invertY: boolean;
  showFps: boolean;
  showNames: boolean;
  showDamage: boolean;
  clickMove: boolean;
  showRings: boolean;
  uiScale: number;
  camSens: number;
  maxZoom: number;
  uiVolume: number;
}

export type SettingsListener = (state: Readonly<SettingsState>, changed: readonly (keyof SettingsState)[]) => void;

export const QUALITY_LABELS: Readonly<Record<Quality, string>> = { low: "Düşük", high: "Yüksek", ultra: "Ultra" };

/** Nearest first. */
export const VIEW_STEPS: readonly ViewStep[] = ["near", "mid", "far", "max"];

export const VIEW_STEP_LABELS: Readonly<Record<ViewStep, string>> = {
  near: "Yakın",
  mid: "Orta",
  far: "Uzak",
  max: "Çok Uzak",
};

const FLAG_DEFAULTS = {
  xpFloat: true,
  invertY: false,
  showFps: false,
  showNames: true,
  showDamage: true,
  clickMove: true,
  showRings: true,
};
type FlagSetting = keyof typeof FLAG_DEFAULTS;

export const NUMBER_SETTINGS = {
  uiScale: { min: 0.8, max: 1.3, default: 1 },
  camSens: { min: 0.4, max: 2, default: 1 },
  maxZoom: { min: 10, max: 30, default: 15 },
  uiVolume: { min: 0, max: 1, default: 1 },
} as const;
type NumberSetting = keyof typeof NUMBER_SETTINGS;

const DEFAULT_VOLUME = 0.6;
const DEFAULT_MUSIC_VOLUME = 0.4;

/** Storage keys of the options. Listeners get the names of changed options in this order. */
const SETTING_KEYS: Readonly<Record<keyof SettingsState, string>> = {
  quality: "mmo.gfx.quality",
  volume: "mmo.sfx.volume",
  muted: "mmo.sfx.muted",
  musicVolume: "mmo.music.volume",
  shake: "mmo.cam.shake",
  questCollapsed: "mmo.hud.quests.collapsed",
  hideAnnounce: "mmo.hud.announce.hidden",
  viewDistance: "mmo.gfx.view",
  fpsGuard: "mmo.gfx.fpsguard",
  gameMode: "mmo.input.gamemode",
  xpFloat: "mmo.hud.xpfloat",
  invertY: "mmo.cam.inverty",
  showFps: "mmo.hud.fps",
  showNames: "mmo.hud.names",
  showDamage: "mmo.hud.damage",
  clickMove: "mmo.input.clickmove",
  showRings: "mmo.gfx.rings",
  uiScale: "mmo.hud.scale",
  camSens: "mmo.cam.sens",
  maxZoom: "mmo.cam.maxzoom",
  uiVolume: "mmo.sfx.ui",
};
const SAVED_SETTINGS = Object.keys(SETTING_KEYS) as (keyof SettingsState)[];
const FLAG_SETTINGS = Object.keys(FLAG_DEFAULTS) as FlagSetting[];
const NUMBER_NAMES = Object.keys(NUMBER_SETTINGS) as NumberSetting[];
const SWITCHES = [
  "muted",
  "shake",
  "questCollapsed",
  "hideAnnounce",
  "fpsGuard",
  "gameMode",
  ...FLAG_SETTINGS,
] as const;

export class SettingsStore {
  private current: SettingsState;
  /** Whether the player has chosen a view distance. Until then, it depends on the quality. */
  private viewChosen: boolean;
  private readonly listeners = new Set<SettingsListener>();

  /** `query`: of the page's address. `touch` and `safe`: by default, what the device reports. */
  constructor(
    renderer: string,
    query: string,
    private readonly storage: Storage | null,
    private readonly touch = coarsePointer(),
    safe = isSafeGraphics(),
  ) {
    const read = (name: keyof SettingsState) => readStorage(storage, SETTING_KEYS[name]);
    const quality = startQuality(renderer, query, read("quality"), touch, safe);
    const view = read("viewDistance");
    this.viewChosen = isViewStep(view);
    this.current = {
      quality,
      volume: clampVolume(parsedNumber(read("volume")), DEFAULT_VOLUME),
      muted: readFlag(read("muted"), false),
      musicVolume: clampVolume(parsedNumber(read("musicVolume")), DEFAULT_MUSIC_VOLUME),
      shake: readFlag(read("shake"), true),
      questCollapsed: readFlag(read("questCollapsed"), touch),
      hideAnnounce: readFlag(read("hideAnnounce"), false),
      viewDistance: isViewStep(view) ? view : defaultViewStep(quality, touch),
      fpsGuard: readFlag(read("fpsGuard"), touch),
      gameMode: readFlag(read("gameMode"), !touch),
      ...FLAG_DEFAULTS,
      uiScale: 0,
      camSens: 0,
      maxZoom: 0,
      uiVolume: 0,
    };
    for (const name of FLAG_SETTINGS) this.current[name] = readFlag(read(name), FLAG_DEFAULTS[name]);
    for (const name of NUMBER_NAMES) this.current[name] = clampSetting(name, read(name));
  }

  get state(): Readonly<SettingsState> {
    return this.current;
  }

  /** Clamps and stores the values. Listeners get only those that have changed. */
  set(patch: Partial<SettingsState>): void {
    const next = { ...this.current };
    if (isQuality(patch.quality)) next.quality = patch.quality;
    if (patch.volume !== undefined) next.volume = clampVolume(patch.volume, DEFAULT_VOLUME);
    if (patch.musicVolume !== undefined) next.musicVolume = clampVolume(patch.musicVolume, DEFAULT_MUSIC_VOLUME);
    for (const name of SWITCHES) {
      const on = patch[name];
      if (on !== undefined) next[name] = Boolean(on);
    }
    if (isViewStep(patch.viewDistance)) {
      next.viewDistance = patch.viewDistance;
      this.viewChosen = true;
    } else if (!this.viewChosen && next.quality !== this.current.quality) {
      next.viewDistance = defaultViewStep(next.quality, this.touch);
    }
    for (const name of NUMBER_NAMES) {
      const value = patch[name];
      if (value !== undefined) next[name] = clampSetting(name, value);
    }
    const changed = SAVED_SETTINGS.filter((name) => next[name] !== this.current[name]);
    if (changed.length === 0) return;
    this.current = next;
    this.save(changed);
    if (changed.includes("quality")) {
      // Else the address parameter and the safe graphics would override the player's choice after the next reload.
      takeUrlParameter("q");
      setSafeGraphics(false);
    }
    for (const listener of [...this.listeners]) {
      try {
        listener(next, changed);
      } catch (error) {
        console.warn("Ayar dinleyicisi hata verdi:", error);
      }
    }
  }

  /** Returns a function that removes the listener. */
  onChange(listener: SettingsListener): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  /** Calls `listener` when the quality has changed. `effects`: the quality of effects that goes with it. */
  onQuality(listener: (quality: Quality, effects: EffectQuality) => void): void {
    this.onChange(({ quality }, changed) => {
      if (changed.includes("quality")) listener(quality, effectiveQuality(quality));
    });
  }

  private save(names: readonly (keyof SettingsState)[]): void {
    try {
      for (const name of names) {
        if (name === "viewDistance" && !this.viewChosen) continue;
        const value = this.current[name];
        this.storage?.setItem(SETTING_KEYS[name], typeof value === "boolean" ? (value ? "1" : "0") : String(value));
      }
    } catch {
      // The storage is full or blocked: the options last until the page is closed.
    }
  }
}

/** Effects have only two levels: low for "low", high for all others. */
export function effectiveQuality(quality: Quality): EffectQuality {
  return quality === "low" ? "low" : "high";
}

function isViewStep(value: unknown): value is ViewStep {
  return (VIEW_STEPS as readonly unknown[]).includes(value);
}

function isQuality(value: unknown): value is Quality {
  return typeof value === "string" && Object.hasOwn(QUALITY_LABELS, value);
}

function startQuality(renderer: string, query: string, stored: string | null, touch: boolean, safe: boolean): Quality {
  const asked = new URLSearchParams(query).get("q");
  if (isQuality(asked)) return asked;
  if (safe) return "low";
  if (isQuality(stored)) return stored;
  return touch ? "low" : guessQuality(renderer, hardwareInfo());
}

const SOFTWARE_RENDERER = /swiftshader|llvmpipe|software|basic render/i;

interface HardwareInfo {
  cores?: number;
  memoryGb?: number;
}

/** Devices with up to two cores or two gigabytes get low quality. 0 means unknown. */
export function guessQuality(renderer: string, { cores = 0, memoryGb = 0 }: HardwareInfo): Quality {
  const weak = (cores > 0 && cores <= 2) || (memoryGb > 0 && memoryGb <= 2);
  return weak || SOFTWARE_RENDERER.test(renderer) ? "low" : "high";
}

function hardwareInfo(): HardwareInfo {
  const device = globalThis.navigator as (Navigator & { deviceMemory?: number }) | undefined;
  return { cores: device?.hardwareConcurrency, memoryGb: device?.deviceMemory };
}

function defaultViewStep(quality: Quality, touch: boolean): ViewStep {
  if (touch) return quality === "low" ? "near" : "mid";
  return quality === "low" ? "far" : "max";
}

function clampVolume(value: number, fallback: number): number {
  return Number.isFinite(value) ? Math.min(1, Math.max(0, value)) : fallback;
}

function clampSetting(name: NumberSetting, raw: number | string | null): number {
  const range = NUMBER_SETTINGS[name];
  const value = typeof raw === "number" ? raw : parsedNumber(raw);
  return Number.isFinite(value) ? Math.min(range.max, Math.max(range.min, value)) : range.default;
}

/** NaN for a blank text, for which `Number` would return 0. */
function parsedNumber(text: string | null): number {
  return text === null || text.trim() === "" ? Number.NaN : Number(text);
}

function readFlag(stored: string | null, fallback: boolean): boolean {
  if (stored === "1") return true;
  return stored === "0" ? false : fallback;
}

function readStorage(storage: Storage | null, key: string): string | null {
  try {
    return storage?.getItem(key) ?? null;
  } catch {
    return null;
  }
}
