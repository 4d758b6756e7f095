/** What the page does before the game starts, only inside the Android app. */

import { isTextField } from "#control/input/key-focus";
import { dispatchNativeEvent, nativeBridge, onNative, readShellInfo } from "#platform/native-bridge";
import { worldPresence } from "#platform/server/room-link";
import type { Insets } from "#shared/protocol/shell-bridge";
import { quietUpdateCheck, runUpdateCheck } from "./app-update";
import { onBackButton } from "./back-button";
import { routeExternalLinks } from "./external-links";
import { startFpsLog } from "./fps-log";
import { AudioTracker } from "./shell-audio";
import { KeyboardShift } from "./shell-keyboard";
import "./shell.css";

let started = false;

/** Resolves when the game may start. Never resolves if the app loads a new build instead. */
export async function startApp(root: HTMLElement): Promise<void> {
  if (!nativeBridge || started) return;
  started = true;
  const info = readShellInfo();
  document.documentElement.classList.add("zevra-app");
  const audio = new AudioTracker(); // before any sound is created
  if (document.hidden) audio.pause(); // the app may have loaded a new build in the background
  const keyboard = new KeyboardShift();
  /** The update check at the start is over. A second check during it would start the update again. */
  let isUpToDate = false;
  routeExternalLinks();
  if (info) applyInsets(info.insets);
  document.addEventListener("contextmenu", (event) => {
    if (!isTextField(event.target)) event.preventDefault();
  });

  Object.assign(globalThis, { __zevraEvent: dispatchNativeEvent });
  onNative((event) => {
    if (event.type === "back") onBackButton();
    if (event.type === "insets") applyInsets(event.insets);
    if (event.type === "keyboard") keyboard.set(event.height);
    if (event.type === "background") audio.pause();
    if (event.type === "foreground") {
      audio.resume();
      if (isUpToDate && !worldPresence.inWorld) void quietUpdateCheck();
    }
  });
  document.addEventListener("visibilitychange", () => (document.hidden ? audio.pause() : audio.resume()));
  nativeBridge.ready();
  if (nativeBridge.log) startFpsLog((line) => nativeBridge?.log?.(line));
  await runUpdateCheck(root);
  isUpToDate = true;
}

/**
 * Sets the safe area. The shell may know of system bars and cut-outs that the web view doesn't report, so the larger
 * value counts.
 */
function applyInsets(insets: Partial<Record<keyof Insets, unknown>> | undefined): void {
  for (const side of ["top", "right", "bottom", "left"] as const) {
    const pixels = Math.max(0, Number(insets?.[side]) || 0);
    const value = `max(env(safe-area-inset-${side}, 0px), ${pixels}px)`;
    document.documentElement.style.setProperty(`--safe-${side}`, value);
  }
  window.dispatchEvent(new Event("resize")); // makes all parts update their layout
}
