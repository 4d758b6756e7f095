/**
 * The page keeps its size. Enlarged by two fingers or on a trackpad, it would show a few of the game's buttons and not the
 * way back, for the world takes those gestures for its camera. `theme.css` tells phones the same; the keyboard's own zoom
 * stays, since it lays the page out anew.
 */

/** Once at the start of the page. */
export function keepPageSize(): void {
  const refuse = (event: Event) => event.preventDefault();
  for (const gesture of ["gesturestart", "gesturechange"]) {
    document.addEventListener(gesture, refuse, { passive: false });
  }
  // Two fingers on a trackpad arrive as a wheel with Ctrl.
  addEventListener("wheel", (event) => event.ctrlKey && refuse(event), { passive: false });
}
