/** Autoplay: browsers play no sound before the first click or key press. Inside the app, sound may start at once. */

import { IN_NATIVE_SHELL } from "#platform/native-bridge";

/**
 * After a change of the map, which reloads the page, the earlier press still counts. Old browsers don't report that.
 */
let unlocked = IN_NATIVE_SHELL || navigator.userActivation?.hasBeenActive === true;
let audioUnlockCallback: (() => void) | null = null;

export function audioUnlocked(): boolean {
  return unlocked;
}

/** Calls `callback` at every press from now on, and at once if sound is already allowed. */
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
  // Browsers allow sound when a mouse button is pressed, but for a finger only when it is lifted.
  for (const press of ["pointerdown", "pointerup", "keydown"]) addEventListener(press, onPress, true);
}
