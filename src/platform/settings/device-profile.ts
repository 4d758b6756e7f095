/** What the device can handle. Determined once per page. */

import { sessionValue } from "#platform/page/session-value";

export interface RenderProfile {
  mobile: boolean;
  /** Safe graphics are on, because the WebGL context was lost. */
  safe: boolean;
  /** Largest texture size in pixels; null without a limit. */
  textureCap: number | null;
  /** Null without a limit. */
  maxPixelRatio: number | null;
}

const DEVICE_LIMITS = { textureCap: 1024, ratioFactor: 0.65, maxRatio: 1.5, safeTextureCap: 512, safeRatio: 1 };

/** Savings on phones at any quality. What depends on the size of the screen isn't listed here: it checks the window. */
const PHONE = {
  shadowsOnLow: false,
  /** Death effects and the rings below players. */
  fewerEffects: true,
  /** Cooldowns are drawn in steps of this many percent, because each step repaints the slot. */
  cooldownStep: 5,
};
const DESK: typeof PHONE = {
  shadowsOnLow: true,
  fewerEffects: false,
  cooldownStep: 1,
};
const SAFE_GRAPHICS_KEY = "mmo.gfx.safe";

let profile: RenderProfile | null = null;

export function deviceProfile(): RenderProfile {
  profile ??= computeRenderProfile({
    touch: isTouchDevice(pointerCapabilities()),
    dpr: globalThis.devicePixelRatio ?? 1,
    safe: isSafeGraphics(),
  });
  return profile;
}

export function deviceBudget(): typeof PHONE {
  return deviceProfile().mobile ? PHONE : DESK;
}

export function computeRenderProfile(device: { touch: boolean; dpr: number; safe: boolean }): RenderProfile {
  const { touch, safe } = device;
  const ratio = Number.isFinite(device.dpr) && device.dpr > 0 ? device.dpr : 1;
  if (safe) {
    const maxPixelRatio = Math.min(ratio, DEVICE_LIMITS.safeRatio);
    return { mobile: touch, safe, textureCap: DEVICE_LIMITS.safeTextureCap, maxPixelRatio };
  }
  if (!touch) return { mobile: false, safe, textureCap: null, maxPixelRatio: null };
  const reduced = Math.max(1, Math.min(DEVICE_LIMITS.maxRatio, ratio * DEVICE_LIMITS.ratioFactor));
  const maxPixelRatio = Math.round(Math.min(ratio, reduced) * 100) / 100;
  return { mobile: true, safe, textureCap: DEVICE_LIMITS.textureCap, maxPixelRatio };
}

/** True in this tab after the WebGL context was lost, or if the player chose it on the error screen. */
export function isSafeGraphics(): boolean {
  return sessionValue(SAFE_GRAPHICS_KEY) === "1";
}

/** Lasts until the tab is closed. Takes effect when the page is reloaded. */
export function setSafeGraphics(isOn: boolean): void {
  sessionValue(SAFE_GRAPHICS_KEY, isOn ? "1" : null);
}

export interface PointerCapabilities {
  coarse: boolean;
  hover: boolean;
  maxTouchPoints: number;
}

export function pointerCapabilities(): PointerCapabilities {
  return {
    coarse: coarsePointer(),
    hover: mediaMatches("(any-hover: hover)"),
    maxTouchPoints: globalThis.navigator?.maxTouchPoints ?? 0,
  };
}

export function isTouchDevice(capabilities: PointerCapabilities): boolean {
  return capabilities.coarse || (capabilities.maxTouchPoints > 0 && !capabilities.hover);
}

/** Whether the main pointer is a finger. */
export function coarsePointer(): boolean {
  return mediaMatches("(pointer: coarse)");
}

function mediaMatches(query: string): boolean {
  try {
    return matchMedia(query).matches;
  } catch {
    return false;
  }
}
