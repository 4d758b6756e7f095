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
