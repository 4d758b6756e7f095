/**
 * Blocks pinch zoom. On a page enlarged with two fingers or on a trackpad, only a few buttons would be in view, and the
 * player couldn't zoom out again, because the game uses the same gestures for its camera. `theme.css` blocks it for
 * phones. The browser's zoom by Ctrl and + still works: it keeps the whole page in view.
 */

/** Call it once at the start of the page. */
export function keepPageSize(): void {
  const refuse = (event: Event) => event.preventDefault();
  for (const gesture of ["gesturestart", "gesturechange"]) {
    document.addEventListener(gesture, refuse, { passive: false });
  }
  // Browsers report a pinch on a trackpad as a `wheel` event with Ctrl.
  addEventListener("wheel", (event) => event.ctrlKey && refuse(event), { passive: false });
}
