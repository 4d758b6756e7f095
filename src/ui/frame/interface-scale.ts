/** The interface is laid out for screens of this many pixels and more, upright as well as flat. */
const SMALLEST_SCREEN = 360;

/**
 * The player's choice of size, as far as the screen has room for it. The screen decides, not the window: a keyboard may
 * make that lower for a while.
 */
export function setInterfaceScale(chosen: number): void {
  const most = Math.min(screen.width, screen.height) / SMALLEST_SCREEN;
  document.documentElement.style.setProperty("--ui-scale", String(Math.min(chosen, most)));
}
