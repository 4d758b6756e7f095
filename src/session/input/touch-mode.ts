/** Whether the on-screen controls show: always, never, or as the device asks. */
import { localStoreOrNull } from "../../boot/page/page";

export type TouchMode = "on" | "off" | "auto";

export const TOUCH_MODE_LABELS: Readonly<Record<TouchMode, string>> = { auto: "Otomatik", on: "Açık", off: "Kapalı" };

const STORAGE_KEY = "mmo.touch.mode";

export function loadTouchMode(): TouchMode {
  try {
    const stored = localStoreOrNull()?.getItem(STORAGE_KEY);
    return stored === "on" || stored === "off" ? stored : "auto";
  } catch {
    return "auto";
  }
}

export function saveTouchMode(mode: TouchMode): void {
  try {
    localStoreOrNull()?.setItem(STORAGE_KEY, mode);
  } catch {
    // The choice holds for this visit.
  }
}

export function touchUiOn(mode: TouchMode, touchDevice: boolean): boolean {
  return mode === "on" || (mode === "auto" && touchDevice);
}
