/** Browsers play no sound before the first press; inside the app it may start at once. */

import { IN_NATIVE_SHELL } from "#platform/native-bridge";

/** The press may have come before a change of the map, which loads the page anew. Old browsers do not tell. */
let unlocked = IN_NATIVE_SHELL || navigator.userActivation?.hasBeenActive === true;
let audioUnlockCallback: (() => void) | null = null;

export function audioUnlocked(): boolean {
  return unlocked;
}

/** Runs at every press from now on, and at once when a press has come already (inside the shell always). */
export function setAudioUnlockCallback(callback: () => void): void {
  audioUnlockCallback = callback;
  if (unlocked) callback();
}

export function installAudioUnlock(unlockTitleMusic: () => void): void {
  const onPress = () => {
    unlocked = true;
    unlockTitleMusic();
    audioUnlockCallback?.();
  };
  // A mouse may start sound when it presses, a finger only when it lets go.
  for (const press of ["pointerdown", "pointerup", "keydown"]) addEventListener(press, onPress, true);
}
