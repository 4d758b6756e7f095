/** What the page does only inside the Android app, before the game starts. */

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

/** Returns when the game may start; never when the app loads a new build instead. */
export async function startApp(root: HTMLElement): Promise<void> {
  if (!nativeBridge || started) return;
  started = true;
  const info = readShellInfo();
  document.documentElement.classList.add("zevra-app");
  const audio = new AudioTracker(); // before anything that makes a sound
  if (document.hidden) audio.pause(); // a new build was loaded while the phone is in a pocket
  const keyboard = new KeyboardShift();
  /** The update at the start is over: another check would begin it anew. */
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

/** The shell knows of bars and cut-outs that the web view may not report; the larger of both counts. */
function applyInsets(insets: Partial<Record<keyof Insets, unknown>> | undefined): void {
  for (const side of ["top", "right", "bottom", "left"] as const) {
    const pixels = Math.max(0, Number(insets?.[side]) || 0);
    const value = `max(env(safe-area-inset-${side}, 0px), ${pixels}px)`;
    document.documentElement.style.setProperty(`--safe-${side}`, value);
  }
  window.dispatchEvent(new Event("resize")); // everything lays itself out again
}
