let isGamesEnd = false;

/** Turns full screen on or off, and locks phones to landscape. Browsers may refuse either. */
export async function toggleFullscreen(): Promise<void> {
  if (document.fullscreenElement) return leaveFullscreen();
  try {
    await document.documentElement.requestFullscreen({ navigationUI: "hide" });
  } catch {
    // Try the orientation lock anyway: some phones allow it without full screen.
  }
  try {
    const orientation = screen.orientation as ScreenOrientation & { lock?: (to: string) => Promise<void> };
    await orientation.lock?.("landscape");
  } catch {
    // Without the lock, the player has to turn the phone.
  }
}

export async function leaveFullscreen(): Promise<void> {
  isGamesEnd = true;
  try {
    await document.exitFullscreen();
  } catch {
    isGamesEnd = false;
  }
}

/** Whether `leaveFullscreen` ended full screen, and not the player's Escape. Ask once for each end. */
export function wasEndedByGame(): boolean {
  const was = isGamesEnd;
  isGamesEnd = false;
  return was;
}
