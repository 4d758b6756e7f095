/** Whether the touch controls are shown: always, never, or only on touch devices. */
import { localStoreOrNull } from "#platform/page/page";

export type TouchMode = "on" | "off" | "auto";

export const TOUCH_MODE_LABELS: Readonly<Record<TouchMode, string>> = { auto: "Otomatik", on: "Açık", off: "Kapalı" };

const STORAGE_KEY = "mmo.touch.mode";

export function loadTouchMode(): TouchMode {
  try {
    return parseTouchMode(localStoreOrNull()?.getItem(STORAGE_KEY));
  } catch {
    return "auto";
  }
}

function parseTouchMode(stored: string | null | undefined): TouchMode {
  return stored === "on" || stored === "off" ? stored : "auto";
}

export function saveTouchMode(mode: TouchMode): void {
  try {
    localStoreOrNull()?.setItem(STORAGE_KEY, mode);
  } catch {
    // Storage is blocked: the choice lasts until the page is closed.
  }
}

export function touchUiOn(mode: TouchMode, touchDevice: boolean): boolean {
  return mode === "on" || (mode === "auto" && touchDevice);
}
