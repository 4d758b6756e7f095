/** Turns full screen on or off, and locks phones to landscape. Browsers may refuse either. */
export async function toggleFullscreen(): Promise<void> {
  try {
    if (document.fullscreenElement) {
      await document.exitFullscreen();
      return;
    }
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

/**
 * Browsers leave full screen with Escape, and then the page gets no `keydown`. `act` does what that Escape was meant
 * for. It isn't called when full screen ends because the player goes to another tab.
 */
export function onFullScreenEscape(act: () => void): void {
  /** Chromium reports the end of full screen only when the player is back in the tab. */
  let isAway = false;
  document.addEventListener("visibilitychange", () => {
    isAway = !document.fullscreenElement;
  });
  document.addEventListener("fullscreenchange", () => {
    if (!document.fullscreenElement && !isAway && document.hasFocus()) act();
    isAway = false;
  });
}
