/** Full screen, on phones lying on their side. Browsers may refuse either. */
export async function toggleFullscreen(): Promise<void> {
  try {
    if (document.fullscreenElement) {
      await document.exitFullscreen();
      return;
    }
    await document.documentElement.requestFullscreen({ navigationUI: "hide" });
  } catch {
    // Some phones turn their screen all the same.
  }
  try {
    const orientation = screen.orientation as ScreenOrientation & { lock?: (to: string) => Promise<void> };
    await orientation.lock?.("landscape");
  } catch {
    // The player turns the phone by hand.
  }
}
